#pragma once

#include "engine/ui/Layout.h"

/// The busy indicator: a spinning picture that keeps touches off the screen until a reply has arrived, or for a limited
/// time. Main thread only.
class LoadingLayer : public engine::ui::Layout {
public:
    /// The node name by which the back key finds the indicator.
    static constexpr char NAME[] = "loading";

    /// What it does when its time is over without a reply.
    enum class OnTimeout { TELL_USER, LEAVE, STAY };

    static constexpr int REPLY_SECONDS = 120;

    /// Adds one to the running scene, which has it. Null without a scene.
    static LoadingLayer* show(int seconds = REPLY_SECONDS, OnTimeout onTimeout = OnTimeout::TELL_USER);
    /// Removes one from the running scene: each `show` needs its own.
    static void remove();

    /// For a place inside a screen; 15 seconds.
    static LoadingLayer* create();

    bool init() override;

    void setOnTimeout(OnTimeout onTimeout) { m_onTimeout = onTimeout; }
    /// One that isn't modal lets touches through.
    void setModal(bool modal) { m_modal = modal; }

    void onEnter() override;
    void onExit() override;
    void update(float seconds) override;

private:
    void registerEvent();
    void loadLayout();

    bool m_modal = true;
    OnTimeout m_onTimeout = OnTimeout::TELL_USER;
    float m_elapsed = 0; // seconds on the stage
    float m_timeout = 15;
};
