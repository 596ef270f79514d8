#include "engine/core/ProtectedNode.h"

#include "RecordingNode.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;

namespace {

class ProtectedNodeTest : public testing::Test {
protected:
    RefPtr<Recording<Node>> makeNode(const std::string& name) { return makeRef<Recording<Node>>(log, name); }

    std::vector<std::string> log;
    RefPtr<Recording<ProtectedNode>> node = makeRef<Recording<ProtectedNode>>(log, "node");
    RefPtr<Recording<Node>> child = makeNode("child");
    RefPtr<Recording<Node>> part = makeNode("part");
};

} // namespace

TEST_F(ProtectedNodeTest, PartsAreHiddenFromTheOrdinaryOperations) {
    node->addProtectedChild(part, 0, 5);
    EXPECT_EQ(node->getChildrenCount(), 0);
    EXPECT_EQ(node->getChildByTag(5), nullptr);
    EXPECT_EQ(node->getProtectedChildByTag(5), part);
    node->removeAllChildren();
    EXPECT_EQ(part->getParent(), node);
    node->removeProtectedChildByTag(5);
    EXPECT_EQ(part->getParent(), nullptr);
}

TEST_F(ProtectedNodeTest, ListsAreDrawnWithoutMerging) {
    const auto childBehind = makeNode("child behind");
    const auto partBehind = makeNode("part behind");
    const auto partInFront = makeNode("part in front");
    node->addChild(child);
    node->addChild(childBehind, -5);
    node->addProtectedChild(partInFront, 9);
    node->addProtectedChild(part);
    node->addProtectedChild(partBehind, -9);
    node->visit(nullptr, Mat4::IDENTITY, 0);
    EXPECT_THAT(log, ElementsAre("draw child behind", "draw part behind", "draw node", "draw part",
                                 "draw part in front", "draw child"));

    log.clear();
    node->reorderProtectedChild(partBehind, 20);
    childBehind->removeFromParent();
    log.clear();
    node->visit(nullptr, Mat4::IDENTITY, 0);
    EXPECT_THAT(log, ElementsAre("draw node", "draw part", "draw part in front", "draw part behind", "draw child"));
}

TEST_F(ProtectedNodeTest, PartsLiveAsTheNodeDoes) {
    node->addProtectedChild(part);
    node->addChild(child);
    const auto late = makeNode("late");
    part->setOnEnterCallback([&] { node->addProtectedChild(late); });
    node->onEnter();
    node->onExitTransitionDidStart();
    node->onExit();
    node->cleanup();
    EXPECT_THAT(log, ElementsAre("enter node", "enter child", "enter part", "enter late", "leave node", "leave child",
                                 "leave part", "leave late", "exit node", "exit child", "exit part", "exit late",
                                 "cleanup node", "cleanup child", "cleanup part", "cleanup late"));
}

TEST_F(ProtectedNodeTest, PartsAlwaysFollowColorOpacityAndCameraMask) {
    node->addProtectedChild(part);
    node->addChild(child);
    node->setOpacity(51);
    node->setColor({10, 20, 30});
    EXPECT_EQ(part->getDisplayedOpacity(), 51);
    EXPECT_EQ(part->getDisplayedColor(), Color3B(10, 20, 30));
    EXPECT_EQ(child->getDisplayedOpacity(), 255);
    node->setCameraMask(4);
    EXPECT_EQ(part->getCameraMask(), 4);
}

TEST_F(ProtectedNodeTest, PartsOutliveTheNodeWithoutALink) {
    node->addProtectedChild(part);
    node = nullptr;
    EXPECT_EQ(part->getParent(), nullptr);
    EXPECT_THAT(log, testing::IsEmpty());
}
