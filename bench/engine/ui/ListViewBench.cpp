#include "engine/ui/ListView.h"

#include "bench/support/HeadlessScreen.h"
#include "engine/renderer/Renderer.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"

#include <benchmark/benchmark.h>

#include <string>

// Run with GALLIUM_NOOP=1 in the environment to leave the software rasteriser out.

using namespace engine;
using namespace engine::ui;

namespace {

constexpr int ROWS = 500;
constexpr Size SCREEN(640, 1138);
constexpr Size ROW(640, 100);

Text* createText(const std::string& string, const Vec2& position) {
    Text* text = Text::create(string, "fonts/arial.ttf", 28);
    text->setAnchorPoint({0, 0});
    text->setPosition(position);
    return text;
}

Layout* createRow(int number) {
    Layout* row = Layout::create();
    row->setContentSize(ROW);
    row->setTouchEnabled(true);
    row->setBackgroundImageNineSlice(true);
    row->setBackgroundImage("pop-button-bg-icon.png");
    row->addChild(createText("Camera " + std::to_string(number), {20, 55}));
    row->addChild(createText("Last event at 12:" + std::to_string(number % 60), {20, 15}));
    Button* button = Button::create("pub_arrow.png");
    button->setPosition({590, 50});
    row->addChild(button);
    return row;
}

/// A screen that a list fills.
class Screen : public HeadlessScreen {
public:
    void showList() {
        list = ListView::create();
        list->setContentSize(SCREEN);
        for (int i = 0; i < ROWS; ++i)
            list->appendItem(createRow(i));
        scene().addChild(list);
        refresh();
    }
    void removeList() {
        list->removeFromParent();
        refresh();
    }

    /// A quick one, so that the list goes on by itself.
    void flick() {
        surface().touchBegan(1, {320, 900});
        for (int step = 1; step <= 4; ++step) {
            refresh();
            surface().touchMoved(1, {320, 900 - 100.0f * static_cast<float>(step)});
        }
        surface().touchEnded(1, {320, 500});
    }

    double getDrawCalls() const {
        return static_cast<double>(Director::getInstance()->getRenderer()->getDrawnBatches());
    }

    RefPtr<ListView> list;
};

Screen& screen() {
    static auto* const screen = new Screen; // the engine ends with the process
    return *screen;
}

void listAtRest(benchmark::State& state) {
    screen().showList();
    for (auto _ : state)
        screen().refresh();
    state.counters["drawCalls"] = screen().getDrawCalls();
    screen().removeList();
}

void listInInertia(benchmark::State& state) {
    screen().showList();
    int frame = 0;
    for (auto _ : state) {
        if (frame++ % 60 == 0) {
            state.PauseTiming();
            if (screen().list->innerContainer()->getPositionY() > -5000)
                screen().list->jumpToVerticalPercent(0);
            screen().flick();
            state.ResumeTiming();
        }
        screen().refresh();
    }
    state.counters["drawCalls"] = screen().getDrawCalls();
    const float position = screen().list->innerContainer()->getPositionY();
    screen().flick();
    screen().refresh();
    if (screen().list->innerContainer()->getPositionY() == position)
        state.SkipWithError("the list doesn't move");
    screen().removeList();
}

/// A finger that comes down on a row, drags the list and lifts: four frames.
void flickList(benchmark::State& state) {
    screen().showList();
    for (auto _ : state)
        screen().flick();
    screen().removeList();
}

void buildAndShowList(benchmark::State& state) {
    for (auto _ : state) {
        screen().showList();
        state.PauseTiming();
        screen().removeList();
        state.ResumeTiming();
    }
}

BENCHMARK(listAtRest)->Unit(benchmark::kMicrosecond);
BENCHMARK(listInInertia)->Unit(benchmark::kMicrosecond);
BENCHMARK(flickList)->Unit(benchmark::kMicrosecond);
BENCHMARK(buildAndShowList)->Unit(benchmark::kMillisecond);

} // namespace
