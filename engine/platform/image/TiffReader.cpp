#include "engine/platform/image/TiffReader.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <memory>
#include <tiffio.h>

namespace engine {
namespace {

struct TiffSource {
    std::span<const std::uint8_t> data;
    std::size_t offset = 0;
};

tmsize_t readBytes(thandle_t handle, void* target, tmsize_t size) {
    auto& source = *static_cast<TiffSource*>(handle);
    if (size < 0 || static_cast<std::size_t>(size) > source.data.size() - source.offset)
        return 0;
    std::memcpy(target, source.data.data() + source.offset, static_cast<std::size_t>(size));
    source.offset += static_cast<std::size_t>(size);
    return size;
}

toff_t seekTo(thandle_t handle, toff_t offset, int origin) {
    auto& source = *static_cast<TiffSource*>(handle);
    const toff_t position = origin == SEEK_CUR ? source.offset + offset : offset;
    if (position >= source.data.size())
        return static_cast<toff_t>(-1);
    source.offset = position;
    return position;
}

tmsize_t refuseWrite(thandle_t, void*, tmsize_t) {
    return 0;
}
int closeNothing(thandle_t) {
    return 0;
}
toff_t sizeOf(thandle_t handle) {
    return static_cast<TiffSource*>(handle)->data.size();
}
int mapNothing(thandle_t, void**, toff_t*) {
    return 0;
}
void unmapNothing(thandle_t, void*, toff_t) {}
int ignoreMessage(TIFF*, void*, const char*, const char*, va_list) {
    return 1;
}

using TiffHandle = std::unique_ptr<TIFF, decltype(&TIFFClose)>;

TiffHandle open(TiffSource& source) {
    const std::unique_ptr<TIFFOpenOptions, decltype(&TIFFOpenOptionsFree)> options(TIFFOpenOptionsAlloc(),
                                                                                   TIFFOpenOptionsFree);
    TIFFOpenOptionsSetMaxSingleMemAlloc(options.get(), PixelBuffer::K_MAX_BYTES);
    TIFFOpenOptionsSetErrorHandlerExtR(options.get(), ignoreMessage, nullptr);
    TIFFOpenOptionsSetWarningHandlerExtR(options.get(), ignoreMessage, nullptr);
    return {TIFFClientOpenExt("file.tif", "r", &source, readBytes, refuseWrite, seekTo, closeNothing, sizeOf,
                              mapNothing, unmapNothing, options.get()),
            TIFFClose};
}

} // namespace

std::optional<DecodedImage> TiffReader::read(std::span<const std::uint8_t> data) {
    TiffSource source{data};
    const TiffHandle tiff = open(source);
    if (!tiff)
        return std::nullopt;

    std::uint32_t width = 0;
    std::uint32_t height = 0;
    TIFFGetField(tiff.get(), TIFFTAG_IMAGEWIDTH, &width);
    TIFFGetField(tiff.get(), TIFFTAG_IMAGELENGTH, &height);
    const auto size = PixelBuffer::pixelBytes(width, height, 4);
    if (!size)
        return std::nullopt;

    DecodedImage image;
    image.pixels = PixelBuffer::allocateZeroed(*size);
    if (!image.pixels)
        return std::nullopt;
    image.dataLength = *size;
    image.width = static_cast<int>(width);
    image.height = static_cast<int>(height);
    image.format = PixelFormat::RGBA8888;
    auto* const raster = reinterpret_cast<std::uint32_t*>(image.pixels.data());
    if (!TIFFReadRGBAImageOriented(tiff.get(), width, height, raster, ORIENTATION_TOPLEFT, 0))
        std::memset(image.pixels.data(), 0, image.dataLength);
    return image;
}

} // namespace engine
