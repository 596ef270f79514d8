#pragma once

#include "engine/core/Ref.h"
#include "engine/core/RefPtr.h"

#include <string>
#include <unordered_map>

namespace engine {

class EventListenerCustom;
class GLProgram;
struct BuiltInProgram;

/// The engine's own programs (see `BuiltInProgram`), each compiled when it is first asked for.
///
/// Needs a current GL context; main thread only.
class GLProgramCache : public Ref {
public:
    static GLProgramCache* getInstance();
    static void destroyInstance();

    ~GLProgramCache() override;

    /// Null when there is no program with that key. The cache keeps the program.
    GLProgram* getGLProgram(const std::string& key);

private:
    GLProgramCache();

    /// False, with a log line, when the GL refuses the program: it then draws nothing.
    static bool loadDefaultGLProgram(GLProgram* program, const BuiltInProgram& source);
    /// Compiles the lit programs again, in place, for changed numbers of lights.
    void reloadDefaultGLProgramsRelativeToLights();

    std::unordered_map<std::string, RefPtr<GLProgram>> m_programs;
    RefPtr<EventListenerCustom> m_configurationListener;
};

} // namespace engine
