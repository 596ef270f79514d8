#pragma once

#include "engine/core/Node.h"
#include "engine/core/Scene.h"
#include "engine/renderer/CustomCommand.h"
#include "engine/renderer/Renderer.h"

#include <GLES2/gl2.h>

/// Four coloured corners, one of them half transparent, around a square; fills a surface of any size.
class TestPicture : public engine::Node {
public:
    static engine::Scene* createScene(const engine::Size& pixels) {
        auto* scene = engine::Scene::create();
        const auto picture = engine::makeRef<TestPicture>(pixels);
        scene->addChild(picture);
        return scene;
    }

    explicit TestPicture(const engine::Size& pixels) : m_pixels(pixels) {
        m_command.func = [this] { paint(); };
    }

    using Node::draw;
    void draw(engine::Renderer* renderer, const engine::Mat4&, std::uint32_t) override {
        m_command.init(0);
        renderer->addCommand(&m_command);
    }

private:
    void paint() const {
        const int width = static_cast<int>(m_pixels.width);
        const int height = static_cast<int>(m_pixels.height);
        glEnable(GL_SCISSOR_TEST);
        fill(0, 0, width / 2, height / 2, 1, 0, 0, 1);
        fill(width / 2, 0, width, height / 2, 0, 1, 0, 1);
        fill(0, height / 2, width / 2, height, 0, 0, 1, 1);
        fill(width / 2, height / 2, width, height, 0.5f, 0.25f, 0, 0.5f);
        fill(width / 2 - 20, height / 2 - 20, width / 2 + 20, height / 2 + 20, 1, 1, 1, 0);
        glDisable(GL_SCISSOR_TEST);
    }

    static void fill(int left, int bottom, int right, int top, float red, float green, float blue, float alpha) {
        glScissor(left, bottom, right - left, top - bottom);
        glClearColor(red, green, blue, alpha);
        glClear(GL_COLOR_BUFFER_BIT);
    }

    const engine::Size m_pixels;
    engine::CustomCommand m_command;
};
