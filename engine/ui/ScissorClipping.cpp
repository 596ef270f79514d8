#include "engine/ui/ScissorClipping.h"

#include "engine/core/Director.h"
#include "engine/platform/GLView.h"
#include "engine/renderer/FrameDigest.h"
#include "engine/renderer/Renderer.h"

#include <GLES2/gl2.h>

#include <algorithm>

namespace engine::ui {

namespace {

/// The caller's rectangle knows of the clippings around it, but not which part of the picture is being drawn.
void limitScissor(const std::array<GLint, 4>& outer) {
    std::array<GLint, 4> box{};
    glGetIntegerv(GL_SCISSOR_BOX, box.data());
    for (int side = 0; side < 2; ++side) {
        const GLint end = std::min(box[side] + box[side + 2], outer[side] + outer[side + 2]);
        box[side] = std::max(box[side], outer[side]);
        box[side + 2] = std::max(end - box[side], 0);
    }
    glScissor(box[0], box[1], box[2], box[3]);
}

} // namespace

ScissorClipping::ScissorClipping() {
    m_before.func = [this] {
        GLView* view = Director::getInstance()->getOpenGLView();
        m_outerEnabled = view->isScissorEnabled();
        glGetIntegerv(GL_SCISSOR_BOX, m_outerBox.data());
        glEnable(GL_SCISSOR_TEST);
        view->setScissorInPoints(m_clipRect.origin.x, m_clipRect.origin.y, m_clipRect.size.width,
                                 m_clipRect.size.height);
        if (m_outerEnabled)
            limitScissor(m_outerBox);
    };
    m_after.func = [this] {
        if (m_outerEnabled) {
            glScissor(m_outerBox[0], m_outerBox[1], m_outerBox[2], m_outerBox[3]);
        } else {
            glDisable(GL_SCISSOR_TEST);
        }
    };

    m_before.description = [this] {
        FrameDigest::note(&m_clipRect, sizeof m_clipRect);
        FrameDigest::beginClipping();
    };
    m_after.description = FrameDigest::endClipping;
}

void ScissorClipping::begin(Renderer* renderer, float globalZOrder, const Rect& clipRect) {
    m_clipRect = clipRect;
    m_before.init(globalZOrder);
    renderer->addCommand(&m_before);
}

void ScissorClipping::end(Renderer* renderer, float globalZOrder) {
    m_after.init(globalZOrder);
    renderer->addCommand(&m_after);
}

} // namespace engine::ui
