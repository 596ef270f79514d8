#pragma once

#include "app/media/player/MediaPointers.h"

#include <cstdint>
#include <string>

struct AVFormatContext;

/// Puts the head of a frame of its own before each packet of AAC sound, as the viewers of cameras expect it.
class AdtsFraming {
public:
    AdtsFraming() = default;
    ~AdtsFraming();
    AdtsFraming(const AdtsFraming&) = delete;
    AdtsFraming& operator=(const AdtsFraming&) = delete;

    /// Leaves packets as they are when the heads can't describe that sound, or when it has them already.
    void open(const AVCodecParameters& sound);
    bool isOpen() const { return m_context != nullptr; }
    /// Empty for a packet that is too long.
    std::string wrap(AVPacket& packet);

private:
    AVFormatContext* m_context = nullptr;
    std::int64_t m_count = 0;
};
