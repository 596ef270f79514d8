#pragma once

#include <atomic>
#include <functional>

/// What this device's camera notices at present. Each beginning goes to the service as an event, if the camera's
/// settings want it. Any thread.
class DetectReport {
public:
    /// As the service numbers them.
    enum Event { MOTION = 1, SOUND = 2, PEOPLE = 5 };
    using Listener = std::function<void(Event event)>;

    /// Never destroyed.
    static DetectReport* getInstance();

    /// Hears of each event, on the main thread, where it is set too. Null for none.
    void setListener(Listener listener) { m_listener = std::move(listener); }

    void setMotion(bool isMoving);
    /// People are movement too, which ends in the same way.
    void setPeople(bool areThere);
    void setSound(bool isLoud);

    /// The detection was switched: nothing is noticed any more, even if the camera is off.
    void clearVideo() { m_video = false; }
    void clearSound() { m_sound = false; }

    bool getMotion() const { return m_video; }
    bool getSound() const { return m_sound; }

private:
    void change(std::atomic<bool>& state, bool isOn, Event event, bool isWanted);

    std::atomic<bool> m_video = false;
    std::atomic<bool> m_sound = false;
    Listener m_listener; // main thread
};
