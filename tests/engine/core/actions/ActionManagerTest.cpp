#include "engine/core/actions/ActionManager.h"

#include "engine/core/Node.h"
#include "engine/core/actions/CallFuncN.h"
#include "engine/core/actions/DelayTime.h"
#include "engine/core/actions/MoveBy.h"
#include "engine/core/actions/RepeatForever.h"
#include "engine/core/actions/RotateBy.h"
#include "tests/support/AllocationCounter.h"

using namespace engine;

namespace {

class ActionManagerTest : public testing::Test {
protected:
    /// An instant action that adds its name to the record of calls, then does something more.
    Action* call(
        char name, std::function<void()> more = [] {}) {
        return CallFuncN::create([this, name, more](Node*) {
            m_calls += name;
            more();
        });
    }
    std::string callsOfFrame() {
        m_calls.clear();
        m_manager->update(1);
        return m_calls;
    }

    RefPtr<ActionManager> m_manager = makeRef<ActionManager>();
    RefPtr<Node> m_node = Node::create();
    RefPtr<Node> m_other = Node::create();
    std::string m_calls;
};

/// Runs until it is removed, and tells when it is stopped or dies.
class Endless : public Action {
public:
    Endless(std::string& log, std::function<void()> onStep) : m_log(log), m_onStep(std::move(onStep)) {}
    ~Endless() override { m_log += 'd'; }
    bool isDone() const override { return false; }
    void step(float) override {
        m_onStep();
        m_log += 's'; // touches the action after it was removed
    }
    void stop() override { m_log += 'x'; }

private:
    std::string& m_log;
    std::function<void()> m_onStep;
};

} // namespace

TEST_F(ActionManagerTest, ActionsMayRemoveOthersWithoutAnyBeingSkipped) {
    RefPtr<Action> first = call('a');
    RefPtr<Action> removed = call('x');
    m_manager->addAction(first, m_node, false);
    m_manager->addAction(call('b', [&] { m_manager->removeAction(removed); }), m_node, false);
    m_manager->addAction(removed, m_node, false);
    m_manager->addAction(call('c', [&] { m_manager->removeAllActionsFromTarget(m_other); }), m_node, false);
    m_manager->addAction(call('y'), m_other, false);
    EXPECT_EQ(callsOfFrame(), "abc");
    EXPECT_EQ(callsOfFrame(), "");
}

TEST_F(ActionManagerTest, ActionsAddedInAFrameRunInIt) {
    m_manager->addAction(call('a',
                              [&] {
                                  m_manager->addAction(call('b'), m_node, false);
                                  m_manager->addAction(call('c'), m_other, false);
                              }),
                         m_node, false);
    EXPECT_EQ(callsOfFrame(), "abc");
}

TEST_F(ActionManagerTest, ActionRemovedInItsOwnStepFinishesItAndIsNotStopped) {
    std::string log;
    for (const bool all : {false, true}) {
        log.clear();
        Action* action = nullptr;
        auto owned = makeRef<Endless>(
            log, [&] { all ? m_manager->removeAllActionsFromTarget(m_node) : m_manager->removeAction(action); });
        action = owned;
        m_manager->addAction(action, m_node, false);
        owned = nullptr;
        m_manager->update(1);
        EXPECT_EQ(log, "sd");
    }
}

TEST_F(ActionManagerTest, DyingNodeMayTakeOtherNodesOutOfTheFrame) {
    // The last reference to a node is the manager's own; its end removes the actions of the next one.
    struct Owner : Node {
        std::function<void()> onDeath;
        ~Owner() override { onDeath(); }
    };
    auto owner = makeRef<Owner>();
    owner->onDeath = [this] { m_manager->removeAllActionsFromTarget(m_node); };
    m_manager->addAction(call('a'), owner, false);
    m_manager->addAction(call('x'), m_node, false);
    m_manager->addAction(call('b'), m_other, false);
    owner = nullptr;
    EXPECT_EQ(callsOfFrame(), "ab");
}

TEST_F(ActionManagerTest, FirstActionDecidesWhetherTheNodeIsPaused) {
    m_manager->pauseTarget(m_node); // no actions yet: no effect
    m_manager->addAction(call('a'), m_node, true);
    m_manager->addAction(call('b'), m_node, false);
    m_manager->addAction(call('c'), m_other, false);
    EXPECT_EQ(callsOfFrame(), "c");
    m_manager->resumeTarget(m_node);
    EXPECT_EQ(callsOfFrame(), "ab");
}

TEST_F(ActionManagerTest, HoldsNodesOnlyWhileTheyHaveActions) {
    RefPtr<Action> delay = DelayTime::create(10);
    const auto references = m_node->getReferenceCount();
    m_manager->addAction(delay, m_node, false);
    EXPECT_EQ(m_node->getReferenceCount(), references + 1);
    m_manager->removeAction(delay);
    EXPECT_EQ(m_node->getReferenceCount(), references);

    m_manager->addAction(delay, m_node, false);
    m_manager = nullptr;
    EXPECT_EQ(m_node->getReferenceCount(), references);
}

TEST_F(ActionManagerTest, FramesDoNotAllocate) {
    Vector<Node*> nodes;
    for (int i = 0; i < 100; ++i) {
        Node* node = Node::create();
        nodes.pushBack(node);
        m_manager->addAction(MoveBy::create(1000, Vec2(100, 50)), node, false);
        m_manager->addAction(RepeatForever::create(RotateBy::create(1, 360)), node, false);
    }
    m_manager->update(0);
    if (!AllocationCounter::isAvailable())
        GTEST_SKIP() << "allocations are counted by a sanitizer";
    const AllocationCounter allocations;
    for (int i = 0; i < 100; ++i)
        m_manager->update(1 / 60.0f);
    EXPECT_EQ(allocations.count(), 0u);
}
