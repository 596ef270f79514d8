#pragma once

#include "engine/core/RefPtr.h"

#include <unordered_map>

namespace engine {

class GLProgram;
class GLProgramState;

/// One shared `GLProgramState` for each program. Main thread only.
class GLProgramStateCache {
public:
    static GLProgramStateCache* getInstance();
    static void destroyInstance();

    ~GLProgramStateCache();

    /// Made on first request; the cache keeps it.
    GLProgramState* getGLProgramState(GLProgram* program);

private:
    GLProgramStateCache();

    std::unordered_map<GLProgram*, RefPtr<GLProgramState>> m_states; // each state keeps its program
};

} // namespace engine
