#pragma once

#include "engine/core/Ref.h"
#include "engine/core/RefPtr.h"
#include "engine/renderer/GLProgram.h"

#include <array>
#include <string>
#include <vector>

namespace engine {

struct Mat4;

/// A program with the values that its user uniforms get each time it is applied. Main thread only.
///
/// Values set on the program itself last only until `applyUniforms`, which sends all of them: those that were
/// never set here are 0.
class GLProgramState : public Ref {
public:
    /// The state that everyone who draws with this program shares.
    static GLProgramState* getForProgram(GLProgram* program);
    /// The shared state of a built-in program; null when there is none with that key.
    static GLProgramState* getForProgramName(const std::string& key);

    explicit GLProgramState(GLProgram* program);
    ~GLProgramState() override;

    GLProgram* getGLProgram() const { return m_program.get(); }
    /// States with uniforms of their own can't be batched with others.
    bool hasUniforms() const { return !m_uniforms.empty(); }
    /// Does nothing when the program has no such uniform.
    void setUniformFloat(const std::string& name, float value);

    /// Notes the program with these values, see `FrameDigest`.
    void describe() const;
    /// Makes the program current and sets the built-in uniforms, then the user's.
    void apply(const Mat4& modelView);
    /// The first half of `apply`.
    void applyGLProgram(const Mat4& modelView);
    /// The second half of `apply`.
    void applyUniforms();

private:
    struct UniformValue {
        const GLProgram::Uniform* uniform; // the program's own record
        std::array<GLfloat, 16> floats{};  // as many as the uniform's type has
    };

    RefPtr<GLProgram> m_program;
    std::vector<UniformValue> m_uniforms;
};

} // namespace engine
