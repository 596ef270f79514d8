#pragma once

#include <vector>

namespace engine {

class AutoreleasePool;

/// The stack of autorelease pools; its first pool lives as long as the manager. Main thread only.
class PoolManager {
public:
    static PoolManager* getInstance();
    /// Ends the pools, the newest first, and with them what only they still held.
    static void destroyInstance();

    AutoreleasePool* getCurrentPool() const { return m_pools.back(); }

private:
    friend class AutoreleasePool;

    PoolManager();
    ~PoolManager();

    void push(AutoreleasePool* pool) { m_pools.push_back(pool); }
    void pop() { m_pools.pop_back(); }

    std::vector<AutoreleasePool*> m_pools;
};

} // namespace engine
