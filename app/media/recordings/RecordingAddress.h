#pragma once

#include <cstdint>
#include <optional>
#include <string>

/// Where a recording lies, by its URL.
struct RecordingAddress {
    enum class Place {
        WEB,
        THIS_DEVICE,
        OTHER_DEVICE, // of the account, which has to be asked for it
    };

    Place place = Place::WEB;
    std::uint32_t deviceId = 0; // the address id of a device
    std::string fileName;

    /// Nothing for what is no address of a recording.
    static std::optional<RecordingAddress> parse(const std::string& url);
};
