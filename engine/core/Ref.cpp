#include "engine/core/Ref.h"

#include "engine/core/AutoreleasePool.h"
#include "engine/core/PoolManager.h"

#include <atomic>

namespace engine {

namespace {

// Atomic, because loading threads make objects too before they hand them over.
std::atomic<std::uint32_t> s_lastId = 0;

} // namespace

Ref::Ref() : m_id(s_lastId.fetch_add(1, std::memory_order_relaxed) + 1) {}

Ref::~Ref() = default;

Ref* Ref::autorelease() {
    PoolManager::getInstance()->getCurrentPool()->addObject(this);
    return this;
}

} // namespace engine
