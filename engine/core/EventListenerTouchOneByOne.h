#pragma once

#include "engine/core/EventListener.h"

#include <cstdint>
#include <vector>

namespace engine {

class Touch;

/// Is offered each touch by itself, and hears more only of those it claims.
class EventListenerTouchOneByOne : public EventListener {
public:
    static const std::string LISTENER_ID;

    static EventListenerTouchOneByOne* create();

    bool checkAvailable() const override;
    EventListenerTouchOneByOne* clone() const override;

    /// When set, a touch that this listener claims is hidden from all listeners behind it.
    void setConsumesTouches(bool consumesTouches) { m_consumesTouches = consumesTouches; }
    bool consumesTouches() const { return m_consumesTouches; }

    /// Returns true to claim the touch. The listener needs this callback; the others are optional.
    std::function<bool(Touch*, Event*)> onTouchBegan;
    std::function<void(Touch*, Event*)> onTouchMoved;
    std::function<void(Touch*, Event*)> onTouchEnded;
    std::function<void(Touch*, Event*)> onTouchCancelled;
    /// Whether it would claim a touch that began now. Without it `onTouchBegan` is asked, and no touch follows.
    std::function<bool(Touch*)> wouldClaim;

private:
    friend class EventDispatcher;

    bool init();
    void onRemoved() override { m_claimedTouches.clear(); }

    bool hasClaimed(const Touch* touch) const;
    void claim(const Touch* touch);
    void forget(const Touch* touch);

    // Object ids, which are never used again: a listener that was paused and missed the end
    // of a touch must not take a later one at the same address for it.
    std::vector<std::uint32_t> m_claimedTouches;
    bool m_consumesTouches = false;
};

} // namespace engine
