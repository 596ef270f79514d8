#pragma once

#include "app/media/format/StreamFrame.h"
#include "app/media/format/StreamHeader.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// Where the units of a recording lie in its file, and how they are encrypted: each key frame of the index alone, and
/// all units up to the next of them in one chain. An index that lies gives less, never anything outside the file.
class RecordingLayout {
public:
    /// A part of the file; begins and ends where a chain does.
    struct Range {
        std::uint64_t begin = 0;
        std::uint64_t end = 0;
    };

    RecordingLayout(const StreamHeader& header, std::uint64_t fileSize);

    /// The second of the first indexed key frame at or after this one.
    std::optional<int> findKeyFrame(int second) const;
    /// That of the last one up to this second, so that nothing of it is missed, or else of the first one. Nothing for a
    /// file without any.
    std::optional<int> findStart(int second) const;
    /// From the key frame of this second on, up to one that is at least `seconds` later or the end of the file. That
    /// of second 0 begins with the file: some cameras index the second's last key frame.
    Range getRange(int second, int seconds) const;
    /// The key frame alone.
    Range getKeyFrame(int second) const;

    /// The units of a range, or of its beginning.
    std::vector<StreamFrame> decrypt(const Range& range, std::string_view bytes, const std::string& key) const;

private:
    struct KeyFrame {
        int second;
        std::uint64_t begin;
        std::uint64_t end;
    };

    std::vector<KeyFrame>::const_iterator find(int second) const;

    std::vector<KeyFrame> m_keyFrames; // in the order of the file
    std::uint64_t m_fileSize;
};
