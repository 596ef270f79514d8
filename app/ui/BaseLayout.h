#pragma once

#include "engine/core/EventKeyboard.h"
#include "engine/ui/Layout.h"

#include <string>

class TopBar;

/// The base of nearly every screen. `GlobalMethod::loadMainPart` shows it; it never shows or leaves other screens by
/// itself. Main thread only.
class BaseLayout : public engine::ui::Layout {
public:
    /// Loads anew what the screen shows: the answer to `GlobalMethod::refreshPart`.
    virtual void refresh() {}
    /// The way out of the screen.
    virtual void onBack() {}
    /// Closes what lies over the screen, one thing at a time, then the screen. A busy one stays.
    virtual void backView();
    virtual void onMenuKey() {}

    void onKeyReleased(engine::EventKeyboard::KeyCode key);
    /// Sends the keys to the screen in front, whichever that is, until the engine ends.
    static void listenToKeys();

protected:
    /// For a screen that may stand in a scene of its own.
    void addBackground();
    /// Adds the title bar, with a back button, below the status bar. The screen has its size already.
    void addTopBar(const std::string& title);

    /// In place of the back button.
    void addMenuButton();

    /// True when there was something over the screen that took the back key.
    static bool closeOverlay();

    TopBar* m_topBar = nullptr; // a child, if the screen has one
};
