#pragma once

#include "app/foundation/Crypto.h"
#include "app/foundation/StringHelpers.h"
#include "app/media/format/FrameUnits.h"
#include "app/media/format/StreamHeader.h"

#include <array>
#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>

inline const std::string STREAM_KEY = "0123456789abcdef";

/// The stream of a camera that encrypts what it sends: key frames alone, what lies between two as pieces of one chain.
/// Each picture says its own time.
class EncryptedCamera {
public:
    struct Piece {
        bool isKeyFrame = false;
        std::uint32_t time = 0; // of a key frame
        std::string bytes;
    };

    static StreamHeader makeHeader() {
        StreamHeader header;
        header.videoCodec = 0x31637661;
        header.width = 640;
        header.height = 360;
        header.videoExtradata = "parameter sets";
        return header;
    }

    static Piece makeKeyFrame(std::uint32_t time, std::size_t size = 40) {
        std::array<unsigned char, 16> iv{};
        return {true, time, EncodeAESBuffer(STREAM_KEY, makeUnit(StreamFrame::KEY_FRAME, time, size), iv.data())};
    }

    /// The pictures that follow a key frame, one each 500 ms. Units and pieces have different bounds.
    static std::array<Piece, 2> makeRun(std::uint32_t keyFrameTime, int pictures = 3, std::size_t size = 40) {
        std::string units;
        for (int i = 1; i <= pictures; ++i)
            units += makeUnit(StreamFrame::VIDEO, keyFrameTime + static_cast<std::uint32_t>(i) * 500, size);
        std::array<unsigned char, 16> iv{};
        const std::string run = EncodeAESBuffer(STREAM_KEY, units, iv.data());
        return {Piece{false, 0, run.substr(0, 32)}, Piece{false, 0, run.substr(32)}};
    }

private:
    static std::string makeUnit(std::uint8_t type, std::uint32_t time, std::size_t size) {
        std::string payload = std::to_string(time);
        payload.resize(size, '.');
        return static_cast<char>(type) + int32ToBigEndian(static_cast<int>(time)) +
               int32ToBigEndian(static_cast<int>(size)) + payload;
    }
};

/// The times of all pictures in a recording, as a player finds them by its index. Throws for a damaged one.
inline std::vector<std::uint32_t> readPictureTimes(const std::string& file, const std::string& serverKey) {
    const auto header = StreamHeader::decryptFileBlock(file, serverKey);
    if (!header || header->videoExtradata != EncryptedCamera::makeHeader().videoExtradata)
        throw std::runtime_error("no header");
    const std::string_view units = std::string_view(file).substr(StreamHeader::FILE_BLOCK_SIZE);
    std::vector<std::size_t> bounds; // of what is encrypted as one
    for (std::size_t second = 0; second <= header->length; ++second)
        if (const auto [offset, size] = header->keyFrames[second]; size > 0)
            bounds.insert(bounds.end(), {offset, offset + size});
    bounds.push_back(units.size());

    std::vector<std::uint32_t> times;
    for (std::size_t i = 0; i + 1 < bounds.size(); ++i) {
        std::array<unsigned char, 16> iv{};
        FrameUnits cutter;
        cutter.append(DecodeAESBuffer(STREAM_KEY, units.substr(bounds[i], bounds[i + 1] - bounds[i]), iv.data()));
        while (const auto frame = cutter.next()) {
            if (!frame->payload.starts_with(std::to_string(frame->timestamp) + '.') ||
                frame->isKeyFrame() != (i % 2 == 0))
                throw std::runtime_error("a damaged picture");
            times.push_back(frame->timestamp);
        }
    }
    return times;
}
