#pragma once

#include <png.h>

#include <cstdint>
#include <string>
#include <vector>

/// Writes a picture file; `format` is one of PNG_FORMAT_GRAY, PNG_FORMAT_GA, PNG_FORMAT_RGB and PNG_FORMAT_RGBA.
inline bool writePng(const std::string& path, unsigned format, unsigned width, unsigned height,
                     const std::vector<std::uint8_t>& pixels) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.format = format;
    image.width = width;
    image.height = height;
    return png_image_write_to_file(&image, path.c_str(), 0, pixels.data(), 0, nullptr) != 0;
}
