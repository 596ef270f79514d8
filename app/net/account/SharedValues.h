#pragma once

#include "app/foundation/LinuxLock.h"

#include <mutex>
#include <type_traits>
#include <utility>

/// The members of a structure, each of which any thread may read and replace.
template <class Values>
class SharedValues {
public:
    template <class Value>
    Value get(Value Values::*member) const {
        const std::lock_guard lock(m_lock);
        return m_values.*member;
    }

    template <class Value>
    void set(Value Values::*member, std::type_identity_t<Value> value) {
        const std::lock_guard lock(m_lock);
        m_values.*member = std::move(value);
    }

    /// All of them to what they are at first.
    void reset() {
        const std::lock_guard lock(m_lock);
        m_values = Values();
    }

private:
    mutable LinuxLock m_lock;
    Values m_values; // guarded by m_lock
};
