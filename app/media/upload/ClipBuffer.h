#pragma once

#include "app/media/format/RecordingIndex.h"
#include "app/media/format/StreamHeader.h"

#include <cstddef>
#include <cstdint>
#include <string_view>
#include <vector>

/// A recording that is collected in memory. Used by one thread.
class ClipBuffer {
public:
    /// Of the units. Only a key frame ends a recording without a loss, and some cameras send one in ten seconds.
    static constexpr std::size_t MOST_BYTES = 33'554'432;
    /// It had better end at the next key frame. Smaller ones would cost more uploads than some lines can manage.
    static constexpr std::size_t ENOUGH_BYTES = 8'388'608;

    const RecordingIndex& getIndex() const { return m_index; }
    bool isEmpty() const { return m_index.isEmpty(); }
    bool hasRoomFor(std::size_t size) const { return m_index.getSize() + size <= MOST_BYTES; }

    /// Leaves out a unit without room, and those that `RecordingIndex` doesn't want.
    void add(bool isKeyFrame, std::uint32_t time, std::string_view unit, std::int64_t now);
    /// A key frame with the units that follow it. They have arrived between `first` and `latest`.
    void addGroup(std::uint32_t time, std::string_view units, std::size_t keyFrameSize, std::int64_t first,
                  std::int64_t latest);
    void clear();

    /// The whole file; the buffer is empty afterwards. Empty without a valid server key.
    std::vector<char> takeFile(StreamHeader header, std::string_view serverKey);

private:
    void append(std::string_view units);

    RecordingIndex m_index;
    std::vector<char> m_file; // the first bytes are kept free for the file block
};
