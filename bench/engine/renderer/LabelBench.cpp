#include "engine/renderer/Label.h"

#include "bench/support/DrawingYardstick.h"

#include <string>

using namespace engine;

namespace {

constexpr int LABELS = 200;
constexpr int FONT_SIZE = 20;

std::string textOf(int label, int frame) {
    return "Front door " + std::to_string(10000 + (label * 37 + frame) % 90000);
}

Vec2 placeOf(int label) {
    return {static_cast<float>(label % 4 * 160), static_cast<float>(label / 4 * 22)};
}

enum class Font { TRUE_TYPE, CHARACTER_MAP };

class EngineTexts {
public:
    explicit EngineTexts(Font font) : m_texture(yardstick::EngineScreen::createWhiteTexture(256)) {
        for (int i = 0; i < LABELS; ++i) {
            Label* label = Label::create();
            if (font == Font::TRUE_TYPE)
                label->setTTFConfig({"fonts/arial.ttf", FONT_SIZE});
            else
                label->setCharMap(m_texture, 10, FONT_SIZE, ' ');
            label->setString(textOf(i, 0));
            label->setAnchorPoint(Vec2());
            label->setPosition(placeOf(i));
            m_labels.push_back(label);
        }
    }

    void show(yardstick::EngineScreen& screen) {
        screen.scene().removeAllChildren();
        for (const RefPtr<Label>& label : m_labels)
            screen.scene().addChild(label);
    }
    void change(int frame) {
        for (int i = 0; i < LABELS; ++i)
            m_labels[i]->setString(textOf(i, frame));
    }

private:
    RefPtr<Texture2D> m_texture;
    std::vector<RefPtr<Label>> m_labels;
};

/// SDL has no texts: each letter is a part of a texture, as in the engine, with an advance that is known already.
void drawWithSdl(yardstick::SdlScreen& screen, SDL_Texture* texture, int frame) {
    screen.clear();
    for (int i = 0; i < LABELS; ++i) {
        auto [x, y] = placeOf(i);
        for (const char letter : textOf(i, frame)) {
            const SDL_Rect picture{(letter - ' ') % 24 * 10, (letter - ' ') / 24 * FONT_SIZE, 10, FONT_SIZE};
            const SDL_FRect place{x, y, 10, FONT_SIZE};
            SDL_RenderCopyF(screen.renderer(), texture, &picture, &place);
            x += 10;
        }
    }
    screen.draw();
}

void texts(benchmark::State& state, Font font, bool changing) {
    static yardstick::SdlScreen sdl;
    static SDL_Texture* const texture = sdl.createWhiteTexture(256);
    static yardstick::EngineScreen engine;
    engine.makeCurrent();
    EngineTexts engineTexts(font);
    engineTexts.show(engine);
    yardstick::compareFrames(
        state, engine,
        [&](int frame) {
            if (changing)
                engineTexts.change(frame);
            engine.draw();
        },
        sdl, [&](int frame) { drawWithSdl(sdl, texture, changing ? frame : 0); });
    engine.makeCurrent();
    engine.scene().removeAllChildren();
}
BENCHMARK_CAPTURE(texts, trueTypeAtRest, Font::TRUE_TYPE, false)->UseManualTime()->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(texts, trueTypeChanging, Font::TRUE_TYPE, true)->UseManualTime()->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(texts, characterMapAtRest, Font::CHARACTER_MAP, false)
    ->UseManualTime()
    ->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(texts, characterMapChanging, Font::CHARACTER_MAP, true)
    ->UseManualTime()
    ->Unit(benchmark::kMicrosecond);

} // namespace
