#pragma once

struct CameraRecord;

/// The kinds of cameras by the service's numbers.
enum CameraType {
    IP_CAMERA = 0,
    OWN_CAMERA = 1, // of the program's own line, or a phone that works as one
    HUB_CAMERA = 2, // an IP camera that belongs to a hub
};

/// What the program wants to know of a kind of camera. To add a kind, describe it in the source: nobody else tells them
/// apart.
struct CameraKind {
    /// Where this device gets the live pictures.
    enum class LiveSource {
        SERVICE,              ///< relayed, always
        ADDRESS,              ///< from the camera's address, always
        ADDRESS_WHEN_NEAR,    ///< from its address if this device can read it, else relayed
        OWN_STREAM_WHEN_NEAR, ///< from the camera's own server in the same network, else relayed
    };
    LiveSource liveSource = LiveSource::SERVICE;

    // One of the next two holds for each kind that takes no settings.
    bool isReadByService = false; // from the internet; the service also makes the recordings
    bool isReadByHub = false;     // which also makes the recordings
    bool isThisProgram = false;   // on a phone

    bool hasSwitch = false;     // viewers turn it on and off
    bool canTalk = false;       // plays what a viewer says
    bool canTurn = false;       // looks where a viewer swipes
    bool hasStorage = false;    // keeps recordings itself, or in a place that comes with it
    bool takesSettings = false; // from viewers; of others the account only keeps where they are found
    bool takesCommands = false; // to join a network, install firmware or start anew
};

const CameraKind& findCameraKind(const CameraRecord& camera);
