#pragma once

#include "app/foundation/LinuxLock.h"

#include <mutex>
#include <string>
#include <utility>

/// A text that any thread may read and replace.
class SharedText {
public:
    std::string get() const {
        const std::lock_guard lock(m_lock);
        return m_text;
    }

    void set(std::string text) {
        const std::lock_guard lock(m_lock);
        m_text = std::move(text);
    }

private:
    mutable LinuxLock m_lock;
    std::string m_text; // guarded by m_lock
};
