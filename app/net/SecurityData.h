#pragma once

#include "app/net/EventCustonListenerManager.h"

#include <string>

namespace Json {
class Value;
}

/// Whether the account's alarm system is armed, and whether it rings. Main thread only.
class SecurityData final : public ovq::EventCustomDelegate {
public:
    /// Lets the server's messages about the alarm system in, for good.
    void startListening();

    /// While disabled, no status is asked for.
    void setEnabled(bool enabled) { m_enabled = enabled; }
    void requestStatus();

    void setStatus(int armLevel, int armStatus);
    /// From an object with "arm_level" and "arm_status".
    void takeStatus(const Json::Value& status);
    /// Whether the account's server can be reached, and so what it told last still holds.
    void setConnected(bool connected);
    /// "disarmed", "armed_away", "armed_stay", "alarm" or "offline"; empty when unknown.
    std::string getStatusWord() const;
    /// As far as the server has told: an alarm doesn't end with the connection.
    bool isRinging() const;

    /// An alarm that nobody could be shown yet, for the page that opens next.
    bool hasPendingAlarm() const { return m_pendingAlarm; }
    /// An alarm that is pending again is also shown again.
    void setPendingAlarm(bool pending);
    /// Shows it, once.
    void showPendingAlarm();

    /// Forgets the account's state and disables.
    void reset();

    void onServerFrameEvent(EventCustonServerFrame* frame) override;

private:
    void startAlarm();
    void endAlarm();

    bool m_enabled = false;
    bool m_connected = false;
    bool m_pendingAlarm = false;
    bool m_alarmShown = false; // the current one
    int m_armLevel = -1;
    int m_armStatus = -1;
    std::string m_statusWord;
};
