#include "engine/core/Director.h"
#include "engine/core/Scene.h"
#include "engine/platform/GLView.h"
#include "engine/platform/Image.h"
#include "engine/platform/SurfaceRenderer.h"
#include "engine/platform/headless/HeadlessContext.h"
#include "engine/renderer/Renderer.h"
#include "engine/renderer/Sprite.h"
#include "engine/renderer/Texture2D.h"

#include <SDL2/SDL.h>
#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <vector>

// Run with GALLIUM_NOOP=1 in the environment to leave the software rasteriser out.

using namespace engine;

namespace {

constexpr int WIDTH = 640;
constexpr int HEIGHT = 1138;
constexpr int SPRITE_SIDE = 4;

struct Placement {
    float x;
    float y;
    float degrees;
};

/// Every sprite moves and turns in every frame.
Placement placementOf(int sprite, int frame) {
    return {static_cast<float>((sprite * 7 + frame) % (WIDTH - 8) + 4),
            static_cast<float>((sprite * 13 + frame) % (HEIGHT - 8) + 4), static_cast<float>((sprite + frame) % 360)};
}

class WindowlessView : public GLView {
public:
    WindowlessView() { setFrameSize(WIDTH, HEIGHT); }
    void end() override {}
    void swapBuffers() override {}
    void setKeyboardVisible(bool) override {}
    bool isShown() const override { return true; }
    float getContentScaleFactor() const override { return 1; }
    SurfaceView* getNativeView() const override { return nullptr; }
};

class EngineSprites {
public:
    explicit EngineSprites(int count) {
        m_surface->resize(WIDTH, HEIGHT);
        m_surface->bind();
        const auto view = makeRef<WindowlessView>();
        view->setDesignResolutionSize(WIDTH, HEIGHT, ResolutionPolicy::EXACT_FIT);
        m_director->setOpenGLView(view);

        const std::vector<std::uint32_t> white(SPRITE_SIDE * SPRITE_SIDE, ~0U);
        const auto texture = makeRef<Texture2D>();
        texture->initWithData(white.data(), std::ssize(white) * 4, PixelFormat::RGBA8888, SPRITE_SIDE, SPRITE_SIDE,
                              Size(SPRITE_SIDE, SPRITE_SIDE));
        Scene* scene = Scene::create();
        for (int i = 0; i < count; ++i) {
            m_sprites.push_back(Sprite::createWithTexture(texture));
            scene->addChild(m_sprites.back());
        }
        m_director->runWithScene(scene);
    }

    void makeCurrent() {
        m_context->makeCurrent();
        m_surface->bind();
    }

    void draw(int frame) {
        for (int i = 0; i < static_cast<int>(m_sprites.size()); ++i) {
            const auto [x, y, degrees] = placementOf(i, frame);
            m_sprites[i]->setPosition(x, y);
            m_sprites[i]->setRotation(degrees);
        }
        m_director->mainLoop();
        glFinish();
    }

    std::int64_t getDrawCalls() const { return m_director->getRenderer()->getDrawnBatches(); }

private:
    std::unique_ptr<HeadlessContext> m_context = HeadlessContext::create();
    std::unique_ptr<SurfaceRenderer> m_surface = SurfaceRenderer::create();
    Director* m_director = Director::getInstance();
    std::vector<Sprite*> m_sprites;
};

/// The same picture by SDL's own renderer.
class SdlSprites {
public:
    explicit SdlSprites(int count) : m_count(count) {
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
        SDL_SetHint(SDL_HINT_RENDER_DRIVER, "opengles2");
        SDL_SetHint(SDL_HINT_RENDER_BATCHING, "1"); // naming a driver switches it off
        SDL_Init(SDL_INIT_VIDEO);
        m_window = SDL_CreateWindow("", 0, 0, WIDTH, HEIGHT, SDL_WINDOW_OPENGL);
        m_renderer = SDL_CreateRenderer(m_window, -1, 0);
        m_context = SDL_GL_GetCurrentContext();

        const std::vector<std::uint32_t> white(SPRITE_SIDE * SPRITE_SIDE, ~0U);
        m_texture =
            SDL_CreateTexture(m_renderer, SDL_PIXELFORMAT_ABGR8888, SDL_TEXTUREACCESS_STATIC, SPRITE_SIDE, SPRITE_SIDE);
        SDL_UpdateTexture(m_texture, nullptr, white.data(), SPRITE_SIDE * 4);
        SDL_SetTextureBlendMode(m_texture, SDL_BLENDMODE_BLEND);
        SDL_SetTextureScaleMode(m_texture, SDL_ScaleModeLinear);
    }

    bool isReady() const { return m_texture != nullptr; }
    void makeCurrent() {
        SDL_GL_MakeCurrent(m_window, nullptr); // SDL doesn't know that another context took its place
        SDL_GL_MakeCurrent(m_window, m_context);
    }

    void draw(int frame) {
        SDL_SetRenderDrawColor(m_renderer, 0, 0, 0, 255);
        SDL_RenderClear(m_renderer);
        for (int i = 0; i < m_count; ++i) {
            const auto [x, y, degrees] = placementOf(i, frame);
            const SDL_FRect place{x - SPRITE_SIDE / 2, HEIGHT - y - SPRITE_SIDE / 2, SPRITE_SIDE, SPRITE_SIDE};
            SDL_RenderCopyExF(m_renderer, m_texture, nullptr, &place, degrees, nullptr, SDL_FLIP_NONE);
        }
        SDL_RenderFlush(m_renderer);
        glFinish();
    }

private:
    int m_count;
    SDL_Window* m_window = nullptr;
    SDL_Renderer* m_renderer = nullptr;
    SDL_GLContext m_context = nullptr;
    SDL_Texture* m_texture = nullptr;
};

double median(std::vector<double>& values) {
    const auto middle = values.begin() + std::ssize(values) / 2;
    std::nth_element(values.begin(), middle, values.end());
    return *middle;
}

/// Frames of both take turns, so that whatever else the machine does troubles both alike. `ratio` is that of the median
/// times.
void movingSprites(benchmark::State& state) {
    static SdlSprites sdl(16384);
    static EngineSprites engine(16384);
    if (!sdl.isReady()) {
        state.SkipWithError(SDL_GetError());
        return;
    }
    std::vector<double> engineTimes;
    std::vector<double> sdlTimes;
    const auto measure = [](auto& sprites, int frame, std::vector<double>& times) {
        sprites.makeCurrent();
        const auto start = std::chrono::steady_clock::now();
        sprites.draw(frame);
        times.push_back(std::chrono::duration<double, std::micro>(std::chrono::steady_clock::now() - start).count());
    };
    int frame = 0;
    for (auto _ : state) {
        measure(sdl, frame, sdlTimes);
        measure(engine, frame, engineTimes);
        state.SetIterationTime(engineTimes.back() * 1e-6);
        ++frame;
    }
    const double engineMedian = median(engineTimes);
    const double sdlMedian = median(sdlTimes);
    state.counters["drawCalls"] = static_cast<double>(engine.getDrawCalls());
    state.counters["engine_us"] = engineMedian;
    state.counters["sdl_us"] = sdlMedian;
    state.counters["ratio"] = engineMedian / sdlMedian;
}
BENCHMARK(movingSprites)->UseManualTime()->Unit(benchmark::kMicrosecond);

} // namespace
