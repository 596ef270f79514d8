#include "engine/core/Configuration.h"
#include "engine/core/Director.h"
#include "engine/platform/SurfaceRenderer.h"
#include "engine/platform/headless/HeadlessContext.h"
#include "engine/renderer/BuiltInPrograms.h"
#include "engine/renderer/GLProgramState.h"
#include "engine/renderer/Renderer.h"
#include "engine/renderer/TrianglesCommand.h"

#include "bench/support/CountAllocations.h"

#include <benchmark/benchmark.h>

#include <cstring>

// Run with GALLIUM_NOOP=1 in the environment to leave the software rasteriser out.

using namespace engine;

namespace {

constexpr Size SCREEN(640, 1138);

/// One for all cases: the engine keeps its programs.
void prepareGL() {
    static const auto context = HeadlessContext::create();
    static const auto surface = SurfaceRenderer::create();
    if (surface->getBackingWidth() == 0) {
        surface->resize(static_cast<int>(SCREEN.width), static_cast<int>(SCREEN.height));
        glViewport(0, 0, surface->getBackingWidth(), surface->getBackingHeight());
        Configuration::getInstance()->gatherGPUInfo();
        Director::getInstance()->setWinSize(SCREEN);
        Director::getInstance()->getRenderer()->initGLView();
    }
}

/// Sprites of 4 x 4 points.
class Frames {
public:
    Frames(int spriteCount, int textureCount) : m_commands(spriteCount) {
        m_textures.resize(textureCount);
        glGenTextures(textureCount, m_textures.data());
        for (GLuint texture : m_textures) {
            const std::uint32_t white = ~0U;
            glBindTexture(GL_TEXTURE_2D, texture);
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
            glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, &white);
        }
        m_programState = GLProgramState::getForProgramName(BuiltInProgram::POSITION_TEXTURE_COLOR_NO_MVP);
    }

    /// Queues every sprite at a new place, and draws them.
    void draw() {
        static constexpr std::uint16_t INDICES[] = {0, 1, 2, 3, 2, 1};
        const Color4B white(255, 255, 255, 255);
        static const V3F_C4B_T2F_Quad quad = {{{0, 4, 0}, white, {0, 1}},
                                              {{0, 0, 0}, white, {0, 0}},
                                              {{4, 4, 0}, white, {1, 1}},
                                              {{4, 0, 0}, white, {1, 0}}};
        m_renderer->clear();
        m_renderer->clearDrawStats();
        Mat4 transform;
        for (std::size_t i = 0; i < m_commands.size(); ++i) {
            transform.m[12] = static_cast<float>((i * 7 + m_frame) % 636);
            transform.m[13] = static_cast<float>(i * 13 % 1134);
            m_commands[i].init(0, m_textures[i % m_textures.size()], m_programState, BlendFunc::ALPHA_PREMULTIPLIED,
                               {&quad.tl, INDICES, 4, 6}, transform, 0);
            m_renderer->addCommand(&m_commands[i]);
        }
        m_renderer->render();
        glFlush();
        ++m_frame;
    }

    std::int64_t getDrawCalls() const { return m_renderer->getDrawnBatches(); }

private:
    Renderer* m_renderer = Director::getInstance()->getRenderer();
    GLProgramState* m_programState = nullptr;
    std::vector<GLuint> m_textures;
    std::vector<TrianglesCommand> m_commands;
    std::size_t m_frame = 0;
};

void drawSprites(benchmark::State& state) {
    prepareGL();
    Frames frames(static_cast<int>(state.range(0)), static_cast<int>(state.range(1)));
    frames.draw(); // the lists grow
    const std::size_t allocations = countAllocations();
    for (auto _ : state)
        frames.draw();
    state.counters["drawCalls"] = static_cast<double>(frames.getDrawCalls());
    state.counters["allocations"] = static_cast<double>(countAllocations() - allocations);
}

/// The yardstick: as many vertices copied once.
void copyVertices(benchmark::State& state) {
    std::vector<V3F_C4B_T2F_Quad> from(16384);
    std::vector<V3F_C4B_T2F_Quad> to(from.size());
    for (auto _ : state) {
        std::memcpy(to.data(), from.data(), from.size() * sizeof from[0]);
        benchmark::ClobberMemory();
    }
}

BENCHMARK(copyVertices)->Unit(benchmark::kMicrosecond);
BENCHMARK(drawSprites)
    ->ArgNames({"sprites", "textures"})
    ->Args({16384, 1})
    ->Args({16385, 1})
    ->Args({1000, 2})
    ->Unit(benchmark::kMicrosecond);

} // namespace
