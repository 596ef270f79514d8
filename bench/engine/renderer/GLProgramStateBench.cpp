#include "engine/core/Configuration.h"
#include "engine/core/Director.h"
#include "engine/core/Mat4.h"
#include "engine/platform/headless/HeadlessContext.h"
#include "engine/renderer/BuiltInPrograms.h"
#include "engine/renderer/GLProgramCache.h"
#include "engine/renderer/GLProgramState.h"
#include "engine/renderer/GLStateCache.h"
#include "tests/support/GLCallCounter.h"

#include <benchmark/benchmark.h>

using namespace engine;

namespace {

bool hasContext() {
    static const auto context = HeadlessContext::create();
    if (context)
        Configuration::getInstance()->gatherGPUInfo();
    return context != nullptr;
}

/// What a draw call pays for its program: nothing changed since the last one (0), or the node moved (1).
void applyProgramState(benchmark::State& state) {
    if (!hasContext()) {
        state.SkipWithError("no GL context");
        return;
    }
    GLProgramState* programState = GLProgramState::getForProgramName(BuiltInProgram::LABEL_NORMAL);
    Mat4 modelView;
    float step = static_cast<float>(state.range(0));
    const auto draw = [&] {
        modelView.translate(step, 0, 0);
        step = -step;
        GLStateCache::blendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
        GLStateCache::enableVertexAttribs(GLProgram::POSITION_COLOR_TEX_COORD_FLAGS);
        programState->apply(modelView);
    };
    draw();
    for (auto _ : state)
        draw();
    GLCallCounter calls;
    draw();
    state.counters["glCalls"] = calls.total();
}
BENCHMARK(applyProgramState)->Arg(0)->Arg(1);

void linkBuiltInPrograms(benchmark::State& state) {
    if (!hasContext()) {
        state.SkipWithError("no GL context");
        return;
    }
    for (auto _ : state) {
        GLProgramCache::destroyInstance();
        for (const BuiltInProgram& program : BuiltInProgram::all())
            GLProgramCache::getInstance()->getGLProgram(program.key);
    }
}
BENCHMARK(linkBuiltInPrograms)->Unit(benchmark::kMillisecond);

} // namespace
