#include "engine/core/Director.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/EventListenerTouchOneByOne.h"
#include "engine/core/EventTouch.h"
#include "engine/core/Scene.h"
#include "engine/core/Touch.h"

#include <benchmark/benchmark.h>

using namespace engine;

namespace {

constexpr int LISTENERS = 1000;

/// Offers a touch to a thousand nodes that all decline it. With `reorder` the drawing order
/// changes before each touch, which costs a walk over the scene and a sort.
void touchOverManyListeners(benchmark::State& state, bool reorder) {
    Director* director = Director::getInstance();
    const RefPtr<Scene> scene = Scene::create();
    director->runWithScene(scene);
    director->drawScene();
    EventDispatcher* dispatcher = director->getEventDispatcher();
    dispatcher->setEnabled(true);

    RefPtr<Node> node;
    for (int i = 0; i < LISTENERS; ++i) {
        node = Node::create();
        scene->addChild(node);
        auto* listener = EventListenerTouchOneByOne::create();
        listener->onTouchBegan = [](Touch*, Event*) { return false; };
        dispatcher->addListenerWithNodePriority(listener, node);
    }

    Touch touch;
    int localZOrder = 0;
    for (auto _ : state) {
        if (reorder)
            node->setLocalZOrder(++localZOrder);
        EventTouch event;
        event.addTouch(&touch);
        dispatcher->dispatchEvent(&event);
    }
    dispatcher->removeAllListeners();
}

BENCHMARK_CAPTURE(touchOverManyListeners, clean, false)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(touchOverManyListeners, afterZChange, true)->Unit(benchmark::kMicrosecond);

} // namespace
