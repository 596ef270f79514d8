#pragma once

#include "app/foundation/sound/SoundPlayer.h"
#include "engine/core/EventKeyboard.h"
#include "engine/ui/Layout.h"

#include <set>

namespace engine {
class EventListenerKeyboard;
}

/// An alarm covers the screen now.
extern bool AlarmShown;

/// Covers the screen while the home's alarm rings, and sounds, until the user has seen it. Main thread only.
class Alarm : public engine::ui::Layout {
public:
    static constexpr char NAME[] = "Alarm";

    /// On the running scene, in place of one that is there.
    static void show();
    static void hide();

    bool init() override;
    void onEnter() override;
    void onExit() override;

private:
    void loadLayout();
    /// They were typed for the page that it covers.
    void ignoreFirstKeys();
    void close();

    engine::RefPtr<engine::EventListenerKeyboard> m_presses; // while on the stage
    std::set<engine::EventKeyboard::KeyCode> m_firstKeys;    // ignored, and maybe still held down
    SoundPlayer m_siren{AudioOutput::create("Brindlemar Alarm")};
    bool m_closed = false; // by the user or with the alarm itself, not with its scene
};
