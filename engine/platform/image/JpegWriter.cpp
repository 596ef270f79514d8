#include "engine/platform/image/JpegWriter.h"

#include <csetjmp>
#include <cstdio>
#include <cstdlib>
// libjpeg's headers need <cstdio> first.
#include <jpeglib.h>

namespace engine {
namespace {

// libjpeg leaves by longjmp, so what needs a destructor lives here, outside the frames that are jumped over.
class JpegEncoder {
public:
    JpegEncoder() {
        m_jpeg.err = jpeg_std_error(&m_errors);
        m_jpeg.client_data = this;
        m_errors.error_exit = [](j_common_ptr jpeg) {
            std::longjmp(static_cast<JpegEncoder*>(jpeg->client_data)->m_leave, 1);
        };
        m_errors.emit_message = [](j_common_ptr, int) {};
    }
    ~JpegEncoder() {
        jpeg_destroy_compress(&m_jpeg);
        std::free(m_file);
    }
    JpegEncoder(const JpegEncoder&) = delete;

    bool encode(const std::uint8_t* pixels, int width, int height);
    std::vector<std::uint8_t> file() const { return {m_file, m_file + m_fileBytes}; }

private:
    jpeg_compress_struct m_jpeg{};
    jpeg_error_mgr m_errors{};
    std::jmp_buf m_leave;
    unsigned char* m_file = nullptr;
    unsigned long m_fileBytes = 0;
};

bool JpegEncoder::encode(const std::uint8_t* pixels, int width, int height) {
    if (setjmp(m_leave))
        return false;
    jpeg_create_compress(&m_jpeg);
    jpeg_mem_dest(&m_jpeg, &m_file, &m_fileBytes);
    m_jpeg.image_width = static_cast<JDIMENSION>(width);
    m_jpeg.image_height = static_cast<JDIMENSION>(height);
    m_jpeg.input_components = 3;
    m_jpeg.in_color_space = JCS_RGB;
    jpeg_set_defaults(&m_jpeg);
    jpeg_set_quality(&m_jpeg, 100, TRUE);
    m_jpeg.comp_info[0].h_samp_factor = 1; // colours as finely sampled as brightness
    m_jpeg.comp_info[0].v_samp_factor = 1;
    jpeg_start_compress(&m_jpeg, TRUE);
    while (m_jpeg.next_scanline < m_jpeg.image_height) {
        auto* row = const_cast<JSAMPROW>(pixels + std::size_t{m_jpeg.next_scanline} * m_jpeg.image_width * 3);
        jpeg_write_scanlines(&m_jpeg, &row, 1);
    }
    jpeg_finish_compress(&m_jpeg);
    return true;
}

} // namespace

std::optional<std::vector<std::uint8_t>> JpegWriter::write(const std::uint8_t* pixels, int width, int height) {
    JpegEncoder encoder;
    if (!encoder.encode(pixels, width, height))
        return std::nullopt;
    return encoder.file();
}

} // namespace engine
