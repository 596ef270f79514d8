#include "engine/core/PoolManager.h"

#include "engine/core/AutoreleasePool.h"

#include <utility>

namespace engine {

namespace {

PoolManager* s_instance = nullptr;

} // namespace

PoolManager* PoolManager::getInstance() {
    if (!s_instance) {
        s_instance = new PoolManager;
        new AutoreleasePool("engine autorelease pool"); // enters the stack by itself, which then owns it
    }
    return s_instance;
}

void PoolManager::destroyInstance() {
    // The pools still reach the manager while they end.
    delete s_instance;
    s_instance = nullptr;
}

PoolManager::PoolManager() {
    m_pools.reserve(10);
}

PoolManager::~PoolManager() {
    while (!m_pools.empty())
        delete m_pools.back();
}

} // namespace engine
