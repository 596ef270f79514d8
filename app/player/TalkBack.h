#pragma once

#include "engine/core/RefPtr.h"

#include <functional>
#include <memory>

namespace engine::ui {
class Button;
}

class AudioController;

/// Carries the user's voice to a camera, and shows on its button whether it does. Main thread only.
class TalkBack {
public:
    enum class ButtonSize { SMALL, LARGE };

    TalkBack(ButtonSize size, const std::function<void()>& onClick);
    /// Nothing is heard any more; the camera isn't told.
    ~TalkBack();
    TalkBack(const TalkBack&) = delete;
    TalkBack& operator=(const TalkBack&) = delete;

    engine::ui::Button& getButton() const { return *m_button; }

    bool isOn() const { return m_microphone != nullptr; }
    void start(int cameraAddress);
    /// The camera turns its own sound on again.
    void end();
    /// For a camera that doesn't take it.
    void disable();
    /// It turns out soon after the start.
    bool lacksMicrophone() const;

private:
    void showIdle();

    const ButtonSize m_size;
    const engine::RefPtr<engine::ui::Button> m_button;
    int m_cameraAddress = 0;
    std::unique_ptr<AudioController> m_microphone; // while talking
};
