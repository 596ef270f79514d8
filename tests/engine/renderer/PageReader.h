#pragma once

#include "engine/renderer/FontAtlas.h"
#include "engine/renderer/GLStateCache.h"
#include "engine/renderer/Texture2D.h"

#include <GLES2/gl2.h>

#include <vector>

/// Reads font pages back from the GL. Their formats can't be read directly, so a page is drawn first; the frame buffer
/// must have at least the page's size.
class PageReader {
public:
    struct Pixel {
        unsigned char outline; // first channel of pages with outlines
        unsigned char unused[2];
        unsigned char glyph;
    };

    PageReader() : m_program(glCreateProgram()) {
        compile(GL_VERTEX_SHADER, "attribute vec2 corner; varying vec2 place;"
                                  "void main() { place = corner * 0.5 + 0.5; gl_Position = vec4(corner, 0.0, 1.0); }");
        compile(GL_FRAGMENT_SHADER, "varying mediump vec2 place; uniform sampler2D page;"
                                    "void main() { gl_FragColor = texture2D(page, place); }");
        glBindAttribLocation(m_program, 0, "corner");
        glLinkProgram(m_program);
    }

    /// Rows from the page's top, as letters count them.
    std::vector<Pixel> read(const engine::Texture2D& page) const {
        constexpr int SIZE = engine::FontAtlas::PAGE_SIZE;
        static constexpr float CORNERS[] = {-1, -1, 1, -1, -1, 1, 1, 1};
        glViewport(0, 0, SIZE, SIZE);
        glDisable(GL_BLEND);
        engine::GLStateCache::useProgram(m_program);
        engine::GLStateCache::bindTexture2D(page.getName());
        glBindBuffer(GL_ARRAY_BUFFER, 0);
        engine::GLStateCache::enableVertexAttribs(1);
        glVertexAttribPointer(0, 2, GL_FLOAT, GL_FALSE, 0, CORNERS);
        glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
        std::vector<Pixel> pixels(std::size_t{SIZE} * SIZE);
        glReadPixels(0, 0, SIZE, SIZE, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
        return pixels;
    }

private:
    void compile(GLenum kind, const char* source) const {
        const GLuint shader = glCreateShader(kind);
        glShaderSource(shader, 1, &source, nullptr);
        glCompileShader(shader);
        glAttachShader(m_program, shader);
        glDeleteShader(shader);
    }

    GLuint m_program;
};
