#pragma once

#include "engine/core/Color.h"
#include "engine/core/Director.h"
#include "engine/platform/Application.h"
#include "engine/platform/GLViewImpl.h"
#include "engine/platform/gtk/HostGtk.h"
#include "engine/platform/gtk/SurfaceViewGtk.h"

#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <string>
#include <vector>

/// A test with the engine in a window of 375 x 667 points, on an X server of its own.
class WindowTest : public testing::Test {
protected:
    explicit WindowTest(int scale = 1);
    ~WindowTest() override;

    void SetUp() override {
        ASSERT_TRUE(m_surface) << "no window";
        ASSERT_TRUE(waitForPicture());
    }

    /// Lets the program run until something holds. False when it doesn't within a few seconds.
    static bool waitUntil(const std::function<bool()>& condition);
    /// Lets the program run until the window shows what the engine draws now.
    bool waitForPicture();

    /// Closes the window too.
    static void endEngine();

    /// Whether the engine can go on with its frame after something that it asks of GTK in the middle of one.
    bool keepsContext(const std::function<void()>& action);

    /// What really is on the screen; rectangles are in pixels of the window.
    std::vector<engine::Color4B> readScreen(int x, int y, int width, int height) const;

    /// Plays the user, e.g. "mousemove 10 20 click 1" in pixels of the window. See xdotool's manual.
    void input(const std::string& commands) const;
    /// X's number for the window.
    std::string windowId() const;

    engine::SurfaceViewGtk& surface() { return *m_surface; }
    GtkWindow* window() const { return m_window; }

private:
    class PausingApplication;

    std::unique_ptr<engine::HostGtk> m_host;
    std::unique_ptr<PausingApplication> m_application;
    GtkWindow* m_window = nullptr;
    engine::SurfaceViewGtk* m_surface = nullptr;
};
