#include "app/media/hub/CameraClock.h"

#include <algorithm>
#include <cstdlib>

std::uint32_t CameraClock::follow(bool isSound, std::uint32_t time, std::int64_t arrival) {
    Stream& stream = m_streams[isSound ? 1 : 0];
    const Stream& other = m_streams[isSound ? 0 : 1];
    if (stream.isTrusted && stream.latest >= 0 && isJump(stream, time, arrival)) {
        // A good clock's first report brings the sound in step with the pictures.
        const bool isHelpful =
            other.latest >= 0 && std::abs(time - other.latest) < std::abs(stream.latest - other.latest);
        stream.isTrusted = isHelpful && !stream.isInStep;
        if (stream.isTrusted) {
            stream = {.isInStep = true};
            m_lead.reset();
        }
    }

    if (stream.isTrusted)
        m_lead = std::max(m_lead.value_or(time - arrival), time - arrival);
    else
        time = static_cast<std::uint32_t>(arrival + *m_lead);
    if (time > stream.latest) {
        stream.former = stream.latest;
        stream.latest = time;
    }
    return time;
}

/// To come late is no fault of the clock: the network may stall, and then deliver all at once.
bool CameraClock::isJump(const Stream& stream, std::int64_t time, std::int64_t arrival) const {
    constexpr std::int64_t INACCURACY = 500;     // of the times in reports
    constexpr std::int64_t LONGEST_GAP = 10'000; // as after a first picture that the camera had kept
    return time < stream.former - INACCURACY || time - arrival > *m_lead + LONGEST_GAP;
}
