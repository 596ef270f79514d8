#include "app/foundation/sound/SoundFile.h"

#include "engine/core/Data.h"
#include "engine/platform/FileUtils.h"
#include "engine/platform/image/ByteOrder.h"

#include <bit>
#include <span>
#include <string_view>

using namespace engine;

namespace {

using Bytes = std::span<const std::uint8_t>;

constexpr std::size_t FILE_HEADER_SIZE = 8;
constexpr std::size_t CHUNK_HEADER_SIZE = 12; // name and 64-bit size
constexpr std::size_t DESCRIPTION_SIZE = 32;
constexpr std::size_t EDIT_COUNT_SIZE = 4; // ahead of the samples

std::uint64_t readBig64(const std::uint8_t* bytes) {
    return static_cast<std::uint64_t>(readBig32(bytes)) << 32 | readBig32(bytes + 4);
}

std::string_view readName(Bytes bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), 4};
}

/// Empty when there is none. The last chunk of a file may leave its size open, as -1.
Bytes findChunk(Bytes file, std::string_view name) {
    if (file.size() < FILE_HEADER_SIZE || readName(file) != "caff")
        return {};
    for (Bytes rest = file.subspan(FILE_HEADER_SIZE); rest.size() >= CHUNK_HEADER_SIZE;) {
        const Bytes body = rest.subspan(CHUNK_HEADER_SIZE);
        const std::size_t size = std::min<std::uint64_t>(readBig64(rest.data() + 4), body.size());
        if (readName(rest) == name)
            return body.first(size);
        rest = body.subspan(size);
    }
    return {};
}

/// No channels for a coding that isn't read here.
AudioOutput::Format readFormat(Bytes description) {
    if (description.size() < DESCRIPTION_SIZE || readName(description.subspan(8)) != "lpcm")
        return {};
    const std::uint32_t flags = readBig32(&description[12]); // floating point, little-endian
    const std::uint32_t channels = readBig32(&description[24]);
    const std::uint32_t bits = readBig32(&description[28]);
    const auto rate = std::bit_cast<double>(readBig64(description.data()));
    if (flags != 0 || bits != 16 || channels < 1 || channels > 2 || !(rate >= 1000 && rate <= 192000))
        return {};
    return {static_cast<int>(rate), static_cast<int>(channels)};
}

} // namespace

SoundFile SoundFile::load(const std::string& name) {
    const Data data = FileUtils::getInstance()->readDataFile(name);
    const Bytes file(data.getBytes(), static_cast<std::size_t>(data.getSize()));
    const Bytes content = findChunk(file, "data");
    SoundFile sound;
    sound.format = readFormat(findChunk(file, "desc"));
    if (sound.format.channels == 0 || content.size() <= EDIT_COUNT_SIZE)
        return sound;
    sound.samples.resize((content.size() - EDIT_COUNT_SIZE) / sizeof(std::int16_t));
    const std::uint8_t* next = content.data() + EDIT_COUNT_SIZE;
    for (std::int16_t& sample : sound.samples) {
        sample = static_cast<std::int16_t>(readBig16(next));
        next += sizeof(sample);
    }
    return sound;
}
