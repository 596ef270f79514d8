#include "engine/core/EventDispatcher.h"

#include "engine/core/AutoreleasePool.h"
#include "engine/core/Director.h"
#include "engine/core/EventCustom.h"
#include "engine/core/EventListenerCustom.h"
#include "engine/core/EventListenerTouchAllAtOnce.h"
#include "engine/core/EventListenerTouchOneByOne.h"
#include "engine/core/EventTouch.h"
#include "engine/core/PoolManager.h"
#include "engine/core/Scene.h"
#include "engine/core/Touch.h"
#include "engine/renderer/Camera.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <optional>

using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using Phase = EventTouch::Phase;

/// Counts the walks over the scene: each one sorts the children of every node once.
class CountingNode : public Node {
public:
    void sortAllChildren() override {
        ++walks;
        Node::sortAllChildren();
    }
    int walks = 0;
};

/// Releases what factories left in the pool.
void endFrame() {
    PoolManager::getInstance()->getCurrentPool()->clear();
}

class EventDispatcherTest : public testing::Test {
protected:
    void SetUp() override {
        Director* director = Director::getInstance();
        scene = Scene::create();
        director->runWithScene(scene);
        director->drawScene();
        dispatcher = director->getEventDispatcher();
        dispatcher->setEnabled(true);
    }

    Node* addNode(Node* parent, int localZOrder = 0) {
        Node* node = Node::create();
        parent->addChild(node, localZOrder);
        return node;
    }

    /// A listener for "ping" that notes its name.
    EventListenerCustom* makeListener(const std::string& name, std::function<void()> action = {}) {
        return EventListenerCustom::create("ping", [this, name, action](EventCustom*) {
            calls.push_back(name);
            if (action)
                action();
        });
    }

    EventListenerCustom* listenOn(Node* node, const std::string& name, std::function<void()> action = {}) {
        auto* listener = makeListener(name, std::move(action));
        dispatcher->addListenerWithNodePriority(listener, node);
        return listener;
    }

    /// Takes all touches, and notes each call as name, phase and slot: "a:began1".
    EventListenerTouchOneByOne* makeTouchListener(const std::string& name, bool consumes) {
        EventListenerTouchOneByOne* listener = EventListenerTouchOneByOne::create();
        listener->setConsumesTouches(consumes);
        const auto note = [this, name](const char* phase) {
            return [this, name, phase](Touch* touch, Event*) {
                calls.push_back(name + ":" + phase + std::to_string(touch->getSlot()));
                return true;
            };
        };
        listener->onTouchBegan = note("began");
        listener->onTouchMoved = note("moved");
        listener->onTouchEnded = note("ended");
        listener->onTouchCancelled = note("cancelled");
        return listener;
    }

    EventListenerTouchAllAtOnce* makeTouchesListener(const std::string& name) {
        EventListenerTouchAllAtOnce* listener = EventListenerTouchAllAtOnce::create();
        const auto note = [this, name](const std::vector<Touch*>& touches, Event*) {
            std::string call = name + ":";
            for (const Touch* touch : touches)
                call += std::to_string(touch->getSlot());
            calls.push_back(call);
        };
        listener->onTouchesBegan = note;
        listener->onTouchesMoved = note;
        listener->onTouchesEnded = note;
        return listener;
    }

    std::vector<std::string> ping() {
        EventCustom event("ping");
        return dispatch(event);
    }

    std::vector<std::string> touch(Phase phase, const std::vector<Touch*>& touches) {
        EventTouch event;
        event.setPhase(phase);
        event.setTouches(touches);
        return dispatch(event);
    }

    std::vector<std::string> dispatch(Event& event) {
        calls.clear();
        dispatcher->dispatchEvent(&event);
        return std::exchange(calls, {});
    }

    RefPtr<Scene> scene;
    RefPtr<EventDispatcher> dispatcher;
    std::vector<std::string> calls;
};

TEST_F(EventDispatcherTest, CallsFixedPrioritiesAroundNodes) {
    for (const int priority : {3, -1, -5})
        dispatcher->addListenerWithFixedPriority(makeListener(std::to_string(priority)), priority);
    listenOn(addNode(scene), "back");
    listenOn(addNode(scene), "front");

    EXPECT_THAT(ping(), ElementsAre("-5", "-1", "front", "back", "3"));
}

TEST_F(EventDispatcherTest, CallsNodesFromFrontToBack) {
    auto* parent = addNode(scene);
    auto* raised = addNode(parent);
    auto* high = addNode(parent, 2);
    auto* early = addNode(parent);
    auto* late = addNode(parent);
    auto* behind = addNode(parent, -1);
    auto* insideBehind = addNode(behind);
    raised->setGlobalZOrder(1);
    const RefPtr<Node> outside = Node::create();

    listenOn(outside, "outside");
    dispatcher->resumeListenersForNode(outside);
    listenOn(parent, "parent");
    listenOn(raised, "raised");
    listenOn(high, "high");
    listenOn(early, "early");
    listenOn(late, "late");
    listenOn(behind, "behind");
    listenOn(insideBehind, "inside behind");
    EXPECT_THAT(ping(), ElementsAre("raised", "high", "late", "early", "parent", "inside behind", "behind", "outside"));

    behind->setLocalZOrder(5);
    raised->setGlobalZOrder(-1);
    EXPECT_THAT(ping(), ElementsAre("inside behind", "behind", "high", "late", "early", "parent", "raised", "outside"));
}

TEST_F(EventDispatcherTest, SkipsPausedAndDisabledListeners) {
    auto* node = addNode(scene);
    auto* listener = listenOn(node, "node");
    node->pause();
    EXPECT_THAT(ping(), IsEmpty());
    node->resume();
    EXPECT_THAT(ping(), ElementsAre("node"));
    listener->setEnabled(false);
    EXPECT_THAT(ping(), IsEmpty());
    listener->setEnabled(true);
    dispatcher->setEnabled(false);
    EXPECT_THAT(ping(), IsEmpty());
}

TEST_F(EventDispatcherTest, RefusesListenersThatItCannotFile) {
    auto* listener = makeListener("once");
    dispatcher->addListenerWithFixedPriority(listener, 0);
    dispatcher->addListenerWithNodePriority(listener, nullptr);
    EXPECT_FALSE(listener->isRegistered());
    EXPECT_FALSE(dispatcher->addCustomEventListener("ping", nullptr)->isRegistered());

    dispatcher->addListenerWithFixedPriority(listener, 1);
    dispatcher->addListenerWithFixedPriority(listener, 2);
    EXPECT_THAT(ping(), ElementsAre("once"));
}

TEST_F(EventDispatcherTest, ListenerAddedByCallbackHearsTheNextEvent) {
    auto* added = makeListener("added");
    auto* adding = makeListener("adding", [&] { dispatcher->addListenerWithFixedPriority(added, 2); });
    dispatcher->addListenerWithFixedPriority(adding, 1);

    EXPECT_THAT(ping(), ElementsAre("adding"));
    EXPECT_THAT(ping(), ElementsAre("adding", "added"));
}

TEST_F(EventDispatcherTest, ListenerRemovedByCallbackHearsNothingMore) {
    const RefPtr<EventListenerCustom> removed = makeListener("removed");
    dispatcher->addListenerWithFixedPriority(
        makeListener("removing", [&] { dispatcher->removeEventListener(removed); }), 1);
    dispatcher->addListenerWithFixedPriority(removed, 2);

    EXPECT_THAT(ping(), ElementsAre("removing"));
    EXPECT_THAT(ping(), ElementsAre("removing"));
    endFrame();
    EXPECT_EQ(removed->getReferenceCount(), 1u);
}

TEST_F(EventDispatcherTest, ListenerMovedByCallbackIsCalledOncePerEvent) {
    RefPtr<EventListenerCustom> moved;
    const auto move = [&] {
        dispatcher->removeEventListener(moved);
        dispatcher->addListenerWithFixedPriority(moved, 3);
    };
    dispatcher->addListenerWithFixedPriority(makeListener("moving", move), 1);
    moved = makeListener("moved");
    dispatcher->addListenerWithFixedPriority(moved, 2);

    // Taken off before its turn, it comes back with the next event, where the same happens again.
    EXPECT_THAT(ping(), ElementsAre("moving"));
    EXPECT_THAT(ping(), ElementsAre("moving"));

    // A listener of another event's id must not be filed twice either.
    dispatcher->removeAllListeners();
    dispatcher->addListenerWithFixedPriority(moved, 2);
    dispatcher->addCustomEventListener("other", [&](EventCustom*) { move(); });
    EventCustom other("other");
    dispatch(other);
    EXPECT_THAT(ping(), ElementsAre("moved"));
}

TEST_F(EventDispatcherTest, NestedDispatchLeavesTheOuterWalkInOrder) {
    auto* back = addNode(scene);
    auto* middle = addNode(scene);
    auto* front = addNode(scene);
    bool nested = false;
    listenOn(back, "back");
    listenOn(middle, "middle");
    listenOn(front, "front", [&] {
        if (!std::exchange(nested, true)) {
            back->setLocalZOrder(1);
            listenOn(front, "new");
            EventCustom event("ping");
            dispatcher->dispatchEvent(&event);
            calls.push_back("|");
        }
    });

    EXPECT_THAT(ping(), ElementsAre("front", "front", "middle", "back", "|", "middle", "back"));
    EXPECT_THAT(ping(), testing::UnorderedElementsAre("back", "front", "new", "middle"));
    EXPECT_EQ(ping().front(), "back");
}

TEST_F(EventDispatcherTest, NestedDispatchDefersRemovalToTheOutermost) {
    auto* doomed = makeListener("doomed");
    const auto removing = [&] {
        dispatcher->removeEventListener(doomed);
        EventCustom inner("inner");
        dispatcher->dispatchEvent(&inner);
    };
    dispatcher->addCustomEventListener("inner", [&](EventCustom*) { calls.push_back("inner"); });
    dispatcher->addListenerWithFixedPriority(makeListener("first", removing), 1);
    dispatcher->addListenerWithFixedPriority(doomed, 2);
    dispatcher->addListenerWithFixedPriority(makeListener("last"), 3);

    EXPECT_THAT(ping(), ElementsAre("first", "inner", "last"));
}

TEST_F(EventDispatcherTest, CallbackMayDestroyItsOwnNode) {
    RefPtr<Node> node = addNode(scene);
    const std::weak_ptr<int> alive = [&] {
        const auto token = std::make_shared<int>();
        listenOn(node, "node", [&, token] {
            node->removeFromParent();
            node = nullptr;
            endFrame();
            calls.push_back(token ? "still whole" : "");
        });
        return token;
    }();
    endFrame();

    EXPECT_THAT(ping(), ElementsAre("node", "still whole"));
    EXPECT_TRUE(alive.expired());
    EXPECT_THAT(ping(), IsEmpty());
}

TEST_F(EventDispatcherTest, StoppedEventGoesNoFurther) {
    auto* removed = makeTouchListener("removed", false);
    auto* stopping = makeTouchListener("stopping", false);
    stopping->onTouchBegan = [&](Touch*, Event* event) {
        dispatcher->removeEventListener(removed);
        event->setStopped(true);
        calls.push_back("stopping");
        return true;
    };
    dispatcher->addListenerWithFixedPriority(stopping, -2);
    dispatcher->addListenerWithFixedPriority(removed, -1);
    dispatcher->addListenerWithFixedPriority(makeTouchesListener("all"), 1);

    Touch first;
    Touch second;
    EXPECT_THAT(touch(Phase::BEGAN, {&first, &second}), ElementsAre("stopping"));
}

TEST_F(EventDispatcherTest, SplitsTouchesBetweenConsumingAndMultiTouchListeners) {
    Touch first;
    Touch second;
    first.updatePoint(1, 10, 10);
    second.updatePoint(2, 20, 20);
    auto* consuming = makeTouchListener("one", true);
    consuming->onTouchBegan = [](Touch* touch, Event*) { return touch->getSlot() == 1; };
    dispatcher->addListenerWithNodePriority(consuming, addNode(scene));
    dispatcher->addListenerWithNodePriority(makeTouchesListener("all"), addNode(scene));

    EXPECT_THAT(touch(Phase::BEGAN, {&first, &second}), ElementsAre("all:2"));
    EXPECT_THAT(touch(Phase::MOVED, {&first, &second}), ElementsAre("one:moved1", "all:2"));
    EXPECT_THAT(touch(Phase::ENDED, {&first}), ElementsAre("one:ended1"));
    // The claim ends with the touch.
    EXPECT_THAT(touch(Phase::MOVED, {&first, &second}), ElementsAre("all:12"));
}

TEST_F(EventDispatcherTest, TouchPassesClaimsUntilOneConsumes) {
    dispatcher->addListenerWithNodePriority(makeTouchListener("hidden", false), addNode(scene));
    dispatcher->addListenerWithNodePriority(makeTouchListener("consuming", true), addNode(scene));
    dispatcher->addListenerWithNodePriority(makeTouchListener("front", false), addNode(scene));

    Touch finger;
    EXPECT_THAT(touch(Phase::BEGAN, {&finger}), ElementsAre("front:began0", "consuming:began0"));
    EXPECT_THAT(touch(Phase::CANCELLED, {&finger}), ElementsAre("front:cancelled0", "consuming:cancelled0"));
}

TEST_F(EventDispatcherTest, ListenerRemovedWhileItClaimsConsumesNothing) {
    auto* leaving = makeTouchListener("leaving", true);
    leaving->onTouchBegan = [&](Touch*, Event*) {
        dispatcher->removeEventListener(leaving);
        return true;
    };
    dispatcher->addListenerWithFixedPriority(leaving, -1);
    dispatcher->addListenerWithFixedPriority(makeTouchesListener("all"), 1);

    Touch finger;
    EXPECT_THAT(touch(Phase::BEGAN, {&finger}), ElementsAre("all:0"));
    EXPECT_THAT(touch(Phase::MOVED, {&finger}), ElementsAre("all:0"));
}

TEST_F(EventDispatcherTest, ClaimIsNotInheritedByALaterTouchAtTheSameAddress) {
    auto* node = addNode(scene);
    auto* listener = makeTouchListener("a", true);
    dispatcher->addListenerWithNodePriority(listener, node);
    std::optional<Touch> finger(std::in_place);
    EXPECT_THAT(touch(Phase::BEGAN, {&*finger}), ElementsAre("a:began0"));
    node->pause();
    EXPECT_THAT(touch(Phase::ENDED, {&*finger}), IsEmpty());
    node->resume();

    finger.emplace();
    listener->onTouchBegan = [](Touch*, Event*) { return false; };
    touch(Phase::BEGAN, {&*finger});
    EXPECT_THAT(touch(Phase::MOVED, {&*finger}), IsEmpty());
}

TEST_F(EventDispatcherTest, ListenerResumedByATouchDoesNotReceiveIt) {
    auto* page = addNode(scene);
    auto* button = addNode(scene);
    dispatcher->addListenerWithNodePriority(makeTouchListener("page", false), page);
    page->pause();
    auto* opening = makeTouchListener("button", false);
    opening->onTouchBegan = [&](Touch*, Event*) {
        page->resume();
        return true;
    };
    dispatcher->addListenerWithNodePriority(opening, button);

    Touch finger;
    EXPECT_THAT(touch(Phase::BEGAN, {&finger}), IsEmpty());
    EXPECT_THAT(touch(Phase::BEGAN, {&finger}), ElementsAre("page:began0"));
}

TEST_F(EventDispatcherTest, NestedTouchKeepsTheVisitingCamera) {
    std::vector<Camera*> cameras;
    bool nested = false;
    auto* listener = makeTouchListener("a", false);
    listener->onTouchBegan = [&](Touch* finger, Event*) {
        if (!std::exchange(nested, true)) {
            EventTouch event;
            event.addTouch(finger);
            dispatcher->dispatchEvent(&event);
        }
        cameras.push_back(Camera::visitingCamera);
        return false;
    };
    dispatcher->addListenerWithNodePriority(listener, addNode(scene));

    Touch finger;
    touch(Phase::BEGAN, {&finger});
    EXPECT_THAT(cameras, ElementsAre(scene->getDefaultCamera(), scene->getDefaultCamera()));
    EXPECT_EQ(Camera::visitingCamera, nullptr);
}

TEST_F(EventDispatcherTest, RemovesTheListenersOfANodeAndOfItsChildren) {
    auto* parent = addNode(scene);
    listenOn(parent, "parent");
    listenOn(addNode(parent), "child");
    dispatcher->removeListenersForNode(parent);
    EXPECT_THAT(ping(), ElementsAre("child"));
    dispatcher->removeListenersForNode(parent, true);
    EXPECT_THAT(ping(), IsEmpty());

    // Those that a callback has just added are gone at once.
    EventListenerCustom* pending = nullptr;
    dispatcher->addListenerWithFixedPriority(makeListener("fixed",
                                                          [&] {
                                                              pending = listenOn(parent, "pending");
                                                              dispatcher->removeListenersForNode(parent);
                                                              EXPECT_FALSE(pending->isRegistered());
                                                          }),
                                             1);
    ping();
    EXPECT_THAT(ping(), ElementsAre("fixed"));
}

TEST_F(EventDispatcherTest, RemovingAllSparesLifeCycleListeners) {
    auto own = makeRef<EventDispatcher>();
    const RefPtr<EventListener> kept = own->addCustomEventListener("event_come_to_foreground", [](EventCustom*) {});
    const RefPtr<EventListener> dropped = own->addCustomEventListener("ping", [](EventCustom*) {});
    own->removeAllListeners();
    EXPECT_TRUE(kept->isRegistered());
    EXPECT_FALSE(dropped->isRegistered());

    own = nullptr;
    EXPECT_FALSE(kept->isRegistered());
    endFrame();
    EXPECT_EQ(kept->getReferenceCount(), 1u);
    EXPECT_EQ(dropped->getReferenceCount(), 1u);
}

TEST_F(EventDispatcherTest, WalksTheSceneOnlyAfterItsOrderChanged) {
    const auto root = makeRef<CountingNode>();
    scene->addChild(root);
    std::vector<Node*> nodes;
    for (int i = 0; i < 1000; ++i) {
        nodes.push_back(addNode(root));
        dispatcher->addListenerWithNodePriority(makeTouchListener("one", false), nodes.back());
    }
    dispatcher->addListenerWithNodePriority(makeTouchesListener("all"), nodes.front());
    Touch finger;
    const auto walksOfTouch = [&] {
        root->walks = 0;
        touch(Phase::BEGAN, {&finger});
        return root->walks;
    };

    EXPECT_EQ(walksOfTouch(), 1);
    EXPECT_EQ(walksOfTouch(), 0);
    nodes.front()->setLocalZOrder(1); // concerns both kinds of touch listener
    EXPECT_EQ(walksOfTouch(), 1);
    EXPECT_EQ(walksOfTouch(), 0);
    addNode(root)->setLocalZOrder(1); // no listeners there
    EXPECT_EQ(walksOfTouch(), 0);
}

} // namespace
