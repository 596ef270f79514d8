#pragma once

#include "engine/core/RefPtr.h"

#include <atomic>
#include <functional>
#include <limits>
#include <memory>
#include <string>

namespace engine::ui {
class Button;
}

class AudioController;
class EventCustonServerFrame;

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
    void enable();
    /// Whether it answers what another page has sent.
    bool isLate(const EventCustonServerFrame& reply) const;
    /// It turns out soon after the start.
    bool lacksMicrophone() const;

private:
    /// Also on the microphone's thread.
    void send(const std::string& body);
    void showIdle();

    const ButtonSize m_size;
    const engine::RefPtr<engine::ui::Button> m_button;
    int m_cameraAddress = 0;
    std::atomic<int> m_firstNumber = std::numeric_limits<int>::max(); // of what was sent
    std::unique_ptr<AudioController> m_microphone;                    // while talking
};
