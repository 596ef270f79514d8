#include "app/media/format/RecordingLayout.h"

#include <gtest/gtest.h>

namespace {

constexpr std::uint64_t BLOCK = StreamHeader::FILE_BLOCK_SIZE;

using Entries = std::vector<std::pair<int, StreamHeader::KeyFrame>>;

RecordingLayout makeLayout(const Entries& entries, std::uint64_t fileSize, std::uint16_t length = 69) {
    StreamHeader header;
    header.length = length;
    for (const auto& [second, entry] : entries)
        header.keyFrames[second] = entry;
    return {header, fileSize};
}

/// The whole file, range by range: "first key frame's second:begin-end ..."
std::string walk(const RecordingLayout& layout) {
    std::string ranges;
    for (auto second = layout.findStart(0); second; second = layout.findKeyFrame(*second + 5)) {
        const auto [begin, end] = layout.getRange(*second, 5);
        ranges +=
            std::to_string(*second) + ':' + std::to_string(begin - BLOCK) + '-' + std::to_string(end - BLOCK) + ' ';
    }
    return ranges;
}

} // namespace

TEST(RecordingLayout, CoversAllFromTheFirstKeyFrameToTheEnd) {
    const struct {
        const char* name;
        Entries entries;
        std::string ranges;
    } cases[] = {
        {"each second",
         {{0, {0, 16}}, {1, {100, 16}}, {5, {300, 32}}, {11, {500, 16}}},
         "0:0-300 5:300-500 11:500-1000 "},
        {"key frames side by side", {{0, {0, 16}}, {5, {16, 16}}, {10, {32, 16}}}, "0:0-16 5:16-32 10:32-1000 "},
        {"a later key frame for second 0", {{0, {96, 16}}, {5, {300, 16}}}, "0:0-300 5:300-1000 "},
        {"none in the first second", {{3, {96, 16}}}, "3:96-1000 "},
        {"a size without an offset", {{0, {0, 16}}, {7, {0, 16}}}, "0:0-1000 "},
        {"backwards", {{0, {200, 16}}, {5, {100, 16}}, {10, {400, 16}}}, "0:0-400 10:400-1000 "},
        {"outside the file", {{0, {0, 16}}, {5, {990, 16}}, {6, {0xFFFFFFFF, 0xFFFFFFFF}}}, "0:0-1000 "},
        {"none", {}, ""},
    };
    for (const auto& test : cases)
        EXPECT_EQ(walk(makeLayout(test.entries, BLOCK + 1000)), test.ranges) << test.name;
    EXPECT_EQ(walk(makeLayout({{0, {0, 16}}, {5, {16, 16}}}, BLOCK + 1000, 4)), "0:0-1000 ") << "a shorter index";
    EXPECT_EQ(walk(makeLayout({{0, {0, 16}}}, 5)), "") << "a file without any units";
}
