#include "engine/core/AutoreleasePool.h"
#include "engine/core/EventAcceleration.h"
#include "engine/core/EventCustom.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/EventListenerAcceleration.h"
#include "engine/core/EventListenerCustom.h"
#include "engine/core/EventListenerKeyboard.h"
#include "engine/core/EventListenerTouchAllAtOnce.h"
#include "engine/core/EventListenerTouchOneByOne.h"
#include "engine/core/PoolManager.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

class EventListenerTest : public testing::Test {
protected:
    void SetUp() override { dispatcher->setEnabled(true); }

    RefPtr<EventDispatcher> dispatcher = makeRef<EventDispatcher>();
};

TEST_F(EventListenerTest, IsAvailableOnceItsCallbacksSuffice) {
    auto* single = EventListenerTouchOneByOne::create();
    single->onTouchMoved = single->onTouchEnded = single->onTouchCancelled = [](Touch*, Event*) {};
    EXPECT_FALSE(single->checkAvailable());
    single->onTouchBegan = [](Touch*, Event*) { return true; };
    EXPECT_TRUE(single->checkAvailable());

    auto* multiple = EventListenerTouchAllAtOnce::create();
    EXPECT_FALSE(multiple->checkAvailable());
    multiple->onTouchesCancelled = [](const std::vector<Touch*>&, Event*) {};
    EXPECT_TRUE(multiple->checkAvailable());

    EXPECT_FALSE(EventListenerKeyboard::create()->checkAvailable());
    EXPECT_FALSE(EventListenerCustom::create("ping", nullptr)->checkAvailable());
}

TEST_F(EventListenerTest, KeyboardListenerIgnoresWhatItDoesNotHandle) {
    std::vector<int> released;
    auto* listener = EventListenerKeyboard::create();
    listener->onKeyReleased = [&](EventKeyboard::KeyCode key, Event*) { released.push_back(static_cast<int>(key)); };
    dispatcher->addListenerWithFixedPriority(listener, 1);

    EventKeyboard press(EventKeyboard::KeyCode{7}, true);
    EventKeyboard release(EventKeyboard::KeyCode{7}, false);
    dispatcher->dispatchEvent(&press);
    dispatcher->dispatchEvent(&release);
    EXPECT_EQ(released, std::vector<int>{7});
}

TEST_F(EventListenerTest, AccelerationListenerReceivesTheSample) {
    double y = 0;
    dispatcher->addListenerWithFixedPriority(
        EventListenerAcceleration::create([&](Acceleration* sample, Event*) { y = sample->y; }), 1);
    dispatcher->addListenerWithFixedPriority(EventListenerAcceleration::create(nullptr), 2);

    EventAcceleration event({.x = 1, .y = 2, .z = 3, .timestamp = 4});
    dispatcher->dispatchEvent(&event);
    EXPECT_EQ(y, 2);
}

// The callbacks of a clone must reach the clone's own state, also after the original is gone.
TEST_F(EventListenerTest, CloneOutlivesItsOriginal) {
    int calls = 0;
    auto original = RefPtr<EventListener>(EventListenerCustom::create("ping", [&](EventCustom*) { ++calls; }));
    dispatcher->addListenerWithFixedPriority(original, 1);
    const RefPtr<EventListener> clone = original->clone();
    EXPECT_FALSE(clone->isRegistered());
    dispatcher->removeEventListener(original);
    original = nullptr;
    PoolManager::getInstance()->getCurrentPool()->clear();

    dispatcher->addListenerWithFixedPriority(clone, 1);
    EventCustom event("ping");
    dispatcher->dispatchEvent(&event);
    EXPECT_EQ(calls, 1);
}

} // namespace
