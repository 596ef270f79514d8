#include "engine/ui/StencilClipping.h"

#include "engine/renderer/DrawNode.h"
#include "engine/renderer/FrameDigest.h"
#include "engine/renderer/Renderer.h"

#include <GLES2/gl2.h>

namespace engine::ui {

namespace {

// Clippings deeper than that are left to the outer ones.
constexpr int STENCIL_BITS = 8;

int openClippings = 0; // while the renderer draws

/// The bits of the outermost clippings. What is drawn must have all of them.
GLuint bitsOf(int clippings) {
    return clippings < STENCIL_BITS ? (1u << clippings) - 1 : (1u << STENCIL_BITS) - 1;
}

void drawInside(int clippings) {
    glStencilFunc(GL_EQUAL, static_cast<GLint>(bitsOf(clippings)), bitsOf(clippings));
    glStencilOp(GL_KEEP, GL_KEEP, GL_KEEP);
}

void openClipping() {
    const GLuint ownBit = bitsOf(openClippings + 1) & ~bitsOf(openClippings);
    ++openClippings;
    glEnable(GL_STENCIL_TEST);
    glStencilMask(ownBit);
    glClearStencil(0);
    glClear(GL_STENCIL_BUFFER_BIT);
    // The shape shows nowhere but in the stencil buffer.
    glStencilFunc(GL_NEVER, static_cast<GLint>(ownBit), ownBit);
    glStencilOp(GL_REPLACE, GL_KEEP, GL_KEEP);
}

void closeClipping() {
    --openClippings;
    if (openClippings > 0) {
        drawInside(openClippings);
    } else {
        glDisable(GL_STENCIL_TEST);
        glStencilMask(~0u); // for whoever clears the buffer
    }
}

} // namespace

StencilClipping::StencilClipping() : m_shape(DrawNode::create()) {
    m_beforeShape.func = openClipping;
    m_afterShape.func = [] { drawInside(openClippings); };
    m_afterContent.func = closeClipping;

    m_beforeShape.description = [this] {
        FrameDigest::note(&m_transform, sizeof m_transform);
        FrameDigest::note(&m_shape->getContentSize(), sizeof(Size));
        FrameDigest::note(m_shape->getCameraMask());
        FrameDigest::beginClipping();
    };
    m_afterShape.description = [] {};
    m_afterContent.description = FrameDigest::endClipping;
}

StencilClipping::~StencilClipping() = default;

void StencilClipping::setSize(const Size& size) {
    if (m_shape->getContentSize() == size)
        return;
    m_shape->setContentSize(size);
    m_shape->clear();
    const Vec2 corners[] = {{0, 0}, {size.width, 0}, {size.width, size.height}, {0, size.height}};
    const Color4F anyColor(0, 1, 0, 1);
    m_shape->drawPolygon(corners, 4, anyColor, 0, anyColor);
}

void StencilClipping::setCameraMask(unsigned short mask) {
    m_shape->setCameraMask(mask);
}

void StencilClipping::begin(Renderer* renderer, float globalZOrder, const Mat4& transform, std::uint32_t flags) {
    m_groupCommand.init(globalZOrder);
    renderer->addCommand(&m_groupCommand);
    renderer->pushGroup(m_groupCommand.getRenderQueueID());

    m_transform = transform;
    m_beforeShape.init(globalZOrder);
    renderer->addCommand(&m_beforeShape);
    m_shape->setGlobalZOrder(globalZOrder);
    m_shape->visit(renderer, transform, flags);
    m_afterShape.init(globalZOrder);
    renderer->addCommand(&m_afterShape);
}

void StencilClipping::end(Renderer* renderer, float globalZOrder) {
    m_afterContent.init(globalZOrder);
    renderer->addCommand(&m_afterContent);
    renderer->popGroup();
}

} // namespace engine::ui
