#include "engine/core/Configuration.h"
#include "engine/platform/headless/HeadlessContext.h"
#include "engine/renderer/Font.h"
#include "engine/renderer/FontAtlas.h"
#include "engine/renderer/FontAtlasCache.h"
#include "engine/renderer/TTFConfig.h"
#include "tests/support/TemporaryHome.h"

#include <cstdint>
#include <cstdlib>

using namespace engine;

namespace {

struct Stage {
    Stage() { Configuration::getInstance()->gatherGPUInfo(); }

    const TemporaryHome home;
    const std::unique_ptr<HeadlessContext> context = HeadlessContext::create();
};

} // namespace

/// Font files, in each style; the last byte chooses the size.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* bytes, std::size_t size) {
    static const Stage& stage = *new Stage;
    const std::string file = stage.home.write("font", {reinterpret_cast<const char*>(bytes), size});
    const int fontSize = size > 0 ? bytes[size - 1] % 100 + 1 : 1;
    const std::u16string text = u"AgV \u00e9\u4e00\u4e8c";
    for (const TTFConfig& config : {TTFConfig(file, fontSize), TTFConfig(file, fontSize * 8),
                                    TTFConfig(file, fontSize, GlyphCollection::DYNAMIC, "", false, 3),
                                    TTFConfig(file, fontSize / 4 + 1, GlyphCollection::DYNAMIC, "", true)}) {
        const RefPtr<FontAtlas> atlas = FontAtlasCache::getFontAtlasTTF(config);
        if (!atlas)
            continue;
        atlas->prepareLetterDefinitions(text);
        atlas->getFont()->getHorizontalKerningForTextUTF16(text);
        for (const char16_t unit : text) {
            LetterDefinition letter;
            if (atlas->getLetterDefinitionForChar(unit, letter) &&
                (letter.u + letter.width > FontAtlas::PAGE_SIZE || letter.v + letter.height > FontAtlas::PAGE_SIZE))
                std::abort();
        }
    }
    return 0;
}
