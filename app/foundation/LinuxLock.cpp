#include "app/foundation/LinuxLock.h"

void LinuxLock::lock() {
    m_mutex.lock();
}

void LinuxLock::unlock() {
    m_mutex.unlock();
}
