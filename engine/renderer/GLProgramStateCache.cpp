#include "engine/renderer/GLProgramStateCache.h"

#include "engine/renderer/GLProgram.h"
#include "engine/renderer/GLProgramState.h"

namespace engine {

namespace {
GLProgramStateCache* s_sharedCache = nullptr;
}

GLProgramStateCache* GLProgramStateCache::getInstance() {
    if (!s_sharedCache)
        s_sharedCache = new GLProgramStateCache;
    return s_sharedCache;
}

void GLProgramStateCache::destroyInstance() {
    delete s_sharedCache;
    s_sharedCache = nullptr;
}

GLProgramStateCache::GLProgramStateCache() = default;
GLProgramStateCache::~GLProgramStateCache() = default;

GLProgramState* GLProgramStateCache::getGLProgramState(GLProgram* program) {
    RefPtr<GLProgramState>& state = m_states[program];
    if (!state)
        state = makeRef<GLProgramState>(program);
    return state;
}

} // namespace engine
