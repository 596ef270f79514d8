#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

/// What a camera says about its stream before the first unit: how pictures and sound are encoded. Recordings begin with
/// it too, and have an index of their key frames in it.
///
/// Whoever plays a stream shares one unchanging header (std::shared_ptr<const StreamHeader>); the next file or camera
/// brings another one.
struct StreamHeader {
    /// Where the key frame of one second lies in a recording, counted from the end of the file block.
    struct KeyFrame {
        std::uint32_t offset = 0;
        std::uint32_t size = 0; // as stored; 0 without an entry
    };

    /// The record as it travels, without the extradata.
    static constexpr std::size_t RECORD_SIZE = 589;
    /// The record with its extradata and filler at the beginning of each recording.
    static constexpr std::size_t FILE_BLOCK_SIZE = 708;
    /// The most seconds that an index covers.
    static constexpr std::size_t INDEX_SIZE = 70;

    std::uint32_t videoCodec = 0; // four-character code, its first character in the lowest byte; 0 for no pictures
    std::uint16_t width = 0;
    std::uint16_t height = 0;
    std::uint32_t audioCodec = 0; // likewise; 0 for no sound
    std::uint8_t channels = 0;
    std::uint32_t sampleRate = 0;
    std::uint16_t rate = 1000; // timestamps count in 1 / rate seconds; never 0
    std::string videoExtradata;
    std::string audioExtradata;
    std::uint16_t length = 0; // the last second of the recording that the index may hold; 0 for live streams
    std::array<KeyFrame, INDEX_SIZE> keyFrames;

    /// From the record and the extradata behind it; ignores what follows them. Nothing for damaged ones.
    static std::optional<StreamHeader> parse(std::string_view bytes);
    /// As `parse` reads it.
    std::string toBytes() const;

    /// Without extradata that has no room in a block, the sound's first: receivers count on blocks.
    StreamHeader toFitting() const;
    /// The record with its extradata and random filler, FILE_BLOCK_SIZE bytes, as live streams send it.
    std::string toBlock() const;

    /// From the first FILE_BLOCK_SIZE bytes of a recording. `key` is the account's server key.
    static std::optional<StreamHeader> decryptFileBlock(std::string_view block, std::string_view key);
    /// The block of a finished recording. Empty without a valid key.
    std::string encryptFileBlock(std::string_view key) const;

    /// Whether decoders that were opened for the other stream can go on with this one.
    bool hasFormatOf(const StreamHeader& other) const;
};
