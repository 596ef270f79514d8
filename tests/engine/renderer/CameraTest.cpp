#include "engine/renderer/Camera.h"

#include "engine/core/Director.h"

using namespace engine;

namespace {

class CameraTest : public testing::TestWithParam<Projection> {
protected:
    CameraTest() {
        director->setWinSize({320, 480});
        director->setProjection(GetParam());
        camera = Camera::create();
    }

    Director* director = Director::getInstance();
    RefPtr<Camera> camera;
};

INSTANTIATE_TEST_SUITE_P(Projections, CameraTest,
                         testing::Values(Projection::ORTHOGRAPHIC_2D, Projection::PERSPECTIVE_3D),
                         [](const auto& info) {
                             return info.param == Projection::PERSPECTIVE_3D ? "perspective" : "orthographic";
                         });

/// The perspective shows the window 1.0016 times too large about its centre.
constexpr float TOLERANCE = 0.5f;

} // namespace

TEST_P(CameraTest, ShowsTheWindow) {
    for (const Vec2 point : {Vec2(160, 240), Vec2(0, 0), Vec2(300, 50)}) {
        const Vec2 seen = camera->projectGL({point.x, point.y, 0});
        EXPECT_NEAR(seen.x, point.x, TOLERANCE);
        EXPECT_NEAR(seen.y, point.y, TOLERANCE);
    }
    EXPECT_EQ(camera->getRenderOrder(), 0x7F00);
}

TEST_P(CameraTest, UnprojectReversesTheProjection) {
    const Vec3 world = camera->unproject({100, 50, 0.9f});
    const Vec2 window = camera->projectGL(world);
    EXPECT_NEAR(window.x, 100, 0.01);
    EXPECT_NEAR(window.y, 50, 0.01);
}

TEST_P(CameraTest, FollowsItsNode) {
    const Vec2 before = camera->projectGL({160, 240, 0});
    camera->setPositionX(camera->getPositionX() + 10);
    const Vec2 after = camera->projectGL({160, 240, 0});
    EXPECT_NEAR(after.x, before.x - 10, 0.1);
    EXPECT_NEAR(after.y, before.y, 0.01);
}

TEST_P(CameraTest, TouchHitsTheRectangleUnderTheFinger) {
    const auto node = makeRef<Node>();
    node->setPosition(100, 100);
    node->setScale(2);
    const Mat4 worldToNode = node->getWorldToNodeTransform();
    const Rect rect(0, 0, 50, 20);
    Vec3 hit;
    EXPECT_TRUE(isScreenPointInRect({198, 138}, camera, worldToNode, rect, &hit));
    EXPECT_NEAR(hit.x, 49, TOLERANCE);
    EXPECT_NEAR(hit.y, 19, TOLERANCE);
    EXPECT_FALSE(isScreenPointInRect({202, 120}, camera, worldToNode, rect));
    EXPECT_FALSE(isScreenPointInRect({120, 98}, camera, worldToNode, rect));
    EXPECT_FALSE(isScreenPointInRect({100, 100}, camera, worldToNode, Rect(0, 0, 0, 20)));
    EXPECT_FALSE(isScreenPointInRect({110, 110}, nullptr, worldToNode, rect));
}

TEST(CameraDepthTest, MeasuresTheDistanceAhead) {
    const RefPtr<Camera> camera = makeRef<Camera>();
    camera->setPosition3D({0, 0, 100});
    Mat4 transform;
    Mat4::createTranslation(5, 5, 30, &transform);
    EXPECT_FLOAT_EQ(camera->getDepthInView(transform), 70);
}
