#pragma once

#include "engine/core/Ref.h"
#include "engine/core/RefPtr.h"

#include <string>

namespace engine {

/// What the notification center calls: a member function of an object, for one name and perhaps one sender only.
class NotificationObserver : public Ref {
public:
    using Selector = void (Ref::*)(Ref* sender);

    /// A null sender accepts every sender. Target and sender stay alive as long as the observer.
    NotificationObserver(Ref* target, Selector selector, const std::string& name, Ref* sender);

    /// A null sender in a post matches every observer of the name.
    bool accepts(const std::string& name, const Ref* sender) const;
    /// Passes the posted sender on, or the observer's own when that is null.
    void performSelector(Ref* sender) const;

private:
    RefPtr<Ref> m_target;
    Selector m_selector;
    std::string m_name;
    RefPtr<Ref> m_sender;
};

} // namespace engine
