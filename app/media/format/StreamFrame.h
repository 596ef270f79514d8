#pragma once

#include <cstdint>
#include <string>

/// One encoded picture or block of sound, as cameras send it.
struct StreamFrame {
    // The types of units
    static constexpr std::uint8_t VIDEO = 0x80;
    static constexpr std::uint8_t AUDIO = 0x81;
    static constexpr std::uint8_t KEY_FRAME = 0x82;

    std::uint8_t type = VIDEO;
    std::uint32_t timestamp = 0; // in 1 / `StreamHeader::rate` seconds
    std::string payload;

    bool isAudio() const { return type & 1; }
    bool isKeyFrame() const { return type & 2; }
};
