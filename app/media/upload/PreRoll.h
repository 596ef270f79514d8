#pragma once

#include <cstddef>
#include <cstdint>
#include <deque>
#include <optional>
#include <string>
#include <string_view>

class ClipBuffer;

/// The last seconds of a stream, for the moment when something moves: key frames, each with the units that follow it.
/// Used by one thread.
class PreRoll {
public:
    /// So many groups are enough for a clip, fewer if they are large or long; older ones go.
    static constexpr std::size_t GROUP_COUNT = 5;

    /// Before each key frame is added or used otherwise. Forgets everything when the camera's clock was set back.
    void endGroup(std::uint32_t nextTime);
    /// Times as for RecordingIndex. Units before the first key frame are left out.
    void add(bool isKeyFrame, std::uint32_t time, std::string_view unit, std::int64_t now);
    void clear();

    bool isFull() const;
    /// Into an empty clip, with what has come since the last key frame; the oldest groups are left out when there isn't
    /// room for all. Forgets them.
    void moveTo(ClipBuffer& clip);

private:
    struct Group {
        std::string units;
        std::uint32_t time = 0;
        std::size_t keyFrameSize = 0;
        std::int64_t arrival = 0;
        std::int64_t latest = 0; // arrival
    };

    std::size_t getSize() const;

    std::deque<Group> m_groups; // the oldest first
    std::optional<Group> m_open;
    /// Of the group that went last, for the next one: fresh memory costs more than all the rest.
    std::string m_spare;
};
