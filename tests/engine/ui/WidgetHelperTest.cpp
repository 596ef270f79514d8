#include "engine/ui/WidgetHelper.h"

#include "engine/core/Scene.h"
#include "tests/support/EngineTest.h"

using namespace engine;
using namespace engine::ui;

TEST(WidgetHelperTest, DropsInsetsThatTheTextureIsTooSmallFor) {
    EXPECT_EQ(WidgetHelper::clampCapInsets({10, 10, 50, 20}, {40, 40}), Rect(0, 10, 0, 20));
    EXPECT_EQ(WidgetHelper::clampCapInsets({10, 10, 20, 50}, {40, 40}), Rect(10, 0, 20, 0));
}

using ScreenBoundingBoxTest = EngineTest;

TEST_F(ScreenBoundingBoxTest, CountsPixelsFromTheTopLeft) {
    view().setDesignResolutionSize(375, 667, ResolutionPolicy::EXACT_FIT); // two pixels for each point
    const RefPtr<Scene> scene = Scene::create();
    Node* node = Node::create();
    node->setContentSize({375, 667});
    scene->addChild(node);
    EXPECT_EQ(WidgetHelper::screenBoundingBox(node), Rect(0, 0, 750, 1334));
    node->setContentSize({100, 50});
    node->setPosition(10, 20);
    EXPECT_EQ(WidgetHelper::screenBoundingBox(node), Rect(20, 1194, 200, 100));
}
