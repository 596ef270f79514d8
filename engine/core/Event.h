#pragma once

#include "engine/core/Ref.h"

namespace engine {

class Node;

/// What travels through the event dispatcher. Events usually live on the sender's stack
/// for one dispatch: listeners must not keep them.
class Event : public Ref {
public:
    enum class Type {
        TOUCH = 0,
        KEYBOARD = 1,
        ACCELERATION = 2,
        MOUSE = 3,
        FOCUS = 4,
        GAME_CONTROLLER = 5,
        CUSTOM = 6,
    };

    explicit Event(Type type);
    ~Event() override;

    Type getType() const { return m_type; }

    /// A listener that sets this ends the dispatch: nobody behind it sees the event.
    void setStopped(bool stopped) { m_stopped = stopped; }
    bool isStopped() const { return m_stopped; }

    /// The node of the listener being called; null for listeners with a fixed priority.
    Node* getCurrentTarget() const { return m_currentTarget; }
    void setCurrentTarget(Node* node) { m_currentTarget = node; }

private:
    Type m_type;
    bool m_stopped = false;
    Node* m_currentTarget = nullptr;
};

} // namespace engine
