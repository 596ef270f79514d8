#pragma once

#include "app/net/WakeEvent.h"

#include <stop_token>
#include <utility>

/// Ends a worker's waits as soon as it is asked to stop.
class StopEvent : public WakeEvent {
public:
    explicit StopEvent(std::stop_token stop) : m_callback(std::move(stop), Set{*this}) {}

private:
    struct Set {
        WakeEvent& event;
        void operator()() const { event.set(); }
    };

    std::stop_callback<Set> m_callback;
};
