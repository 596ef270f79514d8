#include "engine/core/Configuration.h"
#include "engine/platform/headless/HeadlessContext.h"
#include "engine/renderer/FontAtlas.h"
#include "engine/renderer/FontAtlasCache.h"
#include "engine/renderer/TTFConfig.h"

#include <benchmark/benchmark.h>
#include <dlfcn.h>

#include <ft2build.h>
#include FT_FREETYPE_H

// A screen full of Chinese characters that no text has shown yet. Compare ChineseGlyphs with FreeTypeAlone, which
// renders the same glyphs and drops them. Needs BRINDLEMAR_RESOURCES.

using namespace engine;

namespace {

constexpr int K_GLYPHS = 3000;
constexpr int K_FONT_SIZE = 24;
constexpr const char* K_FONT = "fonts/TTAiQingXiJ_0.ttf";

int renderedGlyphs = 0;

std::u16string makeText() {
    std::u16string text;
    for (int i = 0; i < K_GLYPHS; ++i)
        text += static_cast<char16_t>(0x4e00 + i);
    return text;
}

void renderText(benchmark::State& state, bool distanceField, int outline) {
    const auto context = HeadlessContext::create();
    Configuration::getInstance()->gatherGPUInfo();
    // Each letter twice: the second time it must be there.
    const std::u16string text = makeText() + makeText();
    int pages = 0;
    renderedGlyphs = 0;
    for (auto _ : state) {
        const RefPtr<FontAtlas> atlas = FontAtlasCache::getFontAtlasTTF(
            {K_FONT, K_FONT_SIZE, GlyphCollection::DYNAMIC, "", distanceField, outline});
        if (!atlas) {
            state.SkipWithError("no font: is BRINDLEMAR_RESOURCES set?");
            return;
        }
        atlas->prepareLetterDefinitions(text);
        pages = atlas->getPageCount();
    }
    state.counters["pages"] = pages;
    state.counters["rendered"] = benchmark::Counter(renderedGlyphs, benchmark::Counter::kAvgIterations);
}

void ChineseGlyphs(benchmark::State& state) {
    renderText(state, false, 0);
}
BENCHMARK(ChineseGlyphs)->Unit(benchmark::kMillisecond);

void ChineseGlyphsWithOutline(benchmark::State& state) {
    renderText(state, false, 2);
}
BENCHMARK(ChineseGlyphsWithOutline)->Unit(benchmark::kMillisecond);

void ChineseGlyphsAsDistanceField(benchmark::State& state) {
    renderText(state, true, 0);
}
BENCHMARK(ChineseGlyphsAsDistanceField)->Unit(benchmark::kMillisecond);

void FreeTypeAlone(benchmark::State& state) {
    const char* resources = std::getenv("BRINDLEMAR_RESOURCES");
    const std::string file = std::string(resources ? resources : "res") + '/' + K_FONT;
    const std::u16string text = makeText();
    FT_Library library;
    FT_Init_FreeType(&library);
    for (auto _ : state) {
        FT_Face face;
        if (FT_New_Face(library, file.c_str(), 0, &face) != 0) {
            state.SkipWithError("no font: is BRINDLEMAR_RESOURCES set?");
            break;
        }
        FT_Set_Char_Size(face, K_FONT_SIZE * 64, K_FONT_SIZE * 64, 72, 72);
        for (const char16_t unit : text)
            FT_Load_Char(face, unit, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT | FT_LOAD_RENDER);
        FT_Done_Face(face);
    }
    FT_Done_FreeType(library);
}
BENCHMARK(FreeTypeAlone)->Unit(benchmark::kMillisecond);

} // namespace

/// Stands before FreeType's own function and counts the engine's calls.
FT_Error FT_Render_Glyph(FT_GlyphSlot slot, FT_Render_Mode mode) {
    static const auto next = reinterpret_cast<decltype(&FT_Render_Glyph)>(dlsym(RTLD_NEXT, "FT_Render_Glyph"));
    ++renderedGlyphs;
    return next(slot, mode);
}
