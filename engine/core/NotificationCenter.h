#pragma once

#include "engine/core/Ref.h"
#include "engine/core/RefPtr.h"

#include <string>

namespace engine {

class Array;
class NotificationObserver;

/// Calls the observers of a name when somebody posts it, at once and on the poster's thread (in practice the main one).
class NotificationCenter : public Ref {
public:
    /// Lives until the process ends.
    static NotificationCenter* getInstance();

    void addObserver(NotificationObserver* observer);

    /// An observer added during a post is called from the next one on.
    void postNotification(const std::string& name, Ref* sender = nullptr);

private:
    NotificationCenter();
    ~NotificationCenter() override;

    RefPtr<Array> m_observers;
};

} // namespace engine
