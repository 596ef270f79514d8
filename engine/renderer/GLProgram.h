#pragma once

#include "engine/core/Ref.h"

#include <GLES2/gl2.h>

#include <array>
#include <cstddef>
#include <string>
#include <unordered_map>
#include <vector>

namespace engine {

struct Mat4;

/// A linked shader program, with the values of its uniforms.
///
/// Make one with `initWithByteArrays`, `link` and `updateUniforms`, in this order. Main thread only.
class GLProgram : public Ref {
public:
    /// The attributes whose places are the same in every program.
    enum AttributeIndex : GLuint {
        ATTRIBUTE_POSITION,   // a_position
        ATTRIBUTE_COLOR,      // a_color
        ATTRIBUTE_TEX_COORD,  // a_texCoord
        ATTRIBUTE_TEX_COORD1, // a_texCoord1
        ATTRIBUTE_TEX_COORD2, // a_texCoord2
        ATTRIBUTE_TEX_COORD3, // a_texCoord3
        ATTRIBUTE_NORMAL,     // a_normal
    };
    /// Flags of the first three, for `GLStateCache::enableVertexAttribs`.
    static constexpr std::uint32_t POSITION_COLOR_TEX_COORD_FLAGS =
        1 << ATTRIBUTE_POSITION | 1 << ATTRIBUTE_COLOR | 1 << ATTRIBUTE_TEX_COORD;

    /// Uniforms that every shader may use without declaring them.
    enum UniformIndex {
        UNIFORM_AMBIENT_COLOR, // the exception: declared by the shader and set by its user
        UNIFORM_P_MATRIX,
        UNIFORM_MV_MATRIX,
        UNIFORM_MVP_MATRIX,
        UNIFORM_NORMAL_MATRIX,
        UNIFORM_TIME,
        UNIFORM_SIN_TIME,
        UNIFORM_COS_TIME,
        UNIFORM_RANDOM01,
        UNIFORM_TEXTURE0,
        UNIFORM_TEXTURE1,
        UNIFORM_TEXTURE2,
        UNIFORM_TEXTURE3,
        UNIFORM_COUNT
    };

    struct Uniform {
        GLint location = -1;
        GLint size = 0; // array length
        GLenum type = 0;
        std::string name; // without "[0]"
    };
    struct VertexAttrib {
        GLuint index = 0;
        GLint size = 0;
        GLenum type = 0;
        std::string name;
    };

    GLProgram() = default;
    ~GLProgram() override;

    /// Compiles both shaders. `defines` are macros for both, as in "A 1;B". False, with a log line, when one fails.
    bool initWithByteArrays(const GLchar* vertexSource, const GLchar* fragmentSource, const std::string& defines = {});
    /// Gives an attribute a place other than the GL's choice; takes effect at the next link.
    void bindAttribLocation(const std::string& name, GLuint index) const;
    /// False, with a log line, when the shaders do not fit together.
    bool link();
    /// Finds the built-in uniforms, and makes the program current to set its samplers.
    void updateUniforms();
    /// Deletes the GL's program, so that this one can be initialised anew.
    void reset();

    void use() const;
    GLuint getProgram() const { return m_program; }

    GLint getUniformLocation(const std::string& name) const;
    /// Active uniforms other than the built-in ones, by name.
    const std::unordered_map<std::string, Uniform>& getUserUniforms() const { return m_userUniforms; }
    /// Null when the program has no such uniform.
    const Uniform* getUniform(const std::string& name) const;
    /// Null when the program has no such attribute.
    const VertexAttrib* getVertexAttrib(const std::string& name) const;

    // Setters. The program must be current. A value that the uniform has already makes no GL call.

    void setUniform1i(GLint location, GLint value);
    void setUniform1f(GLint location, GLfloat value);
    void setUniform2f(GLint location, GLfloat x, GLfloat y);
    void setUniform3f(GLint location, GLfloat x, GLfloat y, GLfloat z);
    void setUniform4f(GLint location, GLfloat x, GLfloat y, GLfloat z, GLfloat w);
    void setUniform1fv(GLint location, const GLfloat* values, unsigned count);
    void setUniform2fv(GLint location, const GLfloat* values, unsigned count);
    void setUniform3fv(GLint location, const GLfloat* values, unsigned count);
    void setUniform4fv(GLint location, const GLfloat* values, unsigned count);
    void setUniformMatrix3fv(GLint location, const GLfloat* values, unsigned count);
    void setUniformMatrix4fv(GLint location, const GLfloat* values, unsigned count);

    /// Sets the built-in matrices, times and random numbers that the program uses, with the director's
    /// projection and its top model-view matrix or the given one.
    void setUniformsForBuiltins();
    void setUniformsForBuiltins(const Mat4& modelView);

    /// Notes the program with the values that its user uniforms have now, see `FrameDigest`.
    void describe() const;
    /// The same for those who set all user uniforms themselves.
    void describeBuiltIns() const;

    virtual std::string getDescription() const;

private:
    /// Remembers a value; true when the GL has to be told.
    bool updateUniformLocation(GLint location, const void* value, std::size_t bytes);
    bool usesUniform(UniformIndex index) const { return m_builtInUniforms[index] >= 0; }
    void setTimeUniforms();
    void findVertexAttribs();
    void findUserUniforms();
    void deleteShaders();

    GLuint m_program = 0;
    // Only between compiling and linking.
    GLuint m_vertexShader = 0;
    GLuint m_fragmentShader = 0;

    std::array<GLint, UNIFORM_COUNT> m_builtInUniforms{}; // locations, -1 where the program has no use for one
    std::unordered_map<std::string, Uniform> m_userUniforms;
    std::unordered_map<std::string, VertexAttrib> m_vertexAttribs;
    std::unordered_map<GLint, std::vector<std::byte>> m_sentValues; // by location
};

} // namespace engine
