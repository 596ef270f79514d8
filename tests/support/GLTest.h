#pragma once

#include "engine/core/Color.h"
#include "engine/core/Configuration.h"
#include "engine/platform/SurfaceRenderer.h"
#include "engine/platform/headless/HeadlessContext.h"

#include <GLES2/gl2.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <memory>
#include <vector>

/// A test with a GL context and a frame buffer in the engine's own form, but no window:
///
///     class SmallSpriteTest : public GLTest { protected: SmallSpriteTest() : GLTest(64, 32) {} };
class GLTest : public testing::Test {
protected:
    explicit GLTest(int width = 750, int height = 1334) : m_context(createContext()) {
        if (!m_context)
            return;
        m_surface = engine::SurfaceRenderer::create();
        if (m_surface && m_surface->resize(width, height)) {
            glViewport(0, 0, width, height);
            engine::Configuration::getInstance()->gatherGPUInfo();
        }
    }

    void SetUp() override { ASSERT_TRUE(m_surface && m_surface->getBackingWidth()) << "no GL context"; }

    void TearDown() override { EXPECT_EQ(glGetError(), GLenum{GL_NO_ERROR}) << "left by the test"; }

    /// The colours of a rectangle of the frame buffer, row after row from its lowest one.
    static std::vector<engine::Color4B> readPixels(int x, int y, int width, int height) {
        static_assert(sizeof(engine::Color4B) == 4);
        std::vector<engine::Color4B> pixels(static_cast<std::size_t>(width) * height);
        glReadPixels(x, y, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
        return pixels;
    }
    /// (0, 0) is the lower left corner.
    static engine::Color4B readPixel(int x, int y) { return readPixels(x, y, 1, 1).front(); }

    engine::SurfaceRenderer& surface() { return *m_surface; }

private:
    static std::unique_ptr<engine::HeadlessContext> createContext() {
        // The thread sanitizer takes the work of the rasteriser's own threads for races.
        ::setenv("LP_NUM_THREADS", "0", 0);
        return engine::HeadlessContext::create();
    }

    std::unique_ptr<engine::HeadlessContext> m_context;
    std::unique_ptr<engine::SurfaceRenderer> m_surface;
};
