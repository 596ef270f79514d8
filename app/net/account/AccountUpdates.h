#pragma once

#include "app/net/EventCustonListenerManager.h"

#include <string>

/// Takes in what servers tell of the account, asked or not, whatever page is open. Main thread only.
class AccountUpdates final : public ovq::EventCustomDelegate {
public:
    void onServerFrameEvent(EventCustonServerFrame* frame) override;
};
