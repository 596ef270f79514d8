#include "app/media/upload/ClipBuffer.h"

#include <algorithm>
#include <string>
#include <utility>

void ClipBuffer::add(bool isKeyFrame, std::uint32_t time, std::string_view unit, std::int64_t now) {
    if (hasRoomFor(unit.size()) && m_index.add(isKeyFrame, time, unit.size(), now))
        append(unit);
}

void ClipBuffer::addGroup(std::uint32_t time, std::string_view units, std::size_t keyFrameSize, std::int64_t first,
                          std::int64_t latest) {
    add(true, time, units.substr(0, keyFrameSize), first);
    if (units.size() > keyFrameSize)
        add(false, 0, units.substr(keyFrameSize), latest);
}

void ClipBuffer::append(std::string_view units) {
    if (m_file.empty()) {
        // Enough for nearly all. What is much larger goes back to the system each time, and fresh memory costs more
        // than all the rest.
        m_file.reserve(StreamHeader::FILE_BLOCK_SIZE + ENOUGH_BYTES + ENOUGH_BYTES / 4);
        m_file.resize(StreamHeader::FILE_BLOCK_SIZE);
    }
    m_file.insert(m_file.end(), units.begin(), units.end());
}

void ClipBuffer::clear() {
    m_index.clear();
    m_file = std::vector<char>(); // its memory too
}

std::vector<char> ClipBuffer::takeFile(StreamHeader header, std::string_view serverKey) {
    m_index.writeTo(header);
    std::vector<char> file = std::exchange(m_file, {});
    clear();
    const std::string block = header.encryptFileBlock(serverKey);
    if (block.empty())
        return {};
    std::copy(block.begin(), block.end(), file.begin());
    return file;
}
