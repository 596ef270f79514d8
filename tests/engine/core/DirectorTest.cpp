#include "engine/core/Director.h"

#include "engine/core/EventCustom.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/Scene.h"
#include "engine/core/Scheduler.h"
#include "engine/core/actions/ActionManager.h"
#include "engine/core/actions/MoveTo.h"
#include "engine/platform/Application.h"
#include "engine/platform/headless/ManualClock.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <thread>

using namespace engine;
using namespace std::chrono_literals;
using testing::ElementsAre;

namespace {

using Calls = std::vector<std::string>;

class RecordingApplication : public Application {
public:
    bool applicationDidFinishLaunching() override { return true; }
    void applicationDidEnterBackground() override {}
    void applicationWillEnterForeground() override {}
    void setAnimationInterval(float seconds) override { m_interval = seconds; }
    float m_interval = 0;
};

class RecordingScene : public Scene {
public:
    RecordingScene(const std::string& name, Calls& calls) : m_label(name), m_calls(calls) {}
    ~RecordingScene() override { m_calls.push_back(m_label + " dies"); }

    void onEnter() override {
        m_calls.push_back(m_label + " enters");
        Scene::onEnter();
    }
    void onExit() override {
        m_calls.push_back(m_label + " exits");
        Scene::onExit();
    }
    void cleanup() override {
        m_calls.push_back(m_label + " cleans up");
        Scene::cleanup();
    }

private:
    const std::string m_label;
    Calls& m_calls;
};

/// A program without a display: its clock stands still between the frames.
class DirectorTest : public testing::Test {
protected:
    ~DirectorTest() override {
        if (Director* director = Director::getInstanceIfExists()) {
            director->end();
            director->mainLoop();
        }
    }

    void frame(std::chrono::microseconds step) {
        m_clock.advance(step);
        Director::getInstance()->mainLoop();
    }

    std::function<void(float)> record(const std::string& name) {
        return [this, name](float) { m_calls.push_back(name); };
    }

    void recordEvent(const std::string& name) {
        Director::getInstance()->getEventDispatcher()->addCustomEventListener(
            name, [this, name](EventCustom*) { m_calls.push_back(name); });
    }

    RefPtr<Scene> makeScene(const std::string& name) { return makeRef<RecordingScene>(name, m_calls); }

    Calls m_calls; // outlives the director and its scenes
    ManualClock m_clock{Clock::TimePoint(1457309103s)};
    RecordingApplication m_application;
};

} // namespace

TEST_F(DirectorTest, FrameRunsActionsThenUpdatesThenTimersThenPostedFunctionsThenEvents) {
    Director* director = Director::getInstance();
    Scheduler* scheduler = director->getScheduler();
    auto node = makeRef<Node>();
    director->getActionManager()->addAction(MoveTo::create(1, Vec2(100, 0)), node, false);
    int targets[3];
    const auto recordPosition = [&](const std::string& name) {
        return [this, node, name](float) {
            m_calls.push_back(name + " at " + std::to_string(static_cast<int>(node->getPositionX())));
        };
    };
    scheduler->schedule(record("timer"), &targets[0], 0.5f, false, "timer");
    scheduler->schedulePerFrame(recordPosition("late"), &targets[1], 1, false);
    scheduler->schedulePerFrame(recordPosition("early"), &targets[2], -1, false);
    recordEvent(Director::EVENT_AFTER_UPDATE);
    recordEvent(Director::EVENT_AFTER_DRAW);

    director->startAnimation();
    frame(1s); // no time passes in the first frame: it starts actions and timers
    m_calls.clear();
    std::thread([&] { scheduler->performOnMainThread([this] { m_calls.push_back("posted"); }); }).join();
    frame(500ms);
    EXPECT_THAT(m_calls, ElementsAre("early at 50", "late at 50", "timer", "posted", "director_after_update",
                                     "director_after_draw"));
    EXPECT_EQ(director->getTotalFrames(), 2u);
    node->cleanup(); // a node and its actions hold each other
}

TEST_F(DirectorTest, TimeStepIsTheTimeBetweenFrames) {
    Director* director = Director::getInstance();
    director->startAnimation();
    frame(3s);
    EXPECT_EQ(director->getDeltaTime(), 0);
    frame(2s);
    EXPECT_EQ(director->getDeltaTime(), 2);
    for (const auto step : {-1h, 24h * 365 * 50}) {
        m_clock.set(m_clock.now() + step); // somebody sets the machine's time
        frame(250ms);
        EXPECT_EQ(director->getDeltaTime(), 0.25f);
    }
}

TEST_F(DirectorTest, LateFrameCatchesUpWithItsTimers) {
    int calls = 0;
    Director::getInstance()->getScheduler()->schedule([&calls](float) { ++calls; }, &calls, 0.5f, false, "timer");
    frame(1s);
    frame(2s);
    EXPECT_EQ(calls, 4);

    // Nobody makes up for hours in which the process was halted, neither at once nor afterwards.
    frame(24h);
    EXPECT_EQ(calls, 14);
    frame(250ms);
    EXPECT_EQ(calls, 14);
}

TEST_F(DirectorTest, RestsWhileNothingMoves) {
    Director* director = Director::getInstance();
    Scheduler* scheduler = director->getScheduler();
    const auto restTime = [&] {
        for (int i = 0; i < 20; ++i)
            frame(10ms);
        return director->getRestTime();
    };
    EXPECT_FLOAT_EQ(restTime(), 0.1f);

    int targets[2];
    scheduler->schedule([](float) {}, &targets[0], 0.02f, false, "often");
    scheduler->schedule([](float) {}, &targets[1], 10, false, "seldom");
    EXPECT_LE(restTime(), 0.031f);
    scheduler->unscheduleAllForTarget(&targets[0]);
    EXPECT_FLOAT_EQ(restTime(), 0.1f);

    std::thread([&] { scheduler->performOnMainThread([] {}); }).join();
    EXPECT_EQ(director->getRestTime(), 0);

    auto node = makeRef<Node>();
    director->getActionManager()->addAction(MoveTo::create(100, Vec2(100, 0)), node, false);
    EXPECT_EQ(restTime(), 0);
    node->cleanup();
    frame(10ms);
    EXPECT_EQ(director->getRestTime(), 0); // it may go on in a moment
    EXPECT_FLOAT_EQ(restTime(), 0.1f);
}

TEST_F(DirectorTest, AutoreleasedObjectsDieAtTheEndOfTheFrame) {
    struct Short : Ref {
        explicit Short(Calls& calls) : m_calls(calls) {}
        ~Short() override { m_calls.push_back("died"); }
        Calls& m_calls;
    };
    Director::getInstance()->getScheduler()->performOnMainThread(
        [this] { makeRef<Short>(m_calls).leak()->autorelease(); });
    recordEvent(Director::EVENT_AFTER_DRAW);
    frame(1s);
    EXPECT_THAT(m_calls, ElementsAre("director_after_draw", "died"));
}

TEST_F(DirectorTest, PauseStopsTimeAndSlowsTheTickDown) {
    Director* director = Director::getInstance();
    director->startAnimation();
    EXPECT_EQ(m_application.m_interval, 1 / 60.0f);
    int target = 0;
    director->getScheduler()->schedulePerFrame(record("update"), &target, 0, false);
    recordEvent(Director::EVENT_AFTER_UPDATE);
    recordEvent(Director::EVENT_AFTER_DRAW);

    director->pause();
    director->pause();
    EXPECT_EQ(m_application.m_interval, 0.25f);
    frame(1s);
    EXPECT_THAT(m_calls, ElementsAre("director_after_draw"));

    director->resume();
    EXPECT_EQ(m_application.m_interval, 1 / 60.0f);
    frame(1s);
    EXPECT_EQ(director->getDeltaTime(), 0);
}

// What the program does when the machine goes to sleep and wakes up.
TEST_F(DirectorTest, StoppedAnimationMakesEmptyTicks) {
    Director* director = Director::getInstance();
    director->startAnimation();
    director->pause();
    director->stopAnimation();
    frame(1s);
    EXPECT_EQ(director->getTotalFrames(), 0u);

    director->resume();
    EXPECT_EQ(m_application.m_interval, 0.25f);
    director->startAnimation();
    EXPECT_EQ(m_application.m_interval, 1 / 60.0f);
    frame(1h);
    EXPECT_EQ(director->getTotalFrames(), 1u);
    EXPECT_EQ(director->getDeltaTime(), 0);
}

TEST_F(DirectorTest, SwitchesScenesAtTheNextFrame) {
    Director* director = Director::getInstance();
    director->runWithScene(makeScene("first").autorelease());
    EXPECT_EQ(director->getRunningScene(), nullptr);
    frame(1s);
    EXPECT_THAT(m_calls, ElementsAre("first enters"));

    // Only the last of several replacements is ever entered.
    m_calls.clear();
    director->replaceScene(makeScene("second").autorelease());
    const RefPtr<Scene> third = makeScene("third");
    director->replaceScene(third);
    director->replaceScene(third);
    EXPECT_THAT(m_calls, ElementsAre("second cleans up"));

    m_calls.clear();
    frame(1s);
    EXPECT_THAT(m_calls, ElementsAre("first exits", "first cleans up", "first dies", "third enters", "second dies"));
    EXPECT_EQ(director->getRunningScene(), third);
}

TEST_F(DirectorTest, EndsAtTheNextTickAndIsMadeAgain) {
    Director* director = Director::getInstance();
    director->runWithScene(makeScene("scene").autorelease());
    frame(1s);
    // Held by the pool alone, it still finds the director's services when it dies.
    makeScene("pooled").leak()->autorelease();
    const RefPtr<Scene> survivor = makeScene("survivor");
    const auto first = director->getId();
    director->end();
    EXPECT_EQ(Director::getInstanceIfExists(), director);

    m_calls.clear();
    frame(1s);
    EXPECT_THAT(m_calls, ElementsAre("scene exits", "scene cleans up", "scene dies", "pooled dies"));
    EXPECT_EQ(Director::getInstanceIfExists(), nullptr);

    director = Director::getInstance();
    EXPECT_NE(director->getId(), first);
    director->runWithScene(makeScene("new").autorelease());
    m_calls.clear();
    frame(1s);
    EXPECT_THAT(m_calls, ElementsAre("new enters"));
}

TEST_F(DirectorTest, ObjectsThatOutliveTheDirectorDoNotBringItBack) {
    RefPtr<Scene> survivor = makeScene("survivor");
    Director::getInstance()->end();
    Director::getInstance()->mainLoop();
    survivor = nullptr;
    EXPECT_EQ(Director::getInstanceIfExists(), nullptr);
}

TEST_F(DirectorTest, ConvertsViewPointsUnderEitherProjection) {
    Director* director = Director::getInstance();
    recordEvent(Director::EVENT_PROJECTION_CHANGED);
    director->setWinSize(Size(640, 1136));
    EXPECT_EQ(director->getProjection(), Projection::PERSPECTIVE_3D);
    EXPECT_NEAR(director->getZEye(), 982.19f, 0.01f);

    // The perspective eye stands a little too close, which moves the edges out by a pixel.
    const std::pair<Projection, float> tolerances[] = {{Projection::PERSPECTIVE_3D, 1},
                                                       {Projection::ORTHOGRAPHIC_2D, 0.01f}};
    for (const auto& [projection, tolerance] : tolerances) {
        director->setProjection(projection);
        for (const Vec2& point : {Vec2(0, 0), Vec2(320, 568), Vec2(640, 100)}) {
            const Vec2 converted = director->convertToGL(point);
            EXPECT_NEAR(converted.x, point.x, tolerance);
            EXPECT_NEAR(converted.y, 1136 - point.y, tolerance);
        }
    }
    EXPECT_EQ(m_calls, Calls(3, Director::EVENT_PROJECTION_CHANGED));
}

TEST_F(DirectorTest, MatrixStacksAreSeparate) {
    Director* director = Director::getInstance();
    Mat4 moved;
    Mat4::createTranslation(1, 2, 3, &moved);
    director->pushMatrix(MatrixStackType::MODEL_VIEW);
    director->multiplyMatrix(MatrixStackType::MODEL_VIEW, moved);
    director->pushMatrix(MatrixStackType::MODEL_VIEW);
    EXPECT_EQ(director->getMatrix(MatrixStackType::MODEL_VIEW), moved);
    EXPECT_EQ(director->getMatrix(MatrixStackType::PROJECTION), Mat4::IDENTITY);
    director->popMatrix(MatrixStackType::MODEL_VIEW);
    director->popMatrix(MatrixStackType::MODEL_VIEW);
    EXPECT_EQ(director->getMatrix(MatrixStackType::MODEL_VIEW), Mat4::IDENTITY);
}
