#pragma once

/// A lock that works with std::lock_guard and std::unique_lock.
class ILock {
public:
    virtual void lock() = 0;
    virtual void unlock() = 0;

protected:
    ~ILock() = default;
};
