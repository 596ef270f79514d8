#include "app/media/format/RecordingLayout.h"

#include "app/media/format/FrameUnits.h"

#include <algorithm>
#include <iterator>

namespace {

void decryptChain(std::string_view bytes, const std::string& key, std::vector<StreamFrame>& frames) {
    FrameUnits units;
    units.appendEncrypted(bytes, key);
    while (std::optional<StreamFrame> frame = units.next())
        frames.push_back(std::move(*frame));
}

} // namespace

RecordingLayout::RecordingLayout(const StreamHeader& header, std::uint64_t fileSize) : m_fileSize(fileSize) {
    std::uint64_t end = StreamHeader::FILE_BLOCK_SIZE;
    for (std::size_t second = 0; second < header.keyFrames.size() && second <= header.length; ++second) {
        const StreamHeader::KeyFrame& entry = header.keyFrames[second];
        const std::uint64_t begin = std::uint64_t(StreamHeader::FILE_BLOCK_SIZE) + entry.offset;
        const bool isEmpty = entry.size == 0 || (entry.offset == 0 && second > 0);
        if (isEmpty || begin < end || begin + entry.size > fileSize)
            continue;
        end = begin + entry.size;
        m_keyFrames.push_back({static_cast<int>(second), begin, end});
    }
}

std::vector<RecordingLayout::KeyFrame>::const_iterator RecordingLayout::find(int second) const {
    return std::ranges::lower_bound(m_keyFrames, second, {}, &KeyFrame::second);
}

std::optional<int> RecordingLayout::findKeyFrame(int second) const {
    const auto found = find(second);
    return found == m_keyFrames.end() ? std::nullopt : std::optional(found->second);
}

std::optional<int> RecordingLayout::findStart(int second) const {
    if (m_keyFrames.empty())
        return std::nullopt;
    const auto next = std::ranges::upper_bound(m_keyFrames, second, {}, &KeyFrame::second);
    return next == m_keyFrames.begin() ? next->second : std::prev(next)->second;
}

RecordingLayout::Range RecordingLayout::getRange(int second, int seconds) const {
    const auto first = find(second);
    if (first == m_keyFrames.end())
        return {};
    const auto next = find(first->second + seconds);
    return {first->second == 0 ? StreamHeader::FILE_BLOCK_SIZE : first->begin,
            next == m_keyFrames.end() ? m_fileSize : next->begin};
}

RecordingLayout::Range RecordingLayout::getKeyFrame(int second) const {
    const auto found = find(second);
    return found == m_keyFrames.end() ? Range{} : Range{found->begin, found->end};
}

std::vector<StreamFrame> RecordingLayout::decrypt(const Range& range, std::string_view bytes,
                                                  const std::string& key) const {
    std::vector<StreamFrame> frames;
    std::uint64_t position = range.begin;
    const auto decryptUpTo = [&](std::uint64_t end) {
        const std::string_view chain = bytes.substr(0, end - position);
        decryptChain(chain, key, frames);
        bytes.remove_prefix(chain.size());
        position = end;
    };
    auto next = std::ranges::lower_bound(m_keyFrames, position, {}, &KeyFrame::begin);
    for (; next != m_keyFrames.end() && !bytes.empty(); ++next) {
        decryptUpTo(next->begin);
        decryptUpTo(next->end);
    }
    decryptUpTo(m_fileSize);
    return frames;
}
