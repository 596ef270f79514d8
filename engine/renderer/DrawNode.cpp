#include "engine/renderer/DrawNode.h"

#include "engine/core/Director.h"
#include "engine/renderer/BuiltInPrograms.h"
#include "engine/renderer/FrameDigest.h"
#include "engine/renderer/GLProgram.h"
#include "engine/renderer/GLProgramCache.h"
#include "engine/renderer/GLProgramState.h"
#include "engine/renderer/GLStateCache.h"
#include "engine/renderer/Renderer.h"

#include <cstddef>

namespace engine {

DrawNode* DrawNode::create() {
    auto node = makeRef<DrawNode>();
    return node->init() ? node.autorelease() : nullptr;
}

DrawNode::DrawNode() {
    m_triangles.customCommand.func = [this] { onDraw(); };
    m_points.customCommand.func = [this] { onDrawGLPoint(); };
    m_lines.customCommand.func = [this] { onDrawGLLine(); };

    for (Shapes* shapes : {&m_triangles, &m_points, &m_lines}) {
        shapes->customCommand.description = [this, shapes] {
            const std::vector<V2F_C4B_T2F>& vertices = shapes->vertices;
            FrameDigest::note(shapes == &m_lines);
            getGLProgram()->describe();
            FrameDigest::note(m_drawTransform.m, sizeof m_drawTransform.m);
            FrameDigest::note(vertices.data(), vertices.size() * sizeof vertices[0]);
            if (shapes == &m_triangles) {
                FrameDigest::notePlace(m_drawTransform, vertices.data(), vertices.size());
            } else {
                FrameDigest::note(static_cast<std::uint64_t>(m_lineWidth));
                FrameDigest::notePlaceUnknown(); // points and lines reach beyond their vertices
            }
        };
    }
}

DrawNode::~DrawNode() = default;

bool DrawNode::init() {
    setGLProgramState(GLProgramState::getForProgramName(BuiltInProgram::POSITION_LENGTH_TEXTURE_COLOR));
    return true;
}

void DrawNode::drawPolygon(const Vec2* vertices, int count, const Color4F& fillColor, float borderWidth,
                           const Color4F& borderColor) {
    if (count < 3)
        return;
    const Color4B color(fillColor);
    for (int i = 1; i + 1 < count; ++i)
        for (const Vec2& corner : {vertices[0], vertices[i], vertices[i + 1]})
            m_triangles.vertices.push_back({corner, color, {}});
    if (borderWidth > 0 && borderColor.a > 0)
        addBorder(vertices, count, borderWidth, borderColor);
    m_triangles.dirty = true;
}

void DrawNode::addBorder(const Vec2* vertices, int count, float width, const Color4F& color) {
    /// Where the border's sides bend, at one corner of the polygon.
    struct Bend {
        Vec2 inner;
        Vec2 outer;
        Vec2 normal; // of the edge that begins here
    };
    const auto edgeNormal = [&](int from, int to) {
        const Vec2 edge = vertices[to] - vertices[from];
        Vec2 normal(-edge.y, edge.x);
        normal.normalize();
        return normal;
    };

    std::vector<Bend> bends(count);
    Vec2 before = edgeNormal(count - 1, 0);
    for (int i = 0; i < count; ++i) {
        const Vec2 after = edgeNormal(i, (i + 1) % count);
        const float fold = before.x * after.x + before.y * after.y + 1; // 0 where the outline turns straight back
        const Vec2 offset = (fold > FLOAT_EPSILON ? (before + after) / fold : after) * width;
        bends[i] = {vertices[i] - offset, vertices[i] + offset, after};
        before = after;
    }

    const Color4B bytes(color);
    for (int i = 0; i < count; ++i) {
        const Bend& from = bends[i];
        const Bend& to = bends[(i + 1) % count];
        const Tex2F inside{-from.normal.x, -from.normal.y};
        const Tex2F outside{from.normal.x, from.normal.y};
        m_triangles.vertices.insert(m_triangles.vertices.end(), {{from.inner, bytes, inside},
                                                                 {to.inner, bytes, inside},
                                                                 {to.outer, bytes, outside},
                                                                 {from.inner, bytes, inside},
                                                                 {from.outer, bytes, outside},
                                                                 {to.outer, bytes, outside}});
    }
}

void DrawNode::clear() {
    for (Shapes* shapes : {&m_triangles, &m_points, &m_lines}) {
        shapes->vertices.clear();
        shapes->dirty = true;
    }
    m_lineWidth = 2;
}

void DrawNode::draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) {
    m_drawTransform = transform;
    for (Shapes* shapes : {&m_triangles, &m_points, &m_lines}) {
        if (!shapes->vertices.empty()) {
            shapes->customCommand.init(m_globalZOrder, transform, flags);
            renderer->addCommand(&shapes->customCommand);
        }
    }
}

void DrawNode::onDraw() {
    drawShapes(m_triangles, getGLProgram(), GL_TRIANGLES);
}

void DrawNode::onDrawGLPoint() {
    GLProgramCache* programs = GLProgramCache::getInstance();
    drawShapes(m_points, programs->getGLProgram(BuiltInProgram::POSITION_COLOR_TEXTURE_AS_POINT_SIZE), GL_POINTS);
}

void DrawNode::onDrawGLLine() {
    GLProgramCache* programs = GLProgramCache::getInstance();
    glLineWidth(static_cast<GLfloat>(m_lineWidth));
    drawShapes(m_lines, programs->getGLProgram(BuiltInProgram::POSITION_LENGTH_TEXTURE_COLOR), GL_LINES);
}

void DrawNode::drawShapes(Shapes& shapes, GLProgram* program, GLenum mode) {
    program->use();
    program->setUniformsForBuiltins(m_drawTransform);
    GLStateCache::blendFunc(BlendFunc::ALPHA_PREMULTIPLIED.src, BlendFunc::ALPHA_PREMULTIPLIED.dst);
    GLStateCache::enableVertexAttribs(GLProgram::POSITION_COLOR_TEX_COORD_FLAGS);

    const auto count = static_cast<GLsizei>(shapes.vertices.size());
    if (shapes.dirty) {
        shapes.vertexBuffer.setData(shapes.vertices.data(), count * sizeof(V2F_C4B_T2F));
        shapes.dirty = false;
    } else {
        shapes.vertexBuffer.bind();
    }
    const auto setAttribute = [](GLuint index, GLint size, GLenum type, GLboolean normalized, std::size_t offset) {
        glVertexAttribPointer(index, size, type, normalized, sizeof(V2F_C4B_T2F),
                              reinterpret_cast<const void*>(offset));
    };
    setAttribute(GLProgram::ATTRIBUTE_POSITION, 2, GL_FLOAT, GL_FALSE, offsetof(V2F_C4B_T2F, vertices));
    setAttribute(GLProgram::ATTRIBUTE_COLOR, 4, GL_UNSIGNED_BYTE, GL_TRUE, offsetof(V2F_C4B_T2F, colors));
    setAttribute(GLProgram::ATTRIBUTE_TEX_COORD, 2, GL_FLOAT, GL_FALSE, offsetof(V2F_C4B_T2F, texCoords));
    glDrawArrays(mode, 0, count);
    VertexBuffer::unbind();
    m_director->getRenderer()->addDrawCall(count);
}

} // namespace engine
