#include "engine/renderer/DrawNode.h"

#include "tests/support/GLCallCounter.h"
#include "tests/support/PixelTest.h"
#include "tests/support/VisitHook.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cmath>

using namespace engine;

namespace {

/// Adds the points and lines for which the node itself has no operations.
class TestDrawNode : public DrawNode {
public:
    TestDrawNode() { init(); }

    void addPoint(const Vec2& position, float size, const Color4B& color) {
        m_points.vertices.push_back({position, color, {size, 0}});
        m_points.dirty = true;
    }
    void addLine(const Vec2& from, const Vec2& to, const Color4B& color) {
        m_lines.vertices.push_back({from, color, {}});
        m_lines.vertices.push_back({to, color, {}});
        m_lines.dirty = true;
    }
    const std::vector<V2F_C4B_T2F>& getTriangleVertices() const { return m_triangles.vertices; }
};

class DrawNodeTest : public PixelTest {
protected:
    DrawNodeTest() { scene->addChild(node); }

    void drawSquare(const Vec2& corner, float side, const Color4F& color) {
        const Vec2 vertices[] = {corner, corner + Vec2(side, 0), corner + Vec2(side, side), corner + Vec2(0, side)};
        node->drawPolygon(vertices, 4, color, 0, {});
    }

    RefPtr<TestDrawNode> node = makeRef<TestDrawNode>();
};

constexpr Color4B RED = Color4B::RED;
constexpr Color4B BLUE = Color4B::BLUE;

} // namespace

TEST_F(DrawNodeTest, DrawsAPolygonWithItsBorderInEitherWinding) {
    std::vector<Vec2> square{{20, 20}, {44, 20}, {44, 44}, {20, 44}};
    for (const char* winding : {"counter-clockwise", "clockwise"}) {
        SCOPED_TRACE(winding);
        node->clear();
        node->drawPolygon(square.data(), 4, Color4F::RED, 4, Color4F::BLUE);
        drawFrame();
        const Color4B background = pixel(0, 0);
        // From the middle out: the border covers 4 pixels to both sides of the edge, and has square corners.
        for (const int along : {32, 16, 47}) {
            const bool corner = along != 32;
            EXPECT_EQ(pixel(24, along), corner ? BLUE : RED);
            EXPECT_EQ(pixel(23, along), BLUE);
            EXPECT_EQ(pixel(16, along), BLUE);
            EXPECT_EQ(pixel(15, along), background);
            EXPECT_EQ(pixel(39, along), corner ? BLUE : RED);
            EXPECT_EQ(pixel(40, along), BLUE);
            EXPECT_EQ(pixel(47, along), BLUE);
            EXPECT_EQ(pixel(48, along), background);
        }
        EXPECT_EQ(pixel(32, 48), background);
        std::reverse(square.begin(), square.end());
    }
}

TEST_F(DrawNodeTest, BlendsTranslucentColoursOverWhatLiesBelow) {
    drawSquare({0, 0}, 64, Color4F::BLUE);
    drawSquare({0, 0}, 32, {1, 0, 0, 0.6f});
    drawFrame();
    EXPECT_EQ(pixel(31, 31), Color4B(153, 0, 102, 255));
    EXPECT_EQ(pixel(32, 31), BLUE);
}

TEST_F(DrawNodeTest, DrawsTrianglesBelowPointsBelowLines) {
    node->addLine({0, 32}, {64, 32}, Color4B::GREEN); // 2 pixels wide
    node->addPoint({32, 32}, 8, RED);
    const Vec2 triangle[] = {{0, 0}, {64, 0}, {0, 64}};
    node->drawPolygon(triangle, 3, Color4F::BLUE, 0, {});
    drawFrame();

    EXPECT_EQ(pixel(1, 1), BLUE);
    EXPECT_EQ(pixel(60, 1), BLUE);
    EXPECT_EQ(pixel(1, 60), BLUE);
    EXPECT_NE(pixel(60, 60), BLUE);
    for (const int x : {28, 35}) {
        EXPECT_EQ(pixel(x, 28), RED);
        EXPECT_EQ(pixel(x, 35), RED);
    }
    EXPECT_NE(pixel(27, 28), RED);
    EXPECT_NE(pixel(35, 36), RED);
    for (const int x : {0, 32, 63}) {
        EXPECT_EQ(pixel(x, 31), Color4B::GREEN);
        EXPECT_EQ(pixel(x, 32), Color4B::GREEN);
        EXPECT_NE(pixel(x, 30), Color4B::GREEN);
        EXPECT_NE(pixel(x, 33), Color4B::GREEN);
    }
}

TEST_F(DrawNodeTest, DrawsWhereItIsTold) {
    const auto shapes = makeRef<TestDrawNode>();
    const Vec2 square[] = {{0, 0}, {4, 0}, {4, 4}, {0, 4}};
    shapes->drawPolygon(square, 4, Color4F::RED, 0, {});
    const auto hook = makeRef<VisitHook>();
    scene->addChild(hook);
    hook->callOnce([&] {
        Mat4 place;
        Mat4::createTranslation(30, 20, 0, &place);
        shapes->draw(Director::getInstance()->getRenderer(), place, 0);
    });
    drawFrame();
    EXPECT_EQ(pixel(31, 21), RED);
    EXPECT_NE(pixel(1, 1), RED);
}

TEST_F(DrawNodeTest, TakesOneDrawCallAndUploadsOnlyChanges) {
    const auto countCalls = [&](const char* function) {
        GLCallCounter calls;
        drawFrame();
        return calls.count(function);
    };
    drawFrame();
    EXPECT_EQ(countCalls("glDrawArrays"), 0) << "an empty node draws nothing";

    for (int i = 0; i < 1000; ++i)
        drawSquare({static_cast<float>(i % 60), 0}, 4, Color4F::RED);
    EXPECT_EQ(countCalls("glDrawArrays"), 1);
    EXPECT_EQ(countCalls("glBufferData"), 0);
    EXPECT_EQ(pixel(62, 3), RED);

    node->clear();
    EXPECT_EQ(countCalls("glDrawArrays"), 0);
    drawSquare({0, 0}, 4, Color4F::BLUE);
    EXPECT_EQ(countCalls("glBufferData"), 1);
    EXPECT_EQ(pixel(3, 3), BLUE);
}

TEST_F(DrawNodeTest, ToleratesPolygonsWithoutArea) {
    const Vec2 points[] = {{10, 10}, {30, 10}, {20, 10}, {20, 10}};
    for (const int count : {-1, 0, 1, 2}) {
        node->drawPolygon(points, count, Color4F::RED, 1, Color4F::BLUE);
        EXPECT_TRUE(node->getTriangleVertices().empty()) << count;
    }
    // The outline turns straight back at two corners.
    for (const int count : {3, 4}) {
        node->clear();
        node->drawPolygon(points, count, Color4F::RED, 1, Color4F::BLUE);
        for (const V2F_C4B_T2F& vertex : node->getTriangleVertices()) {
            EXPECT_TRUE(vertex.vertices.x >= 8 && vertex.vertices.x <= 32) << vertex.vertices.x;
            EXPECT_TRUE(vertex.vertices.y >= 8 && vertex.vertices.y <= 12) << vertex.vertices.y;
        }
    }
}
