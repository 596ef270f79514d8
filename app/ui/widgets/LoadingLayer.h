#pragma once

#include "engine/ui/Layout.h"

#include <functional>

/// The busy indicator: a spinning picture that keeps touches off what it covers until a reply has arrived, or for a
/// limited time. Pages show theirs with `BaseLayout::showBusy`. Main thread only.
class LoadingLayer : public engine::ui::Layout {
public:
    static constexpr char NAME[] = "loading";

    /// What it does when its time is over without a reply.
    enum class OnTimeout { TELL_USER, LEAVE, STAY };

    static constexpr int REPLY_SECONDS = 120;

    static LoadingLayer* create(int seconds = 15, OnTimeout onTimeout = OnTimeout::TELL_USER);

    /// One that isn't modal lets touches through.
    void setModal(bool modal) { m_modal = modal; }
    /// The one widget that can be touched all the same; may give null.
    void setWayOut(const std::function<engine::ui::Widget*()>& wayOut) { m_wayOut = wayOut; }
    /// Called when it ends by itself, still in its place. Takes it away.
    void setEndCallback(const std::function<void()>& onEnd) { m_onEnd = onEnd; }

    void onEnter() override;
    void onExit() override;
    void update(float seconds) override;

private:
    using Layout::init;
    bool init(int seconds, OnTimeout onTimeout);
    void registerEvent();
    void loadLayout();
    bool takesTouch(const engine::Vec2& point) const;

    bool m_modal = true;
    std::function<engine::ui::Widget*()> m_wayOut;
    std::function<void()> m_onEnd;
    OnTimeout m_onTimeout = OnTimeout::TELL_USER;
    float m_elapsed = 0; // seconds on the stage
    float m_timeout = 0;
};
