#pragma once

#include <json/value.h>

/// What a new device in the local network needs to join this account: its keys, and the server. Only ever to be sent
/// encrypted for that device. Main thread only.
Json::Value createDeviceSignIn();
