#pragma once

/// How this device takes part in its account. Servers, settings and stored sessions use the same numbers; 0 is none.
enum DeviceMode : int {
    VIEWER_MODE = 1,
    CAMERA_MODE = 2, // a phone as a camera, which may have cameras of its own like a hub
    HUB_MODE = 3,
};

constexpr bool isCameraOrHub(int mode) {
    return mode == CAMERA_MODE || mode == HUB_MODE;
}
