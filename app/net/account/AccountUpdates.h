#pragma once

#include "app/net/EventCustonListenerManager.h"

#include <set>
#include <string>

/// Takes in what servers tell of the account, asked or not, whatever page is open. Main thread only.
class AccountUpdates final : public ovq::EventCustomDelegate {
public:
    void onServerFrameEvent(EventCustonServerFrame* frame) override;
    /// Asks again, after growing pauses, for the lists that a hub or a camera can't work without.
    void tick(float seconds);

private:
    void noteMissingLists(const EventCustonServerFrame& frame);
    /// Once the store has taken the frame.
    void noteMissingPlan(const EventCustonServerFrame& frame);

    std::set<FrameCommand> m_missingLists; // refused, or not answered since the sign-in
    float m_pause = 0;                     // seconds
    float m_waited = 0;                    // likewise
};
