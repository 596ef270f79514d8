#pragma once

#include "app/media/format/StreamFrame.h"

#include <cstdint>

/// Which key frames of an IP camera's stream stand alone: all of its first second, then one a second at the most. The
/// camera's clock may be set back.
class HubKeyFrames {
public:
    bool take(const StreamFrame& frame) {
        constexpr std::uint32_t SECOND = 1000;
        if (frame.type != StreamFrame::KEY_FRAME)
            return false;
        const bool isTooEarly = m_lastTime >= SECOND && (frame.timestamp / SECOND == m_lastTime / SECOND ||
                                                         frame.timestamp - m_lastTime <= SECOND);
        if (!isTooEarly)
            m_lastTime = frame.timestamp;
        return !isTooEarly;
    }

private:
    std::uint32_t m_lastTime = 0; // in milliseconds
};
