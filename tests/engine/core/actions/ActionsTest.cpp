#include "engine/core/Node.h"
#include "engine/core/actions/ActionManager.h"
#include "engine/core/actions/Blink.h"
#include "engine/core/actions/CallFuncN.h"
#include "engine/core/actions/DelayTime.h"
#include "engine/core/actions/FadeTo.h"
#include "engine/core/actions/MoveTo.h"
#include "engine/core/actions/RepeatForever.h"
#include "engine/core/actions/RotateBy.h"
#include "engine/core/actions/ScaleTo.h"
#include "engine/core/actions/Sequence.h"

#include <initializer_list>

using namespace engine;

namespace {

class Actions : public testing::Test {
protected:
    void run(Action* action) { m_manager->addAction(action, m_node, false); }
    void frame(float seconds) { m_manager->update(seconds); }
    /// The first frame of an action only arms it.
    void arm() { frame(100); }

    /// Runs one frame of a quarter of a second for each position that the node must then have.
    void expectPositions(std::initializer_list<Vec2> positions) {
        int number = 0;
        for (const Vec2& position : positions) {
            frame(0.25f);
            EXPECT_EQ(m_node->getPosition().x, position.x) << "frame " << number;
            EXPECT_EQ(m_node->getPosition().y, position.y) << "frame " << number;
            ++number;
        }
    }

    RefPtr<ActionManager> m_manager = makeRef<ActionManager>();
    RefPtr<Node> m_node = Node::create();
};

} // namespace

TEST_F(Actions, SequenceMovesWaitsCallsAndMovesAgain) {
    std::vector<Vec2> calls;
    const auto recordPosition = [&calls](Node* node) { calls.push_back(node->getPosition()); };

    m_node->setPosition(10, 20);
    run(Sequence::create(CallFuncN::create(recordPosition), MoveTo::create(0.5f, Vec2(50, 100)),
                         DelayTime::create(0.5f), CallFuncN::create(recordPosition), MoveBy::create(0.5f, Vec2(-8, 4)),
                         CallFuncN::create(recordPosition), nullptr));
    expectPositions({{10, 20}, {30, 60}, {50, 100}, {50, 100}, {50, 100}, {46, 102}, {42, 104}, {42, 104}});
    EXPECT_EQ(calls, (std::vector<Vec2>{{10, 20}, {50, 100}, {42, 104}}));
}

TEST_F(Actions, OneLongFrameRunsAWholeSequenceInOrder) {
    std::string order;
    const auto call = [&order](char name) { return CallFuncN::create([&order, name](Node*) { order += name; }); };
    run(Sequence::create(call('a'), MoveBy::create(1, Vec2(10, 0)), call('b'), DelayTime::create(1),
                         MoveTo::create(1, Vec2(0, 7)), call('c'), nullptr));
    arm();
    frame(60);
    EXPECT_EQ(order, "abc");
    EXPECT_EQ(m_node->getPosition(), Vec2(0, 7));
}

TEST_F(Actions, RepetitionCarriesTheTimeBeyondItsEndIntoTheNextRound) {
    run(RepeatForever::create(
        Sequence::create(MoveBy::create(0.5f, Vec2(8, 0)), MoveBy::create(0.5f, Vec2(0, 4)), nullptr)));
    expectPositions({{0, 0}, {4, 0}, {8, 0}, {8, 2}, {8, 4}, {12, 4}, {16, 4}, {16, 6}, {16, 8}});

    // A frame may take longer than a round: the whole rounds beyond the first are dropped.
    frame(2.25f);
    EXPECT_EQ(m_node->getPosition(), Vec2(28, 12));
}

TEST_F(Actions, RepeatedRotationGrowsBeyondAFullTurn) {
    run(RepeatForever::create(RotateBy::create(1, 360)));
    arm();
    frame(2.5f);
    EXPECT_EQ(m_node->getRotation(), 360 + 180);
}

TEST_F(Actions, MovesOfOthersAddToARelativeMove) {
    run(MoveBy::create(1, Vec2(100, 0)));
    arm();
    frame(0.5f);
    m_node->setPosition(m_node->getPosition() + Vec2(10, 3));
    frame(0.5f);
    EXPECT_EQ(m_node->getPosition(), Vec2(110, 3));
}

TEST_F(Actions, ReversedSequenceReturnsToItsStart) {
    RefPtr<Sequence> there = Sequence::create(MoveBy::create(0.25f, Vec2(8, 0)), DelayTime::create(0.25f),
                                              MoveBy::create(0.5f, Vec2(0, 4)), nullptr);
    run(there);
    expectPositions({{0, 0}, {8, 0}, {8, 0}, {8, 2}, {8, 4}});
    run(there->reverse());
    expectPositions({{8, 4}, {8, 2}, {8, 0}, {8, 0}, {0, 0}});
    run(there->clone());
    expectPositions({{0, 0}, {8, 0}, {8, 0}, {8, 2}, {8, 4}});
}

TEST_F(Actions, WhatCannotBeReversedHasNoReverse) {
    MoveTo* move = MoveTo::create(1, Vec2(1, 1));
    EXPECT_EQ(move->reverse(), nullptr);
    EXPECT_EQ(Sequence::create(DelayTime::create(1), move, nullptr)->reverse(), nullptr);
    EXPECT_EQ(RepeatForever::create(move)->reverse(), nullptr);
}

TEST_F(Actions, SequencesOfOneAndOfNone) {
    run(Sequence::create(MoveTo::create(0.25f, Vec2(3, 4)), nullptr));
    expectPositions({{0, 0}, {3, 4}, {3, 4}});
    EXPECT_EQ(m_node->getReferenceCount(), 2u) << "the finished sequence still holds the node";
    EXPECT_EQ(Sequence::create(nullptr), nullptr);
}

TEST_F(Actions, ActionWithoutDurationEndsOnItsSecondFrame) {
    run(MoveTo::create(0, Vec2(3, 4)));
    expectPositions({{0, 0}, {3, 4}});
}

TEST_F(Actions, RotationScaleAndOpacityReachTheirEnds) {
    m_node->setRotation(30);
    m_node->setScale(2);
    m_node->setScaleZ(3);
    m_node->setOpacity(255);
    run(RotateBy::create(1, -90));
    run(ScaleTo::create(1, 4, 1));
    run(FadeTo::create(1, 0));
    arm();
    frame(0.5f);
    EXPECT_EQ(m_node->getRotation(), -15);
    EXPECT_EQ(m_node->getScaleX(), 3);
    EXPECT_EQ(m_node->getScaleY(), 1.5f);
    EXPECT_EQ(m_node->getScaleZ(), 2);
    EXPECT_EQ(m_node->getOpacity(), 127);
    frame(0.5f);
    EXPECT_EQ(m_node->getRotation(), -60);
    EXPECT_EQ(m_node->getScaleX(), 4);
    EXPECT_EQ(m_node->getScaleY(), 1);
    EXPECT_EQ(m_node->getScaleZ(), 1);
    EXPECT_EQ(m_node->getOpacity(), 0);
}

TEST_F(Actions, RotationKeepsItsAxesApart) {
    run(RotateBy::create(1, 10, 20));
    arm();
    frame(1);
    EXPECT_EQ(m_node->getRotationSkewX(), 10);
    EXPECT_EQ(m_node->getRotationSkewY(), 20);

    m_node->setRotation3D({1, 2, 3});
    run(RotateBy::create(1, Vec3(10, 20, 30)));
    arm();
    frame(1);
    EXPECT_EQ(m_node->getRotation3D(), Vec3(11, 22, 33));
}

TEST_F(Actions, BlinkStartsHiddenAndRestoresTheNode) {
    run(Blink::create(1, 2));
    std::string shown;
    for (int i = 0; i < 8; ++i) {
        frame(0.125f);
        shown += m_node->isVisible() ? 'v' : '-';
    }
    EXPECT_EQ(shown, "---v---v");
    frame(0.125f);
    EXPECT_TRUE(m_node->isVisible());

    // Removal is no end: the node stays as the blink left it.
    run(Blink::create(1, 0));
    frame(0);
    frame(0.9f);
    EXPECT_FALSE(m_node->isVisible());
    m_manager->removeAllActionsFromTarget(m_node);
    EXPECT_FALSE(m_node->isVisible());
}
