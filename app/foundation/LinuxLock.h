#pragma once

#include "app/foundation/ILock.h"

#include <mutex>

/// A plain mutex: a thread must not lock it a second time while it holds it.
class LinuxLock final : public ILock {
public:
    void lock() override;
    void unlock() override;

private:
    std::mutex m_mutex;
};
