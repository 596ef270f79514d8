#include "app/net/EventCustonListenerManager.h"

#include "engine/core/Director.h"
#include "engine/core/Scheduler.h"

#include <gmock/gmock.h>
#include <thread>

using testing::ElementsAre;

namespace {

class Receiver : public ovq::EventCustomDelegate {
public:
    void onServerFrameEvent(EventCustonServerFrame* frame) override {
        bodies.push_back(frame->getBody());
        if (onFrame)
            onFrame();
    }

    std::vector<std::string> bodies;
    std::function<void()> onFrame;
};

class EventCustonListenerManagerTest : public testing::Test {
protected:
    void post(const std::string& body) {
        m_manager->postServerFrame(FRAME_PLAIN, 1, 2, 3, FrameCommand::EVENT_BROADCAST, FRAME_REQUEST, body);
    }
    static void pump() { engine::Director::getInstance()->getScheduler()->update(0.11F); }

    ovq::EventCustonListenerManager* m_manager = ovq::EventCustonListenerManager::getInstance();
    Receiver m_first;
    Receiver m_second;
};

TEST_F(EventCustonListenerManagerTest, DeliversInOrderWhileRegistered) {
    pump(); // the timer's first step starts it
    post("nobody");
    pump();
    m_manager->addListener(&m_first);
    m_manager->addListener(&m_first);
    post("one");
    post("two");
    EXPECT_TRUE(m_first.bodies.empty());
    pump();
    m_manager->removeListener(&m_first);
    post("late");
    pump();
    EXPECT_THAT(m_first.bodies, ElementsAre("one", "two"));
}

TEST_F(EventCustonListenerManagerTest, DelegatesMayComeAndGoDuringADelivery) {
    Receiver newcomer;
    m_manager->addListener(&m_first);
    m_manager->addListener(&m_second);
    m_first.onFrame = [&] {
        m_manager->removeListener(&m_second);
        m_manager->addListener(&newcomer);
        if (m_first.bodies.size() == 1)
            post("posted meanwhile");
    };
    post("one");
    post("two");
    m_manager->updateData(0);
    EXPECT_TRUE(m_second.bodies.empty());
    EXPECT_THAT(newcomer.bodies, ElementsAre("two"));
    m_manager->updateData(0);
    EXPECT_THAT(m_first.bodies, ElementsAre("one", "two", "posted meanwhile"));
}

TEST_F(EventCustonListenerManagerTest, LosesNoFrameOfFourThreads) {
    constexpr int THREAD_COUNT = 4;
    constexpr int FRAMES_EACH = 2500;
    m_manager->addListener(&m_first);
    std::vector<std::thread> threads;
    for (int id = 0; id < THREAD_COUNT; ++id) {
        threads.emplace_back([this, id] {
            for (int i = 0; i < FRAMES_EACH; ++i)
                post(std::string(1, static_cast<char>('a' + id)) + std::to_string(i));
        });
    }
    while (m_first.bodies.size() < THREAD_COUNT * FRAMES_EACH / 2)
        m_manager->updateData(0);
    for (std::thread& thread : threads)
        thread.join();
    m_manager->updateData(0);

    ASSERT_EQ(m_first.bodies.size(), THREAD_COUNT * FRAMES_EACH);
    int next[THREAD_COUNT] = {};
    for (const std::string& body : m_first.bodies)
        ASSERT_EQ(std::stoi(body.substr(1)), next[body[0] - 'a']++) << body;
}

} // namespace
