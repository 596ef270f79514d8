#include "engine/core/Layer.h"

#include "engine/core/EventAcceleration.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/Scene.h"
#include "engine/platform/AccelerometerDispatcher.h"
#include "tests/support/EngineTest.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using Log = std::vector<std::string>;

/// Notes what it hears: "began" for a touch by itself, "began 2" for two at once.
class ListeningLayer : public Layer {
public:
    explicit ListeningLayer(Log& log) : m_log(log) { init(); }

    bool onTouchBegan(Touch*, Event*) override {
        note("began");
        return true;
    }
    void onTouchMoved(Touch*, Event*) override { note("moved"); }
    void onTouchEnded(Touch*, Event*) override { note("ended"); }
    void onTouchCancelled(Touch*, Event*) override { note("cancelled"); }

    void onTouchesBegan(const std::vector<Touch*>& touches, Event*) override { note("began", touches.size()); }
    void onTouchesMoved(const std::vector<Touch*>& touches, Event*) override { note("moved", touches.size()); }
    void onTouchesEnded(const std::vector<Touch*>& touches, Event*) override { note("ended", touches.size()); }
    void onTouchesCancelled(const std::vector<Touch*>& touches, Event*) override { note("cancelled", touches.size()); }

    void onKeyPressed(EventKeyboard::KeyCode key, Event*) override { note("pressed", static_cast<int>(key)); }
    void onKeyReleased(EventKeyboard::KeyCode key, Event*) override { note("released", static_cast<int>(key)); }
    void onAcceleration(Acceleration* acceleration, Event*) override { note("moving", acceleration->z); }

private:
    void note(const std::string& call) { m_log.push_back(call); }
    void note(const std::string& call, long number) { note(call + ' ' + std::to_string(number)); }

    Log& m_log;
};

class LayerTest : public EngineTest {
protected:
    LayerTest() {
        Scene* scene = Scene::create();
        scene->addChild(layer);
        Director::getInstance()->runWithScene(scene);
        host().refresh();
    }

    Log touch() {
        surface().touchBegan(1, {100, 100});
        surface().touchMoved(1, {110, 100});
        surface().touchEnded(1, {110, 100});
        surface().touchBegan(1, {100, 100});
        surface().cancelTouches();
        return std::exchange(log, {});
    }
    Log pressKey() {
        EventKeyboard press(EventKeyboard::KeyCode(7), true);
        EventKeyboard release(EventKeyboard::KeyCode(7), false);
        layer->getEventDispatcher()->dispatchEvent(&press);
        layer->getEventDispatcher()->dispatchEvent(&release);
        return std::exchange(log, {});
    }
    Log accelerate() {
        AccelerometerDispatcher::getInstance().accelerometer({0, 0, 2, 0});
        return std::exchange(log, {});
    }

    Log log;
    RefPtr<ListeningLayer> layer = makeRef<ListeningLayer>(log);
};

class Sensor : public AccelerometerSource {
public:
    void setEnabled(bool value) override { enabled = value; }
    void setInterval(double value) override { interval = value; }
    bool enabled = false;
    double interval = 0;
};

} // namespace

TEST_F(LayerTest, HearsTouchesInItsMode) {
    EXPECT_THAT(touch(), IsEmpty());
    layer->setTouchEnabled(true);
    EXPECT_THAT(touch(), ElementsAre("began 1", "moved 1", "ended 1", "began 1", "cancelled 1"));
    layer->setTouchMode(Touch::DispatchMode::ONE_BY_ONE);
    EXPECT_THAT(touch(), ElementsAre("began", "moved", "ended", "began", "cancelled"));

    layer->setTouchEnabled(false);
    EXPECT_THAT(touch(), IsEmpty());
    layer->setTouchMode(Touch::DispatchMode::ALL_AT_ONCE);
    EXPECT_THAT(touch(), IsEmpty()) << "a new mode alone doesn't switch touches on";
}

TEST_F(LayerTest, HidesItsTouchesFromTheLayersBehindUnlessToldOtherwise) {
    const auto behind = makeRef<ListeningLayer>(log);
    layer->getScene()->addChild(behind, -1);
    for (Layer* each : {layer.get(), behind.get()}) {
        each->setTouchMode(Touch::DispatchMode::ONE_BY_ONE);
        each->setTouchEnabled(true);
    }
    EXPECT_EQ(touch().size(), 5u);
    layer->setConsumesTouches(false);
    EXPECT_EQ(touch().size(), 10u);
}

TEST_F(LayerTest, HearsKeysAndTheAccelerometerWhileSwitchedOn) {
    Sensor sensor;
    AccelerometerDispatcher::getInstance().setSource(&sensor);
    EXPECT_THAT(pressKey(), IsEmpty());
    layer->setKeyboardEnabled(true);
    layer->setAccelerometerEnabled(true);
    layer->setAccelerometerInterval(0.5);
    EXPECT_TRUE(sensor.enabled);
    EXPECT_EQ(sensor.interval, 0.5);
    EXPECT_THAT(pressKey(), ElementsAre("pressed 7", "released 7"));
    EXPECT_THAT(accelerate(), ElementsAre("moving 2"));

    const auto parent = RefPtr<Node>(layer->getParent());
    layer->removeFromParentAndCleanup(false);
    layer->setAccelerometerInterval(0.25);
    EXPECT_EQ(sensor.interval, 0.5) << "only a running layer sets the sensor";
    EXPECT_THAT(pressKey(), IsEmpty());
    parent->addChild(layer);
    EXPECT_THAT(pressKey(), ElementsAre("pressed 7", "released 7"));

    layer->setKeyboardEnabled(false);
    layer->setAccelerometerEnabled(false);
    EXPECT_FALSE(sensor.enabled);
    EXPECT_THAT(pressKey(), IsEmpty());
    EXPECT_THAT(accelerate(), IsEmpty());
    AccelerometerDispatcher::getInstance().setSource(nullptr);
}

// Screens drop all listeners of their nodes when they go; a layer is switched off only later.
TEST_F(LayerTest, SwitchesOffAndOnAfterOthersRemovedItsListeners) {
    const auto setEnabled = [&](bool enabled) {
        layer->setTouchEnabled(enabled);
        layer->setKeyboardEnabled(enabled);
        layer->setAccelerometerEnabled(enabled);
    };
    setEnabled(true);
    layer->getEventDispatcher()->removeListenersForNode(layer);
    host().refresh();
    setEnabled(false);
    setEnabled(true);
    EXPECT_EQ(touch().size(), 5u);
    EXPECT_EQ(pressKey().size(), 2u);
    EXPECT_EQ(accelerate().size(), 1u);
}
