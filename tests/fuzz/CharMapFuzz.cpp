#include "engine/core/Configuration.h"
#include "engine/platform/headless/HeadlessContext.h"
#include "engine/platform/image/PngWriter.h"
#include "engine/renderer/FontAtlas.h"
#include "engine/renderer/FontCharMap.h"
#include "tests/support/TemporaryHome.h"

#include <cstdint>
#include <vector>

using namespace engine;

namespace {

struct Stage {
    Stage() {
        Configuration::getInstance()->gatherGPUInfo();
        const std::vector<std::uint8_t> pixels(96 * 64 * 4);
        const auto png = PngWriter::write(pixels.data(), 96, 64, 4).value();
        home.write("map.png", std::string(png.begin(), png.end()));
    }

    const TemporaryHome home;
    const std::unique_ptr<HeadlessContext> context = HeadlessContext::create();
};

} // namespace

/// Property lists of character maps, beside a picture "map.png".
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* bytes, std::size_t size) {
    static const Stage& stage = *new Stage;
    const std::string list = stage.home.write("map.plist", {reinterpret_cast<const char*>(bytes), size});
    if (const auto font = FontCharMap::create(list))
        font->createFontAtlas();
    return 0;
}
