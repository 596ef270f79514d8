#pragma once

#include "app/foundation/LinuxLock.h"

#include <functional>
#include <string>
#include <vector>

/// One-shot functions that run after a time unless they are cancelled by name. Any thread may set and cancel.
class NamedTimeouts {
public:
    /// A name may be in use several times.
    void set(const std::string& name, std::function<void()> function, float seconds);
    /// The oldest with that name.
    void cancel(const std::string& name);

    /// Lets the time run on and calls what is due. These functions may set and cancel time-outs themselves.
    void update(float dt);

private:
    struct Entry {
        std::string name;
        std::function<void()> function;
        float secondsLeft = 0;
        bool isDue = false;
    };

    /// Null when nothing is due any more.
    std::function<void()> takeDue();

    LinuxLock m_lock;
    std::vector<Entry> m_entries; // guarded by m_lock
};
