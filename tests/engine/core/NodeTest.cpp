#include "engine/core/Node.h"

#include "RecordingNode.h"
#include "engine/core/AffineTransform.h"
#include "engine/core/AutoreleasePool.h"
#include "engine/core/Director.h"
#include "engine/core/Scheduler.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using Log = std::vector<std::string>;
using TestNode = Recording<Node>;

void expectNear(const Vec2& actual, const Vec2& expected) {
    EXPECT_NEAR(actual.x, expected.x, 1e-4);
    EXPECT_NEAR(actual.y, expected.y, 1e-4);
}

void visit(Node* node, std::uint32_t flags = 0) {
    node->visit(nullptr, Mat4::IDENTITY, flags);
}

} // namespace

// Geometry

TEST(NodeGeometryTest, TransformPlacesPointsOfTheNodeInItsParent) {
    struct Case {
        const char* name;
        std::function<void(Node&)> set;
        Vec2 point;
        Vec2 expected;
    };
    // Each node is 100 x 50 and stands at (10, 20).
    const Case cases[] = {
        {"position", [](Node&) {}, {0, 0}, {10, 20}},
        {"anchor",
         [](Node& node) {
             node.setAnchorPoint({0.5f, 0.5f});
         },
         {0, 0},
         {-40, -5}},
        {"ignored anchor",
         [](Node& node) {
             node.setAnchorPoint({0.5f, 0.5f});
             node.setIgnoreAnchorPointForPosition(true);
         },
         {0, 0},
         {10, 20}},
        {"scale about the anchor",
         [](Node& node) {
             node.setAnchorPoint({0.5f, 0.5f});
             node.setScale(2, 3);
         },
         {100, 50},
         {110, 95}},
        {"clockwise rotation", [](Node& node) { node.setRotation(90); }, {100, 0}, {10, -80}},
        {"rotation about the anchor",
         [](Node& node) {
             node.setAnchorPoint({1, 1});
             node.setRotation(90);
         },
         {0, 50},
         {10, 120}},
        {"rotation of the y axis only", [](Node& node) { node.setRotationSkewX(60); }, {0, 50}, {53.30127f, 45}},
        {"half a turn about y",
         [](Node& node) {
             node.setRotation3D({0, 180, 0});
         },
         {100, 50},
         {-90, 70}},
        {"skew along x", [](Node& node) { node.setSkewX(45); }, {0, 50}, {60, 70}},
        {"skew about the anchor",
         [](Node& node) {
             node.setAnchorPoint({0.5f, 0.5f});
             node.setScale(2);
             node.setSkewY(45);
         },
         {100, 25},
         {110, 120}},
    };
    for (const Case& testCase : cases) {
        SCOPED_TRACE(testCase.name);
        const auto node = makeRef<Node>();
        node->setContentSize({100, 50});
        node->setPosition(10, 20);
        testCase.set(*node);
        expectNear(node->convertToWorldSpace(testCase.point), testCase.expected);
        expectNear(pointApplyAffineTransform(testCase.point, node->getNodeToParentAffineTransform()),
                   testCase.expected);
        expectNear(node->convertToNodeSpace(testCase.expected), testCase.point);
    }
}

TEST(NodeGeometryTest, EqualAxisRotationsAreARotation) {
    const auto turned = makeRef<Node>();
    turned->setRotation(30);
    const auto skewed = makeRef<Node>();
    skewed->setRotationSkewX(30);
    EXPECT_NE(skewed->getNodeToParentTransform(), turned->getNodeToParentTransform());
    skewed->setRotationSkewY(30);
    EXPECT_EQ(skewed->getNodeToParentTransform(), turned->getNodeToParentTransform());
}

TEST(NodeGeometryTest, QuaternionAndAnglesDescribeOneRotation) {
    const auto byAngles = makeRef<Node>();
    byAngles->setRotation3D({20, 30, 40});
    const auto byQuaternion = makeRef<Node>();
    byQuaternion->setRotationQuat(byAngles->getRotationQuat());
    const Vec3 angles = byQuaternion->getRotation3D();
    EXPECT_NEAR(angles.x, 20, 1e-4);
    EXPECT_NEAR(angles.y, 30, 1e-4);
    EXPECT_NEAR(angles.z, 40, 1e-4);
}

TEST(NodeGeometryTest, BoundingBoxIsInTheParentsSpace) {
    const auto parent = makeRef<Node>();
    parent->setPosition(1000, 1000);
    const auto node = makeRef<Node>();
    parent->addChild(node);
    node->setContentSize({100, 50});
    node->setAnchorPoint({0.5f, 0.5f});
    node->setPosition(200, 100);
    EXPECT_EQ(node->getBoundingBox(), Rect(150, 75, 100, 50));
    node->setScale(2);
    EXPECT_EQ(node->getBoundingBox(), Rect(100, 50, 200, 100));
    node->setScale(1);
    node->setRotation(90);
    const Rect turned = node->getBoundingBox();
    expectNear(turned.origin, {175, 50});
    expectNear({turned.size.width, turned.size.height}, {50, 100});
}

TEST(NodeGeometryTest, TransformsAreCombinedUpToTheAncestor) {
    const auto root = makeRef<Node>();
    const auto middle = makeRef<Node>();
    const auto leaf = makeRef<Node>();
    root->addChild(middle);
    middle->addChild(leaf);
    root->setPosition(1000, 0);
    middle->setScale(2);
    middle->setPosition(10, 20);
    leaf->setPosition(3, 4);

    const AffineTransform toRoot = leaf->getNodeToParentAffineTransform(root);
    expectNear(pointApplyAffineTransform({1, 1}, toRoot), {18, 30});
    Vec3 inRoot;
    leaf->getNodeToParentTransform(root).transformVector(1, 1, 0, 1, &inRoot);
    expectNear({inRoot.x, inRoot.y}, {18, 30});
    expectNear(leaf->convertToWorldSpace({1, 1}), {1018, 30});

    leaf->setPosition(4, 4); // the inverse follows
    expectNear(pointApplyAffineTransform({4, 4}, leaf->getParentToNodeAffineTransform()), {0, 0});
}

TEST(NodeGeometryTest, NormalizedPositionFollowsTheParentsSize) {
    const auto parent = makeRef<Node>();
    const auto node = makeRef<Node>();
    parent->addChild(node);
    parent->setContentSize({200, 100});
    node->setNormalizedPosition({0.5f, 0.5f});
    visit(parent);
    EXPECT_EQ(node->getPosition(), Vec2(100, 50));
    parent->setContentSize({400, 100});
    visit(parent);
    EXPECT_EQ(node->getPosition(), Vec2(200, 50));

    node->setPosition(1, 2);
    parent->setContentSize({600, 100});
    visit(parent);
    EXPECT_EQ(node->getPosition(), Vec2(1, 2));
}

// Visits

namespace {

/// Counts how often a visit rebuilds its model-view matrix.
class CountingNode : public Node {
public:
    const Mat4& getNodeToParentTransform() const override {
        ++s_rebuilds;
        return Node::getNodeToParentTransform();
    }

    static int takeRebuilds() { return std::exchange(s_rebuilds, 0); }

private:
    static inline int s_rebuilds = 0;
};

} // namespace

TEST(NodeVisitTest, OnlyMovedNodesAndTheirChildrenAreRebuilt) {
    const auto root = makeRef<CountingNode>();
    for (int i = 0; i < 100; ++i) {
        const auto branch = makeRef<CountingNode>();
        root->addChild(branch);
        for (int j = 0; j < 99; ++j)
            branch->addChild(makeRef<CountingNode>().get());
    }
    visit(root);
    EXPECT_EQ(CountingNode::takeRebuilds(), 10001);
    visit(root);
    EXPECT_EQ(CountingNode::takeRebuilds(), 0);

    Node* branch = root->getChildren()[50];
    branch->setPosition(branch->getPosition());
    branch->setAnchorPoint({1e-7f, 0});
    branch->setVisible(true);
    visit(root);
    EXPECT_EQ(CountingNode::takeRebuilds(), 0);
    branch->setPosition(1, 0);
    visit(root);
    EXPECT_EQ(CountingNode::takeRebuilds(), 100);
}

TEST(NodeVisitTest, DrawsByLocalZThenByArrival) {
    Log log;
    const auto root = makeRef<TestNode>(log, "root");
    const auto a = makeRef<TestNode>(log, "a");
    const auto b = makeRef<TestNode>(log, "b");
    const auto behind = makeRef<TestNode>(log, "behind");
    root->addChild(a);
    root->addChild(b);
    root->addChild(behind, -1);
    visit(root);
    EXPECT_THAT(log, ElementsAre("draw behind", "draw root", "draw a", "draw b"));

    log.clear();
    root->reorderChild(a, 0);
    behind->setLocalZOrder(2);
    visit(root);
    EXPECT_THAT(log, ElementsAre("draw root", "draw b", "draw a", "draw behind"));

    log.clear();
    root->setVisible(false);
    visit(root);
    EXPECT_THAT(log, IsEmpty());
}

TEST(NodeVisitTest, DrawsBelowTheDirectorsModelViewMatrix) {
    const auto node = makeRef<Node>();
    node->setPosition(1, 2);
    Director* director = Director::getInstance();
    Mat4 seen;
    class Drawable : public Node {
    public:
        explicit Drawable(Mat4& seen) : m_seen(seen) {}
        using Node::draw;
        void draw(Renderer*, const Mat4& transform, std::uint32_t) override {
            EXPECT_EQ(transform, Director::getInstance()->getMatrix(MatrixStackType::MODEL_VIEW));
            m_seen = transform;
        }
        Mat4& m_seen;
    };
    node->addChild(makeRef<Drawable>(seen).get());
    director->pushMatrix(MatrixStackType::MODEL_VIEW);
    Mat4 base;
    Mat4::createTranslation(10, 20, 0, &base);
    director->loadMatrix(MatrixStackType::MODEL_VIEW, base);
    node->visit();
    EXPECT_EQ(director->getMatrix(MatrixStackType::MODEL_VIEW), base);
    director->popMatrix(MatrixStackType::MODEL_VIEW);
    EXPECT_EQ(Vec2(seen.m[12], seen.m[13]), Vec2(11, 22));
}

// Colour and opacity

TEST(NodeColorTest, CascadesMultiplyAndTruncate) {
    const auto parent = makeRef<Node>();
    const auto child = makeRef<Node>();
    const auto grandchild = makeRef<Node>();
    parent->setOpacity(128);
    parent->setColor({255, 128, 10});
    child->setOpacity(128);
    child->setColor({100, 128, 200});
    child->addChild(grandchild);
    parent->addChild(child);
    EXPECT_EQ(child->getDisplayedOpacity(), 128);

    parent->setCascadeOpacityEnabled(true);
    parent->setCascadeColorEnabled(true);
    EXPECT_EQ(child->getDisplayedOpacity(), 64);                // 64.25
    EXPECT_EQ(child->getDisplayedColor(), Color3B(100, 64, 7)); // 7.84
    EXPECT_EQ(child->getOpacity(), 128);
    EXPECT_EQ(grandchild->getDisplayedOpacity(), 255) << "the child itself doesn't cascade";
    child->setCascadeOpacityEnabled(true);
    EXPECT_EQ(grandchild->getDisplayedOpacity(), 64);

    parent->setCascadeOpacityEnabled(false);
    parent->setCascadeColorEnabled(false);
    EXPECT_EQ(child->getDisplayedOpacity(), 128);
    EXPECT_EQ(child->getDisplayedColor(), child->getColor());
}

TEST(NodeColorTest, AddedChildTakesTheCascadeOfItsAncestors) {
    const auto parent = makeRef<Node>();
    parent->setCascadeOpacityEnabled(true);
    parent->setOpacity(51);
    const auto child = makeRef<Node>();
    parent->addChild(child);
    EXPECT_EQ(child->getDisplayedOpacity(), 51);
}

// Children

TEST(NodeChildrenTest, AreFoundByTagNameAndPath) {
    const auto root = makeRef<Node>();
    const auto add = [](Node* parent, const std::string& name, int tag = Node::INVALID_TAG) {
        const auto node = makeRef<Node>();
        node->setTag(tag);
        parent->addChild(node, 0, name);
        return node.get();
    };
    Node* ab = add(root, "ab", 7);
    Node* row = add(root, "row1");
    Node* row2 = add(root, "row 2");
    add(ab, "ab");
    add(row, "ab");
    add(row, "label");
    add(row2, "label");
    EXPECT_EQ(root->getChildByTag(7), ab);
    EXPECT_EQ(root->getChildByTag(8), nullptr);
    EXPECT_EQ(root->getChildByName("row1"), row);
    EXPECT_EQ(root->getChildByName("row"), nullptr);

    const auto find = [&](const std::string& path) {
        Log found;
        root->enumerateChildren(path, [&](Node* node) {
            found.push_back(node->getParent()->getName() + "/" + node->getName());
            return false;
        });
        return found;
    };
    EXPECT_THAT(find("ab"), ElementsAre("/ab"));
    EXPECT_THAT(find("//ab"), ElementsAre("/ab", "ab/ab", "row1/ab"));
    EXPECT_THAT(find("row.*/label"), ElementsAre("row1/label", "row 2/label"));
    EXPECT_THAT(find("label/.."), ElementsAre("row1/label")) << "\"row 2\" is not alphanumeric";
    EXPECT_THAT(find("//"), IsEmpty());
    EXPECT_THAT(find("//.."), IsEmpty());

    int calls = 0;
    root->enumerateChildren("//.*", [&](Node*) { return ++calls == 2; });
    EXPECT_EQ(calls, 2);
    root->enumerateChildren("//.*", [&](Node* node) {
        node->removeFromParent();
        return false;
    });
    EXPECT_EQ(root->getChildrenCount(), 0);
}

TEST(NodeChildrenTest, OutliveTheirParentWithoutALink) {
    const auto child = makeRef<Node>();
    {
        const auto parent = makeRef<Node>();
        parent->addChild(child);
    }
    EXPECT_EQ(child->getParent(), nullptr);
    child->removeFromParent();
}

// Life cycle

namespace {

class NodeLifeCycleTest : public testing::Test {
protected:
    NodeLifeCycleTest() {
        root->addChild(a);
        root->addChild(b);
    }

    RefPtr<TestNode> makeNode(const std::string& name) { return makeRef<TestNode>(log, name); }

    Log log;
    RefPtr<TestNode> root = makeNode("root");
    RefPtr<TestNode> a = makeNode("a");
    RefPtr<TestNode> b = makeNode("b");
    RefPtr<TestNode> c = makeNode("c");
};

} // namespace

TEST_F(NodeLifeCycleTest, ReachesTheWholeTree) {
    root->onEnter();
    root->onEnterTransitionDidFinish();
    root->onExitTransitionDidStart();
    root->onExit();
    root->cleanup();
    EXPECT_THAT(log, ElementsAre("enter root", "enter a", "enter b", "entered root", "entered a", "entered b",
                                 "leave root", "leave a", "leave b", "exit root", "exit a", "exit b", "cleanup root",
                                 "cleanup a", "cleanup b"));
    EXPECT_FALSE(a->isRunning());
}

TEST_F(NodeLifeCycleTest, RunningParentEntersAndExitsItsChildren) {
    root->onEnter();
    log.clear();
    root->addChild(c);
    root->removeChild(c, false);
    EXPECT_THAT(log, ElementsAre("enter c", "leave c", "exit c"));

    root->onEnterTransitionDidFinish();
    log.clear();
    root->addChild(c);
    root->removeAllChildren();
    EXPECT_THAT(log, ElementsAre("enter c", "entered c", "leave a", "exit a", "cleanup a", "leave b", "exit b",
                                 "cleanup b", "leave c", "exit c", "cleanup c"));
    EXPECT_EQ(root->getChildrenCount(), 0);
}

TEST_F(NodeLifeCycleTest, CallbacksMayChangeTheListWhileItEnters) {
    a->setOnEnterCallback([this] {
        b->removeFromParent();
        root->addChild(c, -1);
    });
    root->onEnter();
    EXPECT_THAT(log, ElementsAre("enter root", "enter a", "cleanup b", "enter c"));
    EXPECT_TRUE(c->isRunning());
    EXPECT_FALSE(b->isRunning());
}

TEST_F(NodeLifeCycleTest, NodeThatRemovesItselfOnEnteringIsExitedOnce) {
    const auto removeItself = [this] { a->removeFromParent(); };
    a->setOnEnterCallback(removeItself);
    root->onEnter();
    EXPECT_THAT(log, ElementsAre("enter root", "enter a", "cleanup a", "leave a", "exit a", "enter b"));
    EXPECT_FALSE(a->isRunning());

    log.clear();
    root->addChild(a);
    EXPECT_THAT(log, ElementsAre("enter a", "cleanup a", "leave a", "exit a"));
}

TEST_F(NodeLifeCycleTest, CallbacksMayChangeTheListWhileItExits) {
    root->onEnter();
    log.clear();
    a->setOnExitCallback([this] {
        b->removeFromParent();
        a->removeFromParent();
        root->addChild(c);
    });
    root->onExit();
    EXPECT_THAT(log, ElementsAre("exit root", "exit a", "leave b", "exit b", "cleanup b", "cleanup a"));
    EXPECT_FALSE(c->isRunning());
}

TEST_F(NodeLifeCycleTest, RemovalToleratesCallbacksThatRemoveAndAdd) {
    root->onEnter();
    log.clear();
    a->setOnExitCallback([this] {
        a->removeFromParent();
        b->removeFromParent();
    });
    root->removeChild(a);
    EXPECT_THAT(log, ElementsAre("leave a", "exit a", "cleanup a", "leave b", "exit b", "cleanup b"));

    root->addChild(b);
    b->setOnExitCallback([this] { root->addChild(c); });
    log.clear();
    root->removeAllChildren();
    EXPECT_THAT(log, ElementsAre("leave b", "exit b", "enter c", "cleanup b", "leave c", "exit c", "cleanup c"));
    EXPECT_EQ(root->getChildrenCount(), 0);
}

TEST_F(NodeLifeCycleTest, ChildMayMoveToAnotherParentWhileItExits) {
    const auto other = makeNode("other");
    other->onEnter();
    other->onEnterTransitionDidFinish();
    const std::function<void()> ways[] = {
        [this] { root->removeChild(a); },
        [this] { root->removeAllChildren(); },
        [this] { root->onExit(); },
    };
    for (const auto& leave : ways) {
        root->removeAllChildren();
        root->addChild(a);
        root->onEnter();
        a->setOnExitCallback([&] {
            a->setOnExitCallback(nullptr);
            a->removeFromParent();
            other->addChild(a);
        });
        log.clear();
        leave();
        EXPECT_EQ(a->getParent(), other);
        EXPECT_TRUE(a->isRunning());
        EXPECT_EQ(log.back(), "entered a");
        EXPECT_EQ(root->getChildrenCount(), 0);
        a->removeFromParent();
    }
}

TEST_F(NodeLifeCycleTest, ChildrenOfARemovedNodeMayMoveOn) {
    {
        const AutoreleasePool frame("frame");
        Node* parent = Node::create();
        root->addChild(parent);
        parent->addChild(c);
        parent->removeFromParent();
        root->addChild(c);
    }
    EXPECT_EQ(c->getParent(), root);
}

TEST_F(NodeLifeCycleTest, CallbackMayDropTheLastReferenceToTheParent) {
    root->onEnter();
    {
        const AutoreleasePool frame("frame");
        Node* parent = Node::create();
        root->addChild(parent);
        c->setOnEnterCallback([parent] { parent->removeFromParent(); });
        parent->addChild(c);
        EXPECT_FALSE(c->isRunning());
    }
    EXPECT_EQ(c->getParent(), nullptr);
}

// Services

TEST(NodeServicesTest, TimersRunFromEnterToExit) {
    Scheduler* scheduler = Director::getInstance()->getScheduler();
    const auto step = [scheduler] { scheduler->update(0.5f); };
    const auto node = makeRef<Node>();
    int calls = 0;
    node->schedule([&](float) { ++calls; }, 0.5f, "poll");
    EXPECT_TRUE(node->isScheduled("poll"));
    step();
    step();
    EXPECT_EQ(calls, 0);

    node->onEnter();
    step(); // starts the clock
    step();
    EXPECT_EQ(calls, 1);
    node->onExit();
    step();
    EXPECT_EQ(calls, 1);
    node->onEnter();
    step();
    EXPECT_EQ(calls, 2);

    node->unscheduleAllCallbacks();
    EXPECT_FALSE(node->isScheduled("poll"));
}

TEST(NodeServicesTest, DestroyedNodeLeavesTheScheduler) {
    Scheduler* scheduler = Director::getInstance()->getScheduler();
    int calls = 0;
    auto node = makeRef<Node>();
    node->onEnter();
    node->scheduleUpdate();
    node->schedule(
        [&](float) {
            ++calls;
            node = nullptr;
        },
        "poll");
    scheduler->update(1);
    scheduler->update(1);
    scheduler->update(1);
    EXPECT_EQ(calls, 1);
}
