#pragma once

#include "engine/core/Scene.h"
#include "tests/support/EngineTest.h"

/// A test with a finger on a screen of 640 x 1138 points, on which a scene's point is a point of the surface.
class FingerTest : public EngineTest {
protected:
    FingerTest() : EngineTest({640, HEIGHT}, 1) {
        engine::Director::getInstance()->runWithScene(scene);
        host().refresh();
    }

    /// Points are the scene's, from the lower left. Each step happens one frame after the one before.
    void press(const engine::Vec2& point) {
        host().refresh();
        surface().touchBegan(1, flip(point));
        m_finger = point;
    }
    void dragBy(const engine::Vec2& way, int steps = 1) {
        for (int i = 0; i < steps; ++i) {
            host().refresh();
            m_finger += way;
            surface().touchMoved(1, flip(m_finger));
        }
    }
    void lift() { surface().touchEnded(1, flip(m_finger)); }
    void tap(const engine::Vec2& point) {
        press(point);
        lift();
    }

    const engine::RefPtr<engine::Scene> scene = engine::Scene::create();

private:
    static constexpr float HEIGHT = 1138;
    static engine::Vec2 flip(const engine::Vec2& point) { return {point.x, HEIGHT - point.y}; }

    engine::Vec2 m_finger;
};
