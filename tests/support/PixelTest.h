#pragma once

#include "engine/core/Color.h"
#include "engine/core/Scene.h"
#include "tests/support/EngineTest.h"

#include <ostream>
#include <vector>

namespace engine {

inline void PrintTo(const Color4B& color, std::ostream* out) {
    *out << '(' << +color.r << ", " << +color.g << ", " << +color.b << ", " << +color.a << ')';
}

} // namespace engine

/// A test that looks at single pixels of a small screen, 64 x 64, on which a point is a pixel. The perspective
/// magnifies the picture a little about its centre, but by far less than half a pixel here: edges on whole points are
/// exact.
class PixelTest : public EngineTest {
protected:
    static constexpr int SIZE = 64;

    PixelTest() : EngineTest({SIZE, SIZE}, 1) {
        view().setDesignResolutionSize(SIZE, SIZE, engine::ResolutionPolicy::EXACT_FIT);
        engine::Director::getInstance()->runWithScene(scene);
    }

    /// Makes a frame for `pixel` to look at.
    void drawFrame() {
        host().refresh();
        m_picture = surface().readPicture();
    }
    /// (0, 0) is the lower left corner.
    engine::Color4B pixel(int x, int y) const { return m_picture.at((SIZE - 1 - y) * SIZE + x); }

    engine::RefPtr<engine::Scene> scene = engine::Scene::create();

private:
    std::vector<engine::Color4B> m_picture;
};
