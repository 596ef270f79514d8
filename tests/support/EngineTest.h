#pragma once

#include "engine/core/Director.h"
#include "engine/platform/Application.h"
#include "engine/platform/GLViewImpl.h"
#include "engine/platform/headless/HeadlessHost.h"
#include "engine/platform/headless/HeadlessSurfaceView.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <string>
#include <utility>
#include <vector>

/// A test with a running engine that draws on a surface without a window. Time passes with `host().refresh()`, which
/// makes a frame; fingers and the keyboard are the surface's.
class EngineTest : public testing::Test {
protected:
    /// In points: a phone's screen, unless the test says otherwise. Scenes are 640 points wide, as in the program.
    explicit EngineTest(const engine::Size& size = {375, 667}, float contentScaleFactor = 2) {
        // The thread sanitizer takes the work of the rasteriser's own threads for races.
        ::setenv("LP_NUM_THREADS", "0", 0);
        auto surface = engine::HeadlessSurfaceView::create(size, contentScaleFactor);
        if (!surface)
            return;
        m_surface = surface.get();
        auto* view = engine::GLViewImpl::createWithView(std::move(surface));
        engine::Director::getInstance()->setOpenGLView(view);
        view->setDesignResolutionSize(640, 1138, engine::ResolutionPolicy::EXACT_FIT);
        m_application.run();
        engine::Director::getInstance()->startAnimation();
    }

    ~EngineTest() override { endEngine(); }

    void SetUp() override { ASSERT_TRUE(m_surface) << "no GL context"; }

    /// Nothing of the engine's is left after this.
    void endEngine() {
        if (auto* director = engine::Director::getInstanceIfExists()) {
            director->end();
            director->mainLoop();
        }
    }

    engine::HeadlessHost& host() { return m_host; }
    /// Gone with the engine.
    engine::HeadlessSurfaceView& surface() { return *m_surface; }
    engine::GLView& view() { return *engine::Director::getInstance()->getOpenGLView(); }

    /// What the program was told about its life, such as "background".
    const std::vector<std::string>& getLifeCycle() const { return m_application.m_lifeCycle; }

private:
    class RecordingApplication : public engine::Application {
    public:
        bool applicationDidFinishLaunching() override { return true; }
        void applicationDidEnterBackground() override { m_lifeCycle.push_back("background"); }
        void applicationWillEnterForeground() override { m_lifeCycle.push_back("foreground"); }
        std::vector<std::string> m_lifeCycle;
    };

    engine::HeadlessHost m_host;
    RecordingApplication m_application;
    engine::HeadlessSurfaceView* m_surface = nullptr;
};
