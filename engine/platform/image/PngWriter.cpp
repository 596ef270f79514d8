#include "engine/platform/image/PngWriter.h"

#include <png.h>

namespace engine {

std::optional<std::vector<std::uint8_t>> PngWriter::write(const std::uint8_t* pixels, int width, int height,
                                                          int channels) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = static_cast<png_uint_32>(width);
    image.height = static_cast<png_uint_32>(height);
    image.format = channels == 4 ? PNG_FORMAT_RGBA : PNG_FORMAT_RGB;

    std::vector<std::uint8_t> file(PNG_IMAGE_PNG_SIZE_MAX(image));
    png_alloc_size_t size = file.size();
    if (!png_image_write_to_memory(&image, file.data(), &size, 0, pixels, 0, nullptr))
        return std::nullopt;
    file.resize(size);
    return file;
}

} // namespace engine
