#pragma once

#include "engine/core/EventListener.h"
#include "engine/core/EventTouch.h"

#include <vector>

namespace engine {

class Touch;

/// Receives together all touches of an event that no single-touch listener consumed.
class EventListenerTouchAllAtOnce : public EventListener {
public:
    static const std::string LISTENER_ID;

    static EventListenerTouchAllAtOnce* create();

    bool checkAvailable() const override;
    EventListenerTouchAllAtOnce* clone() const override;

    using TouchesCallback = std::function<void(const std::vector<Touch*>&, Event*)>;

    /// The listener needs at least one of these.
    TouchesCallback onTouchesBegan;
    TouchesCallback onTouchesMoved;
    TouchesCallback onTouchesEnded;
    TouchesCallback onTouchesCancelled;

private:
    friend class EventDispatcher;

    bool init();
    const TouchesCallback& callbackFor(EventTouch::Phase phase) const;
};

} // namespace engine
