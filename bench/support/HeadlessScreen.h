#pragma once

#include "engine/core/Director.h"
#include "engine/core/Scene.h"
#include "engine/platform/Application.h"
#include "engine/platform/GLViewImpl.h"
#include "engine/platform/headless/HeadlessHost.h"
#include "engine/platform/headless/HeadlessSurfaceView.h"

#include <GLES2/gl2.h>

#include <cstdlib>
#include <utility>

/// A running engine with an empty scene as large as the program's, on a surface without a window. The engine ends with
/// the process, so this is never destroyed.
class HeadlessScreen {
public:
    HeadlessScreen() {
        setenv("BRINDLEMAR_RESOURCES", RESOURCES, 0);
        constexpr engine::Size SIZE(640, 1138);
        auto surface = engine::HeadlessSurfaceView::create(SIZE, 1);
        m_surface = surface.get();
        engine::Director* director = engine::Director::getInstance();
        director->setOpenGLView(engine::GLViewImpl::createWithView(std::move(surface)));
        director->getOpenGLView()->setDesignResolutionSize(SIZE.width, SIZE.height,
                                                           engine::ResolutionPolicy::EXACT_FIT);
        m_application.run();
        director->startAnimation();
        director->runWithScene(m_scene);
        refresh();
    }

    /// A whole frame.
    void refresh() {
        m_host.refresh();
        glFinish();
    }

    engine::Scene& scene() { return *m_scene; }
    engine::HeadlessSurfaceView& surface() { return *m_surface; }

private:
    class BareApplication : public engine::Application {
    public:
        bool applicationDidFinishLaunching() override { return true; }
        void applicationDidEnterBackground() override {}
        void applicationWillEnterForeground() override {}
    };

    engine::HeadlessHost m_host;
    BareApplication m_application;
    engine::HeadlessSurfaceView* m_surface = nullptr; // the director's
    engine::RefPtr<engine::Scene> m_scene = engine::Scene::create();
};
