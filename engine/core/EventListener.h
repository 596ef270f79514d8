#pragma once

#include "engine/core/Ref.h"

#include <functional>
#include <string>

namespace engine {

class Event;
class Node;

/// Receives the events of one id. Created unregistered and paused; from then on the event
/// dispatcher files, pauses and forgets it. Whoever keeps a listener to remove it later
/// holds a reference: the dispatcher may have let go of it before.
class EventListener : public Ref {
public:
    enum class Type {
        TOUCH_ONE_BY_ONE = 1,
        TOUCH_ALL_AT_ONCE = 2,
        KEYBOARD = 3,
        ACCELERATION = 5,
        CUSTOM = 8,
    };

    ~EventListener() override;

    /// Whether enough callbacks are set; the dispatcher ignores a listener that is not available.
    virtual bool checkAvailable() const;

    /// A new listener with the same callbacks, unregistered and paused.
    virtual EventListener* clone() const = 0;

    /// The dispatcher skips a disabled listener, whatever its node does.
    void setEnabled(bool enabled) { m_enabled = enabled; }
    bool isEnabled() const { return m_enabled; }

    Type getType() const { return m_type; }
    const std::string& getListenerId() const { return m_listenerId; }
    bool isRegistered() const { return m_registered; }
    bool isPaused() const { return m_paused; }

    /// 0 for a listener that belongs to a node.
    int getFixedPriority() const { return m_fixedPriority; }

    /// Null for a listener with a fixed priority. Not retained: a node takes its listeners with it.
    Node* getNode() const { return m_node; }

protected:
    EventListener();

    bool init(Type type, const std::string& listenerId, const std::function<void(Event*)>& onEvent);

    /// How the dispatcher delivers everything but touches.
    std::function<void(Event*)> m_onEvent;

private:
    friend class EventDispatcher;

    /// Runs when the dispatcher has removed the listener.
    virtual void onRemoved() {}

    Type m_type = Type::CUSTOM;
    std::string m_listenerId;
    bool m_registered = false;
    int m_fixedPriority = 0;
    Node* m_node = nullptr;
    bool m_paused = true;
    bool m_enabled = true;
};

} // namespace engine
