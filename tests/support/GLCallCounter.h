#pragma once

#include <GLES3/gl3.h>

#include <dlfcn.h>

#include <map>
#include <string>

/// Counts the GL calls that the engine makes while a counter lives:
///
///     GLCallCounter calls;
///     renderer->render();
///     EXPECT_EQ(calls.count("glDrawElements"), 1);
///
/// The functions below stand before the GL library's own in the test program, and pass each call on.
class GLCallCounter {
public:
    GLCallCounter() : m_previous(s_current) { s_current = this; }
    ~GLCallCounter() { s_current = m_previous; }
    GLCallCounter(const GLCallCounter&) = delete;
    GLCallCounter& operator=(const GLCallCounter&) = delete;

    int count(const std::string& function) const {
        const auto found = m_counts.find(function);
        return found == m_counts.end() ? 0 : found->second;
    }
    /// All counted calls together.
    int total() const {
        int sum = 0;
        for (const auto& [function, calls] : m_counts)
            sum += calls;
        return sum;
    }
    void reset() { m_counts.clear(); }

    static void note(const char* function) {
        if (s_current)
            ++s_current->m_counts[function];
    }

private:
    inline static GLCallCounter* s_current = nullptr;

    GLCallCounter* m_previous;
    std::map<std::string, int> m_counts;
};

#define COUNTED_GL_CALL(name, parameters, arguments)                                                                   \
    extern "C" __attribute__((weak)) void name parameters {                                                            \
        static const auto next = reinterpret_cast<void(*) parameters>(dlsym(RTLD_NEXT, #name));                        \
        GLCallCounter::note(#name);                                                                                    \
        next arguments;                                                                                                \
    }

COUNTED_GL_CALL(glUseProgram, (GLuint program), (program))
COUNTED_GL_CALL(glActiveTexture, (GLenum unit), (unit))
COUNTED_GL_CALL(glBindTexture, (GLenum target, GLuint texture), (target, texture))
COUNTED_GL_CALL(glBindBuffer, (GLenum target, GLuint buffer), (target, buffer))
COUNTED_GL_CALL(glBindVertexArray, (GLuint array), (array))
COUNTED_GL_CALL(glEnable, (GLenum capability), (capability))
COUNTED_GL_CALL(glDisable, (GLenum capability), (capability))
COUNTED_GL_CALL(glBlendFunc, (GLenum source, GLenum destination), (source, destination))
COUNTED_GL_CALL(glEnableVertexAttribArray, (GLuint index), (index))
COUNTED_GL_CALL(glDisableVertexAttribArray, (GLuint index), (index))
COUNTED_GL_CALL(glUniform1i, (GLint location, GLint value), (location, value))
COUNTED_GL_CALL(glUniform1f, (GLint location, GLfloat value), (location, value))
COUNTED_GL_CALL(glUniform1fv, (GLint location, GLsizei count, const GLfloat* values), (location, count, values))
COUNTED_GL_CALL(glUniform2fv, (GLint location, GLsizei count, const GLfloat* values), (location, count, values))
COUNTED_GL_CALL(glUniform3fv, (GLint location, GLsizei count, const GLfloat* values), (location, count, values))
COUNTED_GL_CALL(glUniform4fv, (GLint location, GLsizei count, const GLfloat* values), (location, count, values))
COUNTED_GL_CALL(glUniformMatrix4fv, (GLint location, GLsizei count, GLboolean transpose, const GLfloat* values),
                (location, count, transpose, values))
COUNTED_GL_CALL(glTexImage2D,
                (GLenum target, GLint level, GLint format, GLsizei width, GLsizei height, GLint border, GLenum layout,
                 GLenum type, const void* pixels),
                (target, level, format, width, height, border, layout, type, pixels))
COUNTED_GL_CALL(glTexSubImage2D,
                (GLenum target, GLint level, GLint x, GLint y, GLsizei width, GLsizei height, GLenum layout,
                 GLenum type, const void* pixels),
                (target, level, x, y, width, height, layout, type, pixels))
COUNTED_GL_CALL(glBufferData, (GLenum target, GLsizeiptr size, const void* data, GLenum usage),
                (target, size, data, usage))
COUNTED_GL_CALL(glClear, (GLbitfield buffers), (buffers))
COUNTED_GL_CALL(glDrawArrays, (GLenum mode, GLint first, GLsizei count), (mode, first, count))
COUNTED_GL_CALL(glDrawElements, (GLenum mode, GLsizei count, GLenum type, const void* indices),
                (mode, count, type, indices))

#undef COUNTED_GL_CALL
