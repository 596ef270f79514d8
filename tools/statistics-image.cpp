// Draws the glyphs of the statistics labels with a monospaced font and prints engine/core/StatisticsImage.cpp:
//
//     g++ -std=c++20 tools/statistics-image.cpp $(pkg-config --cflags --libs freetype2 libpng) -o /tmp/statistics-image
//     /tmp/statistics-image /usr/share/fonts/truetype/liberation2/LiberationMono-Bold.ttf
//     >engine/core/StatisticsImage.cpp

#include <cstdint>
#include <cstdio>
#include <ft2build.h>
#include <png.h>
#include <vector>
#include FT_FREETYPE_H

namespace {

constexpr int imageWidth = 999;
constexpr int imageHeight = 54;
constexpr int cellWidth = 12;
constexpr int cellHeight = 32;
constexpr int baseline = 23;

using Pixels = std::vector<std::uint8_t>; // RGBA

void drawGlyph(FT_Face face, char character, Pixels& pixels) {
    if (FT_Load_Char(face, static_cast<FT_ULong>(character), FT_LOAD_RENDER) != 0)
        return;
    const FT_GlyphSlot glyph = face->glyph;
    const int cellLeft = (character - '.') * cellWidth;
    for (int row = 0; row < static_cast<int>(glyph->bitmap.rows); ++row) {
        for (int column = 0; column < static_cast<int>(glyph->bitmap.width); ++column) {
            const int x = glyph->bitmap_left + column;
            const int y = baseline - glyph->bitmap_top + row;
            const std::uint8_t alpha = glyph->bitmap.buffer[row * glyph->bitmap.pitch + column];
            if (alpha == 0 || x < 0 || x >= cellWidth || y < 0 || y >= cellHeight)
                continue;
            std::uint8_t* pixel = &pixels[(y * imageWidth + cellLeft + x) * 4];
            pixel[0] = pixel[1] = pixel[2] = 255;
            pixel[3] = alpha;
        }
    }
}

} // namespace

int main(int argc, char** argv) {
    FT_Library library;
    FT_Face face;
    if (argc != 2 || FT_Init_FreeType(&library) != 0 || FT_New_Face(library, argv[1], 0, &face) != 0) {
        std::fprintf(stderr, "usage: %s FONT\n", argv[0]);
        return 1;
    }
    FT_Set_Pixel_Sizes(face, 0, 20);
    Pixels pixels(imageWidth * imageHeight * 4);
    for (char character = '.'; character <= '~'; ++character)
        drawGlyph(face, character, pixels);

    png_image image = {};
    image.version = PNG_IMAGE_VERSION;
    image.width = imageWidth;
    image.height = imageHeight;
    image.format = PNG_FORMAT_RGBA;
    png_alloc_size_t length = PNG_IMAGE_PNG_SIZE_MAX(image);
    std::vector<std::uint8_t> png(length);
    if (!png_image_write_to_memory(&image, png.data(), &length, 0, pixels.data(), 0, nullptr))
        return 1;

    std::printf("#include \"engine/core/StatisticsImage.h\"\n\nnamespace engine {\n\nnamespace {\n\n"
                "// Printed by tools/statistics-image.cpp.\n// clang-format off\n"
                "constexpr unsigned char imageData[] = {");
    for (png_alloc_size_t i = 0; i < length; ++i)
        std::printf("%s%d,", i % 30 == 0 ? "\n" : "", png[i]);
    std::printf("\n};\n// clang-format on\n\n} // namespace\n\n"
                "const unsigned char* getFPSImageData() { return imageData; }\n\n"
                "int getFPSImageDataLength() { return sizeof imageData; }\n\n} // namespace engine\n");
}
