#pragma once

#include "engine/core/Mat4.h"
#include "engine/core/Node.h"
#include "engine/core/Types.h"
#include "engine/renderer/CustomCommand.h"
#include "engine/renderer/VertexBuffer.h"

#include <vector>

namespace engine {

class GLProgram;

/// Draws flat-coloured shapes, which stay until they are cleared. However many there are, each kind takes one draw
/// call: first all triangles, then the points, then the lines.
class DrawNode : public Node {
public:
    static DrawNode* create();

    DrawNode();
    ~DrawNode() override;

    bool init() override;

    /// Adds a convex polygon, its vertices in either order around it. The border, if any, reaches `borderWidth` to both
    /// sides of the edge. Fewer than three vertices draw nothing.
    void drawPolygon(const Vec2* vertices, int count, const Color4F& fillColor, float borderWidth,
                     const Color4F& borderColor);
    void clear();

    using Node::draw;
    void draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) override;

protected:
    /// Shapes of one kind, and their copy in the GL.
    struct Shapes {
        std::vector<V2F_C4B_T2F> vertices;
        bool dirty = true; // the GL's copy is older
        VertexBuffer vertexBuffer;
        CustomCommand customCommand;
    };

    Shapes m_triangles;  // drawn where the texture coordinates are within the unit circle
    Shapes m_points;     // squares; their size in pixels is the first texture coordinate
    Shapes m_lines;      // limited like the triangles
    int m_lineWidth = 2; // in pixels

private:
    void addBorder(const Vec2* vertices, int count, float width, const Color4F& color);

    void onDraw();
    void onDrawGLPoint();
    void onDrawGLLine();
    void drawShapes(Shapes& shapes, GLProgram* program, GLenum mode);

    Mat4 m_drawTransform; // that the shapes were queued with
};

} // namespace engine
