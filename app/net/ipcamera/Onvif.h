#pragma once

#include <string>

// What cameras that speak ONVIF tell of themselves.

/// Where a camera takes questions about itself.
struct OnvifDeviceAddress {
    std::string host; // a dotted IPv4 address or a name
    std::string port;
    std::string path;
};

/// Where a camera shows its picture. Without a stream host it has told nothing.
struct OnvifMediaInfo {
    std::string streamScheme; // as "rtsp"
    std::string streamHost;
    std::string streamPort;
    std::string streamPath;
    std::string mediaServicePath;
    std::string snapshotPath;
    std::string snapshotPort;
    int needsPassword = 0; // 1 when only who signs in is told
    bool isSignInRefused = false;
};
