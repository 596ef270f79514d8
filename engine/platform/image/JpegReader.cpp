#include "engine/platform/image/JpegReader.h"

#include <csetjmp>
#include <cstdio>
// libjpeg's headers need <cstdio> first.
#include <jpeglib.h>

#include <jerror.h>

namespace engine {
namespace {

// Each scan of a progressive picture passes over all its pixels, and a scan may be a few bytes long: without an end, a
// small file would keep the loading thread busy for hours. Encoders write about ten.
constexpr int K_MAX_SCANS = 100;

// libjpeg leaves by longjmp, so everything that needs a destructor lives here, outside the frames that are jumped over.
class JpegDecoder {
public:
    JpegDecoder() {
        m_jpeg.err = jpeg_std_error(&m_errors);
        m_jpeg.client_data = this;
        m_errors.error_exit = [](j_common_ptr jpeg) { std::longjmp(decoderOf(jpeg).m_leave, 1); };
        m_errors.emit_message = [](j_common_ptr jpeg, int level) { decoderOf(jpeg).noteWarning(level); };
        m_progress.progress_monitor = [](j_common_ptr jpeg) { decoderOf(jpeg).limitScans(); };
    }
    ~JpegDecoder() { jpeg_destroy_decompress(&m_jpeg); }
    JpegDecoder(const JpegDecoder&) = delete;

    bool decode(std::span<const std::uint8_t> data);

    DecodedImage m_image;

private:
    static JpegDecoder& decoderOf(j_common_ptr jpeg) { return *static_cast<JpegDecoder*>(jpeg->client_data); }

    void noteWarning(int level) {
        if (level >= 0)
            return;
        m_endedEarly |= m_errors.msg_code == JWRN_JPEG_EOF;
        m_hitMarker |= m_errors.msg_code == JWRN_HIT_MARKER;
    }
    void limitScans() {
        if (m_jpeg.input_scan_number > K_MAX_SCANS)
            std::longjmp(m_leave, 1);
    }
    bool allocatePixels();
    void readPixels();

    jpeg_decompress_struct m_jpeg{};
    jpeg_error_mgr m_errors{};
    jpeg_progress_mgr m_progress{};
    std::jmp_buf m_leave;
    bool m_endedEarly = false;
    bool m_hitMarker = false;
};

bool JpegDecoder::decode(std::span<const std::uint8_t> data) {
    if (setjmp(m_leave))
        return false;
    jpeg_create_decompress(&m_jpeg);
    m_jpeg.progress = &m_progress;
    jpeg_mem_src(&m_jpeg, data.data(), data.size());
    jpeg_read_header(&m_jpeg, TRUE);
    m_jpeg.out_color_space = m_jpeg.jpeg_color_space == JCS_GRAYSCALE ? JCS_GRAYSCALE : JCS_RGB;
    if (!allocatePixels())
        return false;
    jpeg_start_decompress(&m_jpeg);
    readPixels();
    // Pictures cut short are padded with grey. Many cameras only leave the end marker out, which is no harm.
    return !(m_endedEarly && m_hitMarker);
}

bool JpegDecoder::allocatePixels() {
    const bool grey = m_jpeg.out_color_space == JCS_GRAYSCALE;
    const auto size = PixelBuffer::pixelBytes(m_jpeg.image_width, m_jpeg.image_height, grey ? 1 : 3);
    if (!size)
        return false;
    m_image.width = static_cast<int>(m_jpeg.image_width);
    m_image.height = static_cast<int>(m_jpeg.image_height);
    m_image.format = grey ? PixelFormat::I8 : PixelFormat::RGB888;
    m_image.premultipliedAlpha = false;
    m_image.pixels = PixelBuffer::allocate(*size);
    m_image.dataLength = *size;
    return static_cast<bool>(m_image.pixels);
}

void JpegDecoder::readPixels() {
    const std::size_t rowBytes = m_image.dataLength / m_jpeg.output_height;
    while (m_jpeg.output_scanline < m_jpeg.output_height) {
        JSAMPROW row = m_image.pixels.data() + m_jpeg.output_scanline * rowBytes;
        jpeg_read_scanlines(&m_jpeg, &row, 1);
    }
}

} // namespace

std::optional<DecodedImage> JpegReader::read(std::span<const std::uint8_t> data) {
    JpegDecoder decoder;
    if (!decoder.decode(data))
        return std::nullopt;
    return std::move(decoder.m_image);
}

} // namespace engine
