#include "app/media/format/StreamHeader.h"

#include "app/foundation/Crypto.h"
#include "app/foundation/RandomIds.h"

#include <tuple>

namespace {

constexpr std::string_view MAGIC("\xf1\x00\x02\x00", 4);
constexpr char FINISHED = '\xf2'; // the magic's first byte in a whole recording

/// Numbers side by side, big-endian and unaligned.
class RecordReader {
public:
    explicit RecordReader(std::string_view bytes) : m_rest(bytes) {}

    template <typename Number>
    void read(Number& number) {
        number = 0;
        for (std::size_t i = 0; i < sizeof(Number); ++i)
            number = static_cast<Number>(number << 8 | static_cast<std::uint8_t>(m_rest[i]));
        m_rest.remove_prefix(sizeof(Number));
    }

private:
    std::string_view m_rest;
};

class RecordWriter {
public:
    explicit RecordWriter(std::string& bytes) : m_bytes(bytes) {}

    template <typename Number>
    void write(Number number) {
        for (int shift = 8 * (sizeof(Number) - 1); shift >= 0; shift -= 8)
            m_bytes += static_cast<char>(number >> shift);
    }

private:
    std::string& m_bytes;
};

} // namespace

std::optional<StreamHeader> StreamHeader::parse(std::string_view bytes) {
    if (bytes.size() < RECORD_SIZE)
        return std::nullopt;
    StreamHeader header;
    std::uint16_t videoExtradataLength = 0;
    std::uint16_t audioExtradataLength = 0;
    RecordReader record(bytes.substr(MAGIC.size()));
    record.read(header.videoCodec);
    record.read(header.width);
    record.read(header.height);
    record.read(header.audioCodec);
    record.read(header.channels);
    record.read(header.sampleRate);
    record.read(header.rate);
    record.read(videoExtradataLength);
    record.read(audioExtradataLength);
    record.read(header.length);
    for (KeyFrame& keyFrame : header.keyFrames)
        record.read(keyFrame.offset);
    for (KeyFrame& keyFrame : header.keyFrames)
        record.read(keyFrame.size);

    bytes.remove_prefix(RECORD_SIZE);
    if (header.rate == 0 || header.length > INDEX_SIZE ||
        bytes.size() < std::size_t(videoExtradataLength) + audioExtradataLength)
        return std::nullopt;
    header.videoExtradata = bytes.substr(0, videoExtradataLength);
    header.audioExtradata = bytes.substr(videoExtradataLength, audioExtradataLength);
    return header;
}

std::string StreamHeader::toBytes() const {
    std::string bytes(MAGIC);
    RecordWriter record(bytes);
    record.write(videoCodec);
    record.write(width);
    record.write(height);
    record.write(audioCodec);
    record.write(channels);
    record.write(sampleRate);
    record.write(rate);
    record.write(static_cast<std::uint16_t>(videoExtradata.size()));
    record.write(static_cast<std::uint16_t>(audioExtradata.size()));
    record.write(length);
    for (const KeyFrame& keyFrame : keyFrames)
        record.write(keyFrame.offset);
    for (const KeyFrame& keyFrame : keyFrames)
        record.write(keyFrame.size);
    return bytes + videoExtradata + audioExtradata;
}

std::optional<StreamHeader> StreamHeader::decryptFileBlock(std::string_view block, std::string_view key) {
    if (block.size() < FILE_BLOCK_SIZE)
        return std::nullopt;
    unsigned char iv[16] = {};
    const std::string_view encrypted = block.substr(MAGIC.size(), FILE_BLOCK_SIZE - MAGIC.size());
    return parse(std::string(block.substr(0, MAGIC.size())) + DecodeAESBuffer(key, encrypted, iv));
}

StreamHeader StreamHeader::toFitting() const {
    StreamHeader fitting = *this;
    for (std::string* extradata : {&fitting.audioExtradata, &fitting.videoExtradata})
        if (RECORD_SIZE + fitting.videoExtradata.size() + fitting.audioExtradata.size() > FILE_BLOCK_SIZE)
            extradata->clear();
    return fitting;
}

std::string StreamHeader::toBlock() const {
    std::string block = toFitting().toBytes();
    while (block.size() < FILE_BLOCK_SIZE)
        block += randomBytes(16);
    block.resize(FILE_BLOCK_SIZE);
    return block;
}

std::string StreamHeader::encryptFileBlock(std::string_view key) const {
    std::string block = toBlock();
    unsigned char iv[16] = {};
    const std::string encrypted = EncodeAESBuffer(key, std::string_view(block).substr(MAGIC.size()), iv);
    if (encrypted.empty())
        return {};
    block.replace(MAGIC.size(), std::string::npos, encrypted);
    block[0] = FINISHED;
    return block;
}

bool StreamHeader::hasFormatOf(const StreamHeader& other) const {
    const auto format = [](const StreamHeader& header) {
        return std::tie(header.videoCodec, header.width, header.height, header.audioCodec, header.channels,
                        header.sampleRate, header.rate, header.videoExtradata, header.audioExtradata);
    };
    return format(*this) == format(other);
}
