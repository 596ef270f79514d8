#pragma once

#include "app/ui/widgets/LoadingLayer.h"
#include "engine/core/EventKeyboard.h"
#include "engine/ui/Layout.h"

#include <string>

class TopBar;

/// The base of nearly every screen. `GlobalMethod::loadMainPart` shows it; it never shows or leaves other screens by
/// itself. Main thread only.
class BaseLayout : public engine::ui::Layout {
public:
    void onExit() override;

    /// Loads anew what the screen shows: the answer to `GlobalMethod::refreshPart`.
    virtual void refresh() {}
    /// The way out of the screen.
    virtual void onBack() {}
    /// Closes what lies over the screen, one thing at a time, then the screen, which needn't be done with its waiting.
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

    // Waiting

    /// Covers the screen, but for its way out, with a busy indicator: in place of one that is there. One that tells the
    /// user waits for the server, and ends with the connection.
    LoadingLayer* showBusy(int seconds = LoadingLayer::REPLY_SECONDS,
                           LoadingLayer::OnTimeout onTimeout = LoadingLayer::OnTimeout::TELL_USER);
    void endBusy() { removeChildByName(LoadingLayer::NAME); }
    bool isBusy() const { return getChildByName(LoadingLayer::NAME) != nullptr; }
    /// The user has left what the screen waits for, or its time is over: a late reply means nothing to it any more.
    virtual void stopWaiting() { endBusy(); }

    /// True when there was something over the screen that took the back key.
    static bool closeOverlay();

    TopBar* m_topBar = nullptr; // a child, if the screen has one

private:
    void giveUpServer();
};
