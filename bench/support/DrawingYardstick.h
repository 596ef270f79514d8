#pragma once

#include "bench/support/Median.h"
#include "engine/core/Director.h"
#include "engine/core/Scene.h"
#include "engine/platform/GLView.h"
#include "engine/platform/SurfaceRenderer.h"
#include "engine/platform/headless/HeadlessContext.h"
#include "engine/renderer/Renderer.h"
#include "engine/renderer/Texture2D.h"

#include <GLES2/gl2.h>
#include <SDL2/SDL.h>
#include <benchmark/benchmark.h>
#include <malloc.h>
#include <sched.h>

#include <chrono>
#include <memory>
#include <vector>

/// The engine's frames beside those of SDL's own renderer. Run with GALLIUM_NOOP=1 in the environment to leave the
/// software rasteriser out.
namespace yardstick {

constexpr int WIDTH = 640;
constexpr int HEIGHT = 1138;

/// A running scene on a surface without a window.
class EngineScreen {
public:
    EngineScreen() {
        m_surface->resize(WIDTH, HEIGHT);
        m_surface->bind();
        const auto view = engine::makeRef<WindowlessView>();
        view->setDesignResolutionSize(WIDTH, HEIGHT, engine::ResolutionPolicy::EXACT_FIT);
        m_director->setOpenGLView(view);
        m_scene = engine::Scene::create();
        m_director->runWithScene(m_scene);
    }

    void makeCurrent() {
        m_context->makeCurrent();
        m_surface->bind();
    }
    void draw() {
        m_director->mainLoop();
        glFinish();
    }
    engine::Scene& scene() { return *m_scene; }
    static engine::RefPtr<engine::Texture2D> createWhiteTexture(int side) {
        const std::vector<std::uint32_t> white(static_cast<std::size_t>(side) * side, ~0U);
        auto texture = engine::makeRef<engine::Texture2D>();
        texture->initWithData(white.data(), std::ssize(white) * 4, engine::PixelFormat::RGBA8888, side, side, {});
        return texture;
    }
    std::int64_t getDrawCalls() const { return m_director->getRenderer()->getDrawnBatches(); }

private:
    class WindowlessView : public engine::GLView {
    public:
        WindowlessView() { setFrameSize(WIDTH, HEIGHT); }
        void end() override {}
        void swapBuffers() override {}
        void setKeyboardVisible(bool) override {}
        bool isShown() const override { return true; }
        float getContentScaleFactor() const override { return 1; }
        engine::SurfaceView* getNativeView() const override { return nullptr; }
    };

    std::unique_ptr<engine::HeadlessContext> m_context = engine::HeadlessContext::create();
    std::unique_ptr<engine::SurfaceRenderer> m_surface = engine::SurfaceRenderer::create();
    engine::Director* m_director = engine::Director::getInstance();
    engine::Scene* m_scene = nullptr; // the director's
};

class SdlScreen {
public:
    SdlScreen() {
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
        SDL_SetHint(SDL_HINT_RENDER_DRIVER, "opengles2");
        SDL_SetHint(SDL_HINT_RENDER_BATCHING, "1"); // naming a driver switches it off
        SDL_Init(SDL_INIT_VIDEO);
        m_window = SDL_CreateWindow("", 0, 0, WIDTH, HEIGHT, SDL_WINDOW_OPENGL);
        m_renderer = SDL_CreateRenderer(m_window, -1, 0);
        m_context = SDL_GL_GetCurrentContext();
    }

    /// Null when SDL can't draw here.
    SDL_Renderer* renderer() { return m_renderer; }
    /// Null as well then.
    SDL_Texture* createWhiteTexture(int side) {
        if (!m_renderer)
            return nullptr;
        const std::vector<std::uint32_t> white(static_cast<std::size_t>(side) * side, ~0U);
        SDL_Texture* texture =
            SDL_CreateTexture(m_renderer, SDL_PIXELFORMAT_ABGR8888, SDL_TEXTUREACCESS_STATIC, side, side);
        SDL_UpdateTexture(texture, nullptr, white.data(), side * 4);
        SDL_SetTextureBlendMode(texture, SDL_BLENDMODE_BLEND);
        SDL_SetTextureScaleMode(texture, SDL_ScaleModeLinear);
        return texture;
    }

    void makeCurrent() {
        SDL_GL_MakeCurrent(m_window, nullptr); // SDL doesn't know that another context took its place
        SDL_GL_MakeCurrent(m_window, m_context);
    }
    void clear() {
        SDL_SetRenderDrawColor(m_renderer, 0, 0, 0, 255);
        SDL_RenderClear(m_renderer);
    }
    void draw() {
        SDL_RenderFlush(m_renderer);
        glFinish();
    }

private:
    SDL_Window* m_window = nullptr;
    SDL_Renderer* m_renderer = nullptr;
    SDL_GLContext m_context = nullptr;
};

/// The system may move a thread each time it has waited for the driver, to a processor whose caches hold nothing of it.
/// That costs more than what is compared here. Threads that run already stay free.
inline void stayOnOneProcessor() {
    cpu_set_t processors;
    sched_getaffinity(0, sizeof processors, &processors);
    int last = CPU_SETSIZE - 1; // the first one serves the system's interrupts
    while (!CPU_ISSET(last, &processors))
        --last;
    CPU_ZERO(&processors);
    CPU_SET(last, &processors);
    sched_setaffinity(0, sizeof processors, &processors);
}

/// Frames of both take turns, so that whatever else the machine does troubles both alike. `ratio` is that of the median
/// times. Both functions get the frame's number and draw a whole frame.
template <typename DrawEngine, typename DrawSdl>
void compareFrames(benchmark::State& state, EngineScreen& engine, DrawEngine drawEngine, SdlScreen& sdl,
                   DrawSdl drawSdl) {
    if (!sdl.renderer()) {
        state.SkipWithError(SDL_GetError());
        return;
    }
    // Freed memory is kept, or it is chance which of the two pays for the driver's.
    mallopt(M_MMAP_THRESHOLD, 32 * 1024 * 1024);
    mallopt(M_TRIM_THRESHOLD, 64 * 1024 * 1024);
    stayOnOneProcessor();
    std::vector<double> engineTimes;
    std::vector<double> sdlTimes;
    const auto measure = [](auto& screen, auto& drawFrame, int frame, std::vector<double>& times) {
        screen.makeCurrent();
        const auto start = std::chrono::steady_clock::now();
        drawFrame(frame);
        times.push_back(std::chrono::duration<double, std::micro>(std::chrono::steady_clock::now() - start).count());
    };
    int frame = 0;
    for (auto _ : state) {
        measure(sdl, drawSdl, frame, sdlTimes);
        measure(engine, drawEngine, frame, engineTimes);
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

} // namespace yardstick
