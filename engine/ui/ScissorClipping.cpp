#include "engine/ui/ScissorClipping.h"

#include "engine/core/Director.h"
#include "engine/platform/GLView.h"
#include "engine/renderer/Renderer.h"

#include <GLES2/gl2.h>

namespace engine::ui {

ScissorClipping::ScissorClipping() {
    m_before.func = [this] {
        GLView* view = Director::getInstance()->getOpenGLView();
        m_outerEnabled = view->isScissorEnabled();
        glGetIntegerv(GL_SCISSOR_BOX, m_outerBox.data());
        glEnable(GL_SCISSOR_TEST);
        view->setScissorInPoints(m_clipRect.origin.x, m_clipRect.origin.y, m_clipRect.size.width,
                                 m_clipRect.size.height);
    };
    m_after.func = [this] {
        if (m_outerEnabled) {
            glScissor(m_outerBox[0], m_outerBox[1], m_outerBox[2], m_outerBox[3]);
        } else {
            glDisable(GL_SCISSOR_TEST);
        }
    };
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
