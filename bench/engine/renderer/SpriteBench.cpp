#include "engine/renderer/Sprite.h"

#include "bench/support/DrawingYardstick.h"

using namespace engine;

namespace {

constexpr int SPRITES = 16384;
constexpr int SIDE = 4;

struct Placement {
    float x;
    float y;
    float degrees;
};

/// Every sprite moves and turns in every frame.
Placement placementOf(int sprite, int frame) {
    return {static_cast<float>((sprite * 7 + frame) % (yardstick::WIDTH - 8) + 4),
            static_cast<float>((sprite * 13 + frame) % (yardstick::HEIGHT - 8) + 4),
            static_cast<float>((sprite + frame) % 360)};
}

void movingSprites(benchmark::State& state) {
    static yardstick::SdlScreen sdl;
    static SDL_Texture* const sdlTexture = sdl.createWhiteTexture(SIDE);
    static yardstick::EngineScreen engine;
    engine.makeCurrent();
    const RefPtr<Texture2D> texture = engine.createWhiteTexture(SIDE);
    std::vector<Sprite*> sprites;
    for (int i = 0; i < SPRITES; ++i) {
        sprites.push_back(Sprite::createWithTexture(texture));
        engine.scene().addChild(sprites.back());
    }
    std::vector<std::vector<Placement>> placements(16); // made beforehand: the arithmetic is not what is measured
    for (int frame = 0; frame < static_cast<int>(placements.size()); ++frame)
        for (int i = 0; i < SPRITES; ++i)
            placements[frame].push_back(placementOf(i, frame));
    yardstick::compareFrames(
        state, engine,
        [&](int frame) {
            auto sprite = sprites.begin();
            for (const auto& [x, y, degrees] : placements[frame % placements.size()]) {
                (*sprite)->setPosition(x, y);
                (*sprite++)->setRotation(degrees);
            }
            engine.draw();
        },
        sdl,
        [&](int frame) {
            sdl.clear();
            for (const auto& [x, y, degrees] : placements[frame % placements.size()]) {
                const SDL_FRect place{x - SIDE / 2, yardstick::HEIGHT - y - SIDE / 2, SIDE, SIDE};
                SDL_RenderCopyExF(sdl.renderer(), sdlTexture, nullptr, &place, degrees, nullptr, SDL_FLIP_NONE);
            }
            sdl.draw();
        });
    engine.makeCurrent();
    engine.scene().removeAllChildren();
}
BENCHMARK(movingSprites)->UseManualTime()->Unit(benchmark::kMicrosecond);

} // namespace
