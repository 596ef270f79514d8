#pragma once

#include <json/value.h>

/// Where a device keeps a value: in a part of it (the instance) and there in a command class.
struct ZWaveAddress {
    int instance = 0;
    int classId = 0;
    int index = 0;

    bool operator==(const ZWaveAddress&) const = default;
};

/// Command classes that hold values.
enum ZWaveClass : int {
    BASIC = 32,
    BINARY_SWITCH = 37,
    MULTILEVEL_SWITCH = 38,
    BINARY_SENSOR = 48,
    CONFIGURATION = 112,
    NOTIFICATION = 113,
};

/// A value as a device has told its hub.
struct ZWaveReport {
    unsigned addrId = 0; // the hub's
    unsigned homeId = 0;
    int nodeId = 0;
    ZWaveAddress address;
    Json::Value value;
};
