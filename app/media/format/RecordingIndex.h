#pragma once

#include "app/media/format/StreamHeader.h"

#include <array>
#include <cstddef>
#include <cstdint>

/// Which units of a stream enter the recording that is being written, and where its key frames lie.
///
/// The units are encrypted: one that is left out makes all up to the next key frame unreadable, so they go with it.
class RecordingIndex {
public:
    /// The next key frame begins a recording.
    void clear() { *this = RecordingIndex(); }

    /// Notes the next unit; times of the stream in milliseconds, `now` in milliseconds since 1970. False when it has to
    /// be left out: before the first key frame, or after one in a second that is taken. No key frame may be earlier
    /// than the first one.
    bool add(bool isKeyFrame, std::uint32_t time, std::size_t size, std::int64_t now);

    bool isEmpty() const { return m_size == 0; }
    /// Of all units.
    std::size_t getSize() const { return m_size; }
    /// When the first key frame arrived.
    std::int64_t getStart() const { return m_start; }
    /// When the recording ends if nothing follows its last unit.
    std::int64_t getLatest() const { return getEnd(m_latest); }
    /// When it ends if it does so `now`. The time of day may have been set since its start, or the machine have slept:
    /// it lasts no longer than the camera can have filmed.
    std::int64_t getEnd(std::int64_t now) const;
    /// When it ends if the key frame with this time is the first of another one. A camera whose clock was set back
    /// doesn't know; then it ends `now`.
    std::int64_t getEnd(std::uint32_t nextTime, std::int64_t now) const;

    // From the first key frame, in milliseconds

    /// To the last key frame.
    std::uint32_t getDuration() const { return m_duration; }
    std::uint32_t getDurationUntil(std::uint32_t time) const { return time - m_firstTime; }
    /// Than the last key frame: the camera's clock was set back.
    bool isEarlier(std::uint32_t time) const { return !isEmpty() && time < m_firstTime + m_duration; }

    void writeTo(StreamHeader& header) const;

private:
    std::int64_t m_start = 0;
    std::int64_t m_latest = 0; // when the last unit arrived
    std::uint32_t m_firstTime = 0;
    std::uint32_t m_duration = 0;
    std::size_t m_size = 0;
    bool m_skips = true; // until the next key frame that enters
    std::uint16_t m_lastSecond = 0;
    std::array<StreamHeader::KeyFrame, StreamHeader::INDEX_SIZE> m_keyFrames;
};
