#include "app/media/format/FrameUnits.h"
#include "app/media/format/StreamHeader.h"

#include <gtest/gtest.h>

namespace {

const std::string KEY = "0123456789abcdef";

StreamHeader makeHeader() {
    StreamHeader header;
    header.videoCodec = 0x31637661;
    header.width = 1920;
    header.height = 1080;
    header.audioCodec = 0x6134706d;
    header.channels = 1;
    header.sampleRate = 8000;
    header.videoExtradata = std::string("\0\0\0\1g", 5);
    header.audioExtradata = "\x15\x88";
    header.length = 2;
    header.keyFrames[0] = {0, 4096};
    header.keyFrames[2] = {70'000, 8192};
    return header;
}

std::string unit(char type, std::uint32_t timestamp, const std::string& payload) {
    std::string bytes(1, type);
    for (const std::uint32_t number : {timestamp, static_cast<std::uint32_t>(payload.size())})
        for (int shift = 24; shift >= 0; shift -= 8)
            bytes += static_cast<char>(number >> shift);
    return bytes + payload;
}

/// What comes out, one letter for each unit.
std::string cut(FrameUnits& units) {
    std::string found;
    while (const auto frame = units.next())
        found += frame->payload[0];
    return found;
}

} // namespace

TEST(StreamHeader, LiesInItsBytesAsCamerasSendIt) {
    const std::string bytes = makeHeader().toBytes();
    EXPECT_EQ(bytes.size(), 589 + 5 + 2);
    EXPECT_EQ(bytes.substr(0, 31), std::string("\xf1\0\2\0"
                                               "1cva\x07\x80\x04\x38"
                                               "a4pm\1\0\0\x1f\x40\x03\xe8\0\5\0\2\0\2\0\0",
                                               31));
    EXPECT_EQ(bytes.substr(29 + 8, 4), std::string("\0\1\x11\x70", 4));
    EXPECT_EQ(bytes.substr(309 + 8, 4), std::string("\0\0\x20\0", 4));
    EXPECT_EQ(bytes.substr(589), std::string("\0\0\0\1g\x15\x88", 7));
}

TEST(StreamHeader, ComesBackFromStreamsAndFiles) {
    const StreamHeader header = makeHeader();
    const std::string block = header.encryptFileBlock(KEY);
    ASSERT_EQ(block.size(), 708);
    EXPECT_EQ(block.substr(0, 4), std::string("\xf2\0\2\0", 4));
    for (const auto& read :
         {StreamHeader::parse(header.toBytes() + "filler"), StreamHeader::decryptFileBlock(block, KEY)}) {
        ASSERT_TRUE(read);
        EXPECT_EQ(read->toBytes(), header.toBytes());
        EXPECT_TRUE(read->hasFormatOf(header));
    }
    EXPECT_EQ(header.encryptFileBlock("no key"), "");
}

TEST(StreamHeader, FileBlockLeavesOutExtradataWithoutRoom) {
    StreamHeader header = makeHeader();
    header.videoExtradata = std::string(118, 'v');
    auto read = StreamHeader::decryptFileBlock(header.encryptFileBlock(KEY), KEY);
    EXPECT_EQ(read->videoExtradata, header.videoExtradata);
    EXPECT_EQ(read->audioExtradata, "");
    header.videoExtradata += "vv";
    read = StreamHeader::decryptFileBlock(header.encryptFileBlock(KEY), KEY);
    EXPECT_EQ(read->videoExtradata, "");
}

TEST(StreamHeader, RefusesDamagedOnes) {
    const std::string bytes = makeHeader().toBytes();
    const auto damaged = [&bytes](std::size_t place, char value) {
        std::string result = bytes;
        result[place] = value;
        return result;
    };
    EXPECT_FALSE(StreamHeader::parse(bytes.substr(0, 588)));
    EXPECT_FALSE(StreamHeader::parse(bytes.substr(0, bytes.size() - 1)));
    EXPECT_FALSE(StreamHeader::parse(damaged(21, 0).replace(22, 1, 1, '\0'))) << "no time base";
    EXPECT_FALSE(StreamHeader::parse(damaged(28, 71))) << "an index beyond the tables";
    EXPECT_FALSE(StreamHeader::parse(damaged(24, 6))) << "more extradata than there is";
    EXPECT_FALSE(StreamHeader::decryptFileBlock(std::string(708, '\0'), KEY)) << "a recording that was never finished";
}

TEST(FrameUnits, AreCutWhereverThePiecesEnd) {
    const std::string bytes = unit('\x82', 0x01020304, std::string(300, 'a')) + unit('\x81', 7, "b") +
                              unit('\x80', 8, "") + unit('\x80', 9, "c") + std::string(15, '\0');
    for (const std::size_t size : {1, 8, 9, 10, 311, 1000}) {
        FrameUnits units;
        std::string found;
        for (std::size_t start = 0; start < bytes.size(); start += size) {
            units.append(std::string_view(bytes).substr(start, size));
            found += cut(units);
        }
        EXPECT_EQ(found, "abc") << size;
    }

    FrameUnits units;
    units.append(bytes);
    const auto frame = units.next();
    EXPECT_EQ(frame->timestamp, 0x01020304);
    EXPECT_TRUE(frame->isKeyFrame());
    EXPECT_FALSE(frame->isAudio());
    EXPECT_TRUE(units.next()->isAudio());
}

TEST(FrameUnits, LostBoundaryEndsTheCuttingUntilTheNextChain) {
    const std::string next = unit('\x80', 1, "n");
    for (const std::string& lost : {std::string("\1"), std::string("\x80\0\0\0\0\0\x40\0\1", 9)}) {
        FrameUnits units;
        units.append(unit('\x80', 1, "a") + lost);
        EXPECT_EQ(cut(units), "a");
        units.append(next);
        EXPECT_EQ(cut(units), "");
        units.clear();
        units.append(next);
        EXPECT_EQ(cut(units), "n");
    }
}
