#pragma once

#include "app/net/CameraHubEntry.h"

#include <string>

/// An IP camera that the account has just received.
struct AddedCamera {
    /// The service can't be expected to reach every camera.
    enum class FirstTest { REMOTE, ALARM };

    int id = 0;
    CameraHubEntry hub;
    std::string address; // in the local network
    FirstTest firstTest = FirstTest::REMOTE;
};
