#include "engine/core/AutoreleasePool.h"
#include "engine/core/Director.h"
#include "engine/core/Scene.h"
#include "engine/platform/GLViewImpl.h"
#include "engine/platform/headless/HeadlessSurfaceView.h"
#include "engine/renderer/Renderer.h"
#include "engine/ui/Button.h"
#include "engine/ui/Layout.h"
#include "engine/ui/RelativeLayoutParameter.h"
#include "engine/ui/Text.h"

#include <benchmark/benchmark.h>

#include <string>

using namespace engine;
using namespace engine::ui;

namespace {

constexpr float ROW_HEIGHT = 90;

/// The running scene on a surface without a window. Run with BRINDLEMAR_RESOURCES set, for the fonts and pictures.
Scene* startScene() {
    static Scene* scene = [] {
        Director* director = Director::getInstance();
        GLView* view = GLViewImpl::createWithView(HeadlessSurfaceView::create({640, 1138}, 1));
        director->setOpenGLView(view);
        view->setDesignResolutionSize(640, 1138, ResolutionPolicy::EXACT_FIT);
        Scene* created = Scene::create();
        director->runWithScene(created);
        director->drawScene();
        return created;
    }();
    return scene;
}

void place(Widget* widget, RelativeLayoutParameter::Alignment alignment, const Margin& margin) {
    auto* parameter = RelativeLayoutParameter::create();
    parameter->setAlignment(alignment);
    parameter->setMargin(margin);
    widget->setLayoutParameter(parameter);
}

Layout* createRow(int number) {
    using Alignment = RelativeLayoutParameter::Alignment;
    Layout* row = Layout::create();
    row->setLayoutType(Layout::LayoutType::RELATIVE);
    row->setContentSize({640, ROW_HEIGHT});
    row->setBackgroundColorType(Layout::BackgroundColorType::SOLID);
    row->setBackgroundColor(Color3B(40, 40, 48));
    Text* title = Text::create("Setting " + std::to_string(number), "fonts/arial.ttf", 28);
    place(title, Alignment::PARENT_LEFT_CENTER, {20, 0, 0, 0});
    row->addChild(title);
    Text* value = Text::create("On", "fonts/arial.ttf", 24);
    place(value, Alignment::PARENT_RIGHT_CENTER, {0, 0, 120, 0});
    row->addChild(value);
    Button* button = Button::create("buttonbg.png");
    button->setNineSliceEnabled(true);
    button->setContentSize({80, 50});
    place(button, Alignment::PARENT_RIGHT_CENTER, {0, 0, 20, 0});
    row->addChild(button);
    return row;
}

/// Two panes around a column of rows, as the program's settings are.
Layout* createPage(int rows) {
    Layout* page = Layout::create();
    page->setContentSize({640, 1138});
    Layout* pane = Layout::create();
    pane->setClippingEnabled(true);
    pane->setContentSize({640, 1000});
    page->addChild(pane);
    Layout* column = Layout::create();
    column->setLayoutType(Layout::LayoutType::VERTICAL);
    column->setContentSize({640, ROW_HEIGHT * static_cast<float>(rows)});
    pane->addChild(column);
    for (int i = 0; i < rows; ++i)
        column->addChild(createRow(i));
    return page;
}

void layOut(Node* node) {
    if (auto* layout = dynamic_cast<Layout*>(node))
        layout->applyLayout();
    for (Node* child : node->getChildren())
        layOut(child);
}

void buildEnterAndLayOut(benchmark::State& state) {
    Scene* scene = startScene();
    for (auto _ : state) {
        const AutoreleasePool pool("iteration");
        Layout* page = createPage(static_cast<int>(state.range(0)));
        scene->addChild(page);
        layOut(page);
        scene->removeChild(page);
    }
    state.SetComplexityN(state.range(0));
}

/// The same page at rest.
void drawPage(benchmark::State& state) {
    Scene* scene = startScene();
    Layout* page = createPage(static_cast<int>(state.range(0)));
    scene->addChild(page);
    Director* director = Director::getInstance();
    director->drawScene();
    for (auto _ : state)
        director->drawScene();
    state.counters["drawCalls"] = static_cast<double>(director->getRenderer()->getDrawnBatches());
    scene->removeChild(page);
}

/// Each widget hangs below the next one, so that no order of the children helps.
void layOutChain(benchmark::State& state) {
    const RefPtr<Layout> layout = Layout::create();
    layout->setLayoutType(Layout::LayoutType::RELATIVE);
    for (int i = 0; i < state.range(0); ++i) {
        auto* parameter = RelativeLayoutParameter::create();
        parameter->setAlignment(RelativeLayoutParameter::Alignment::BELOW_CENTER);
        parameter->setOwnName("widget " + std::to_string(i));
        parameter->setTargetName("widget " + std::to_string(i + 1));
        Widget* widget = Widget::create();
        widget->setLayoutParameter(parameter);
        layout->addChild(widget);
    }
    for (auto _ : state) {
        const AutoreleasePool pool("iteration");
        layout->layoutNow();
    }
    state.SetComplexityN(state.range(0));
}

BENCHMARK(buildEnterAndLayOut)->Arg(50)->Arg(100)->Arg(200)->Arg(400)->Complexity()->Unit(benchmark::kMillisecond);
BENCHMARK(drawPage)->Arg(200)->Unit(benchmark::kMillisecond);
BENCHMARK(layOutChain)->Arg(100)->Arg(200)->Arg(400)->Arg(800)->Complexity()->Unit(benchmark::kMicrosecond);

} // namespace
