#include "engine/core/RefPtr.h"
#include "engine/platform/Image.h"

#include <ft2build.h>
#include FT_FREETYPE_H

extern "C" {
#include <libavformat/avformat.h>
}

#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>
#include <sstream>

namespace {

std::string resource(const std::string& name) {
    return std::string(std::getenv("BRINDLEMAR_RESOURCES")) + "/" + name;
}

std::string pictureSize(const std::string& path) {
    const auto image = engine::makeRef<engine::Image>();
    if (!image->initWithImageFile(path))
        return "cannot be read";
    return std::to_string(image->getWidth()) + "x" + std::to_string(image->getHeight());
}

bool isFont(const std::string& path) {
    FT_Library library = nullptr;
    FT_Face face = nullptr;
    FT_Init_FreeType(&library);
    const bool opened = FT_New_Face(library, path.c_str(), 0, &face) == 0;
    FT_Done_FreeType(library);
    return opened;
}

double soundSeconds(const std::string& path) {
    AVFormatContext* file = nullptr;
    if (avformat_open_input(&file, path.c_str(), nullptr, nullptr) < 0)
        return 0;
    const bool readable = avformat_find_stream_info(file, nullptr) >= 0 &&
                          av_find_best_stream(file, AVMEDIA_TYPE_AUDIO, -1, -1, nullptr, 0) >= 0;
    const double seconds = readable ? static_cast<double>(file->duration) / AV_TIME_BASE : 0;
    avformat_close_input(&file);
    return seconds;
}

} // namespace

// Layouts take their sizes from the pictures, so a picture of another size moves what stands around it.
TEST(ResourcesTest, EveryListedPictureSoundAndFontLoads) {
    std::ifstream table(resource("../tools/artwork/artwork.tsv"));
    std::string row;
    std::getline(table, row); // the columns' names
    int count = 0;
    for (; std::getline(table, row); ++count) {
        std::istringstream columns(row);
        std::string name;
        std::string pixels;
        std::getline(columns, name, '\t');
        std::getline(columns, pixels, '\t');
        const std::string path = resource(name);
        if (name.ends_with(".ttf"))
            EXPECT_TRUE(isFont(path)) << name;
        else if (name.ends_with(".caf"))
            EXPECT_GE(soundSeconds(path), 1) << name;
        else
            EXPECT_EQ(pictureSize(path), pixels) << name;
    }
    EXPECT_GT(count, 0);
}
