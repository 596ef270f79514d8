#pragma once

#include "app/net/FrameCommands.h"
#include "app/net/zwave/ZWaveData.h"

#include <optional>

/// To a hub, or to the server. At once or not at all: then the user reads that the server can't be reached. Gives the
/// sequence number, which the reply may carry too.
std::optional<int> sendZWaveRequest(FrameCommand command, unsigned destination,
                                    const Json::Value& body = Json::objectValue);

/// A device as its hub knows it: how tiles and pages ask for its values and tell its reports from others'.
struct ZWaveNode {
    ZWaveNode() = default;
    explicit ZWaveNode(const ZWaveData::t_ZWaveDevice& device);

    bool hasSent(const ZWaveReport& report) const;

    /// The answer is a report. Without effect while the device is unknown.
    void askValue(const ZWaveAddress& address) const;
    /// For `ZWAVE_SET_VALUE`.
    Json::Value createRequest(const ZWaveAddress& address, const Json::Value& value) const;

    unsigned deviceId = 0;
    unsigned addrId = 0; // the hub's
    unsigned homeId = 0;
    int nodeId = 0;

private:
    Json::Value createRequest(const ZWaveAddress& address) const;
};
