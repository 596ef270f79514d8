#include "engine/platform/image/PngReader.h"

#include "engine/platform/image/PremultipliedAlpha.h"

#include <csetjmp>
#include <cstring>
#include <png.h>

namespace engine {
namespace {

// libpng leaves by longjmp, so everything that needs a destructor lives here, outside the frames that are jumped over.
struct PngDecoder {
    explicit PngDecoder(std::span<const std::uint8_t> data) : m_unread(data) {}
    ~PngDecoder() { png_destroy_read_struct(&m_png, &m_info, nullptr); }

    bool decode();

    DecodedImage m_image;

private:
    void readHeader();
    bool allocatePixels();
    void readPixels();

    std::span<const std::uint8_t> m_unread;
    png_structp m_png = nullptr;
    png_infop m_info = nullptr;
    std::size_t m_rowBytes = 0;
};

void pngReaderCallback(png_structp png, png_bytep target, std::size_t size) {
    auto& unread = *static_cast<std::span<const std::uint8_t>*>(png_get_io_ptr(png));
    if (size > unread.size())
        png_error(png, "pngReaderCallback failed");
    std::memcpy(target, unread.data(), size);
    unread = unread.subspan(size);
}

void leaveOnError(png_structp png, png_const_charp) {
    png_longjmp(png, 1);
}
void ignoreWarning(png_structp, png_const_charp) {}

PixelFormat pixelFormatOf(png_byte colourType) {
    switch (colourType) {
    case PNG_COLOR_TYPE_GRAY:
        return PixelFormat::I8;
    case PNG_COLOR_TYPE_GRAY_ALPHA:
        return PixelFormat::AI88;
    case PNG_COLOR_TYPE_RGB:
        return PixelFormat::RGB888;
    case PNG_COLOR_TYPE_RGB_ALPHA:
        return PixelFormat::RGBA8888;
    default:
        return PixelFormat::NONE;
    }
}

bool PngDecoder::decode() {
    m_png = png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, leaveOnError, ignoreWarning);
    m_info = m_png ? png_create_info_struct(m_png) : nullptr;
    if (!m_info)
        return false;
    if (setjmp(png_jmpbuf(m_png)))
        return false;

    png_set_read_fn(m_png, &m_unread, pngReaderCallback);
    readHeader();
    if (!allocatePixels())
        return false;
    readPixels();
    png_read_end(m_png, nullptr);
    return true;
}

void PngDecoder::readHeader() {
    png_read_info(m_png, m_info);
    png_set_expand(m_png); // palettes to RGB, grey to 8 bits, a transparency chunk to an alpha channel
    png_set_strip_16(m_png);
    png_set_interlace_handling(m_png);
    png_read_update_info(m_png, m_info);
}

bool PngDecoder::allocatePixels() {
    const png_uint_32 width = png_get_image_width(m_png, m_info);
    const png_uint_32 height = png_get_image_height(m_png, m_info);
    const auto size = PixelBuffer::pixelBytes(width, height, png_get_channels(m_png, m_info));
    if (!size)
        return false;
    m_image.width = static_cast<int>(width);
    m_image.height = static_cast<int>(height);
    m_image.format = pixelFormatOf(png_get_color_type(m_png, m_info));
    m_image.premultipliedAlpha = m_image.format == PixelFormat::RGBA8888;
    m_image.pixels = PixelBuffer::allocate(*size);
    m_image.dataLength = *size;
    m_rowBytes = *size / height;
    return static_cast<bool>(m_image.pixels);
}

void PngDecoder::readPixels() {
    const int passes = png_get_interlace_type(m_png, m_info) == PNG_INTERLACE_NONE ? 1 : PNG_INTERLACE_ADAM7_PASSES;
    for (int pass = 1; pass <= passes; ++pass) {
        std::uint8_t* row = m_image.pixels.data();
        for (int y = 0; y < m_image.height; ++y, row += m_rowBytes) {
            png_read_row(m_png, row, nullptr);
            // Only in the last pass are a row's pixels complete, and then they are still in the cache.
            if (pass == passes && m_image.premultipliedAlpha)
                premultiplyRgba(row, static_cast<std::size_t>(m_image.width));
        }
    }
}

} // namespace

std::optional<DecodedImage> PngReader::read(std::span<const std::uint8_t> data) {
    PngDecoder decoder(data);
    if (!decoder.decode())
        return std::nullopt;
    return std::move(decoder.m_image);
}

} // namespace engine
