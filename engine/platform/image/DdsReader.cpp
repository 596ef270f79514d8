#include "engine/platform/image/DdsReader.h"

#include "engine/platform/image/BlockLevels.h"
#include "engine/platform/image/ByteOrder.h"
#include "engine/platform/image/S3tcDecoder.h"

#include <algorithm>
#include <string_view>

namespace engine {
namespace {

constexpr std::size_t K_HEADER_BYTES = 128;

std::optional<S3tcKind> kindOf(std::string_view fourCharacterCode) {
    if (fourCharacterCode == "DXT1")
        return S3tcKind::DXT1;
    if (fourCharacterCode == "DXT3")
        return S3tcKind::DXT3;
    if (fourCharacterCode == "DXT5")
        return S3tcKind::DXT5;
    return std::nullopt;
}

} // namespace

std::optional<DecodedImage> DdsReader::read(std::span<const std::uint8_t> data) {
    if (data.size() < K_HEADER_BYTES)
        return std::nullopt;
    const auto kind = kindOf({reinterpret_cast<const char*>(&data[84]), 4});
    const BlockLevelLayout layout{
        .width = std::max(readLittle32(&data[16]), 1u),
        .height = std::max(readLittle32(&data[12]), 1u),
        .levelCount = std::max(readLittle32(&data[28]), 1u),
        .blockBytes = kind == S3tcKind::DXT1 ? 8u : 16u,
    };
    const auto levels = splitBlockLevels(data.subspan(K_HEADER_BYTES), layout);
    if (!levels)
        return std::nullopt;
    return decodeBlockLevels(*levels, [kind](const BlockLevel& level, std::uint32_t* pixels) {
        if (kind)
            decodeS3tc(level.blocks.data(), pixels, level.width, level.height, *kind);
    });
}

} // namespace engine
