#pragma once

#include "engine/ui/Layout.h"

/// The busy indicator: a spinning picture that keeps touches off the screen until a reply has arrived, or for a limited
/// time. Main thread only.
class LoadingLayer : public engine::ui::Layout {
public:
    /// The node name by which the back key finds the indicator.
    static constexpr char NAME[] = "loading";

    /// Adds one to the running scene. When its time, in seconds, is over, a message tells the user so. A quiet one
    /// tells nothing, and stays for good unless `removeOnTimeout`.
    static void show(bool quiet, bool removeOnTimeout, int timeout);
    /// Removes one from the running scene: each `show` needs its own.
    static void remove();

    /// For a place inside a screen; 15 seconds.
    static LoadingLayer* create();

    bool init() override;

    void setQuiet() { m_quiet = true; }
    void setRemoveOnTimeout(bool removeOnTimeout) { m_removeOnTimeout = removeOnTimeout; }
    /// One that isn't modal lets touches through.
    void setModal(bool modal) { m_modal = modal; }

    void onEnter() override;
    void onExit() override;
    void update(float seconds) override;

private:
    void registerEvent();
    void loadLayout();

    bool m_modal = true;
    bool m_quiet = false;
    bool m_removeOnTimeout = true;
    float m_elapsed = 0; // seconds on the stage
    float m_timeout = 15;
};
