#include "engine/platform/Image.h"

#include "engine/core/Configuration.h"
#include "engine/core/ZipUtils.h"
#include "engine/platform/FileUtils.h"
#include "engine/platform/WholeFile.h"
#include "engine/platform/image/DdsReader.h"
#include "engine/platform/image/Etc1Decoder.h"
#include "engine/platform/image/JpegReader.h"
#include "engine/platform/image/JpegWriter.h"
#include "engine/platform/image/KtxReader.h"
#include "engine/platform/image/PkmReader.h"
#include "engine/platform/image/PngReader.h"
#include "engine/platform/image/PngWriter.h"
#include "engine/platform/image/PremultipliedAlpha.h"
#include "engine/platform/image/PvrReader.h"
#include "engine/platform/image/TgaReader.h"
#include "engine/platform/image/TiffReader.h"
#include "engine/platform/image/WebpReader.h"

#include <algorithm>
#include <cstring>
#include <span>
#include <string_view>

namespace engine {
namespace {

using Bytes = std::span<const std::uint8_t>;
using MallocBuffer = std::unique_ptr<unsigned char, decltype(&std::free)>;

bool hasTextAt(Bytes data, std::size_t offset, std::string_view text) {
    return data.size() >= offset + text.size() && std::memcmp(data.data() + offset, text.data(), text.size()) == 0;
}

/// UNKNOWN also stands for TGA, which has no mark of its own.
Image::Format sniffFormat(Bytes data) {
    using namespace std::string_view_literals;
    if (data.size() > 8 && hasTextAt(data, 0, "\x89PNG\r\n\x1A\n"))
        return Image::Format::PNG;
    if (data.size() > 4 && hasTextAt(data, 0, "\xFF\xD8"))
        return Image::Format::JPEG;
    if (data.size() > 4 && (hasTextAt(data, 0, "II\x2A\0"sv) || hasTextAt(data, 0, "MM\0\x2A"sv)))
        return Image::Format::TIFF;
    if (data.size() > 12 && hasTextAt(data, 0, "RIFF") && hasTextAt(data, 8, "WEBP"))
        return Image::Format::WEBP;
    if (data.size() >= 52 && (hasTextAt(data, 44, "PVR!") || hasTextAt(data, 0, "PVR\x03")))
        return Image::Format::PVR;
    if (data.size() >= K_PKM_HEADER_BYTES && isValidPkmHeader(data.data()))
        return Image::Format::ETC;
    if (hasTextAt(data, 0, "DDS"))
        return Image::Format::S3TC;
    if (hasTextAt(data, 1, "KTX"))
        return Image::Format::ATITC;
    return Image::Format::UNKNOWN;
}

TextureSupport textureSupport() {
    const Configuration* configuration = Configuration::getInstance();
    return {.pvrtc = configuration->supportsPVRTC(),
            .atitc = configuration->supportsATITC(),
            .bgra8888 = configuration->supportsBGRA8888(),
            .nonPowerOfTwo = configuration->supportsNPOT()};
}

std::optional<DecodedImage> decode(Bytes data, Image::Format format, bool pvrPremultiplied) {
    switch (format) {
    case Image::Format::PNG:
        return PngReader::read(data);
    case Image::Format::JPEG:
        return JpegReader::read(data);
    case Image::Format::TIFF:
        return TiffReader::read(data);
    case Image::Format::WEBP:
        return WebpReader::read(data);
    case Image::Format::PVR:
        return PvrReader::read(data, textureSupport(), pvrPremultiplied);
    case Image::Format::ETC:
        return PkmReader::read(data);
    case Image::Format::S3TC:
        return DdsReader::read(data);
    case Image::Format::ATITC:
        return KtxReader::read(data, textureSupport());
    default:
        return TgaReader::read(data);
    }
}

std::vector<std::uint8_t> dropAlpha(const std::uint8_t* pixels, std::size_t count) {
    std::vector<std::uint8_t> colours(count * 3);
    for (std::size_t i = 0; i < count; ++i)
        std::copy_n(pixels + 4 * i, 3, &colours[3 * i]);
    return colours;
}

bool isPngPath(std::string path) {
    std::transform(path.begin(), path.end(), path.begin(),
                   [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c; });
    return path.find(".png") != std::string::npos;
}

} // namespace

bool Image::s_pvrAlphaPremultiplied = false;

bool Image::initWithImageFile(const std::string& path) {
    return initWithFullPath(FileUtils::getInstance()->resolvePath(path));
}

bool Image::initWithFullPath(const std::string& path) {
    m_filePath = path;
    const Data data = FileUtils::getInstance()->readDataFile(path);
    return initWithImageData(data.getBytes(), data.getSize());
}

bool Image::initWithImageData(const unsigned char* data, ssize_t dataLength) {
    if (!data || dataLength < 1)
        return false;

    unsigned char* inflated = nullptr;
    ssize_t inflatedLength = dataLength;
    if (ZipUtils::isCCZBuffer(data, dataLength))
        inflatedLength = ZipUtils::inflateCCZBuffer(data, dataLength, &inflated);
    else if (ZipUtils::isGZipBuffer(data, dataLength))
        inflatedLength = ZipUtils::inflateMemory(data, dataLength, &inflated);
    const MallocBuffer inflatedOwner(inflated, &std::free);
    if (inflatedLength < 1)
        return false;

    const Bytes bytes(inflated ? inflated : data, static_cast<std::size_t>(inflatedLength));
    const Format format = sniffFormat(bytes);
    auto picture = decode(bytes, format, s_pvrAlphaPremultiplied);
    if (!picture)
        return false;
    m_picture = std::move(*picture);
    m_fileType = format == Format::UNKNOWN ? Format::TGA : format;
    return true;
}

bool Image::initWithRawData(const unsigned char* data, ssize_t, int width, int height, int, bool premultiplied) {
    const auto size = PixelBuffer::pixelBytes(width, height, 4);
    if (!data || !size)
        return false;
    DecodedImage picture;
    picture.pixels = PixelBuffer::allocate(*size);
    if (!picture.pixels)
        return false;
    std::memcpy(picture.pixels.data(), data, *size);
    picture.dataLength = *size;
    picture.width = width;
    picture.height = height;
    picture.format = PixelFormat::RGBA8888;
    picture.premultipliedAlpha = premultiplied;
    m_picture = std::move(picture);
    return true;
}

bool Image::saveToFile(const std::string& path, bool toRgb) {
    const bool rgba = m_picture.format == PixelFormat::RGBA8888;
    if (!m_picture.pixels || (!rgba && m_picture.format != PixelFormat::RGB888))
        return false;

    const std::uint8_t* pixels = m_picture.pixels.data();
    const std::size_t count = static_cast<std::size_t>(m_picture.width) * static_cast<std::size_t>(m_picture.height);
    const bool png = isPngPath(path);
    const bool keepAlpha = rgba && png && !toRgb;
    std::vector<std::uint8_t> converted;
    if (keepAlpha) {
        converted.resize(count * 4);
        unpremultiplyRgba(pixels, converted.data(), count);
    } else if (rgba) {
        converted = dropAlpha(pixels, count);
    }
    if (rgba)
        pixels = converted.data();

    const auto file = png ? PngWriter::write(pixels, m_picture.width, m_picture.height, keepAlpha ? 4 : 3)
                          : JpegWriter::write(pixels, m_picture.width, m_picture.height);
    return file && writeFileAtomically(path, {reinterpret_cast<const char*>(file->data()), file->size()});
}

bool Image::hasAlpha() const {
    const PixelFormatInfo* info = findPixelFormatInfo(m_picture.format);
    return info && info->alpha;
}

bool Image::isCompressedFormat() const {
    const PixelFormatInfo* info = findPixelFormatInfo(m_picture.format);
    return info && info->compressed;
}

} // namespace engine
