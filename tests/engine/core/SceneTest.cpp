#include "engine/core/Scene.h"

#include "RecordingNode.h"
#include "engine/core/Director.h"
#include "engine/renderer/Camera.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class SceneTest : public testing::Test {
protected:
    using TestScene = Recording<Scene>;

    SceneTest() { director->setWinSize({320, 480}); }

    RefPtr<TestScene> makeScene(const std::string& name) {
        auto scene = makeRef<TestScene>(log, name);
        scene->init();
        return scene;
    }

    std::vector<std::string> log;
    Director* director = Director::getInstance();
};

} // namespace

TEST_F(SceneTest, DirectorSwitchesScenesInOrder) {
    const auto first = makeScene("first");
    const auto second = makeScene("second");
    const auto child = makeRef<Recording<Node>>(log, "child");
    first->addChild(child);
    // A screen may rearrange itself and the next one while it goes.
    child->setOnExitCallback([&] {
        child->removeFromParent();
        second->addChild(child);
    });

    director->runWithScene(first);
    EXPECT_THAT(log, IsEmpty()) << "the switch waits for the next frame";
    director->drawScene();
    EXPECT_THAT(
        log, ElementsAre("enter first", "enter child", "entered first", "entered child", "draw first", "draw child"));

    log.clear();
    director->replaceScene(second);
    director->drawScene();
    EXPECT_THAT(log, ElementsAre("leave first", "leave child", "exit first", "exit child", "cleanup child",
                                 "cleanup first", "enter second", "enter child", "entered second", "entered child",
                                 "draw second", "draw child"));
    EXPECT_EQ(director->getRunningScene(), second);
    EXPECT_EQ(child->getScene(), second);
    EXPECT_EQ(second->getScene(), nullptr);
}

TEST_F(SceneTest, DefaultCameraJoinsOnEntering) {
    const auto scene = makeScene("scene");
    EXPECT_EQ(scene->getContentSize(), Size(320, 480));
    EXPECT_EQ(scene->getChildrenCount(), 1);
    EXPECT_THAT(scene->getCameras(), IsEmpty());
    scene->onEnter();
    EXPECT_THAT(scene->getCameras(), ElementsAre(scene->getDefaultCamera()));
    scene->removeAllChildren();
    EXPECT_EQ(scene->getChildrenCount(), 1);
    EXPECT_THAT(scene->getCameras(), ElementsAre(scene->getDefaultCamera()));
    scene->onExit();
    EXPECT_THAT(scene->getCameras(), IsEmpty());
}

TEST_F(SceneTest, RemovedDefaultCameraStaysUsable) {
    const auto scene = makeScene("scene");
    scene->onEnter();
    scene->removeAllChildrenWithCleanup(true);
    EXPECT_EQ(scene->getChildrenCount(), 0);
    EXPECT_THAT(scene->getCameras(), IsEmpty());
    director->setProjection(Projection::ORTHOGRAPHIC_2D);
    EXPECT_EQ(scene->getDefaultCamera()->getPosition3D(), Vec3());
}

TEST_F(SceneTest, DrawsOnceForEachVisibleCameraInOrder) {
    const auto scene = makeScene("scene");
    const RefPtr<Camera> behind = Camera::create();
    const RefPtr<Camera> hidden = Camera::create();
    behind->setCameraFlag(2);
    hidden->setVisible(false);
    scene->addChild(hidden);
    scene->addChild(behind);
    scene->onEnter();
    behind->setDepth(-1);
    EXPECT_THAT(scene->getCameras(), ElementsAre(behind, scene->getDefaultCamera(), hidden));

    const auto forBehind = makeRef<Recording<Node>>(log, "for behind");
    forBehind->setCameraMask(2);
    scene->addChild(forBehind);
    log.clear();
    scene->render(director->getRenderer());
    EXPECT_THAT(log, ElementsAre("draw for behind", "draw scene"));
    EXPECT_EQ(Camera::visitingCamera, nullptr);
}

TEST_F(SceneTest, SceneAndCameraMayGoInEitherOrder) {
    const RefPtr<Camera> camera = Camera::create();
    auto scene = makeScene("scene");
    scene->onEnter();
    camera->setScene(scene);
    scene = nullptr;
    camera->setScene(nullptr);

    scene = makeScene("scene");
    {
        const auto shortLived = makeRef<Camera>();
        shortLived->setScene(scene);
        EXPECT_THAT(scene->getCameras(), ElementsAre(shortLived));
    }
    EXPECT_THAT(scene->getCameras(), IsEmpty());
}
