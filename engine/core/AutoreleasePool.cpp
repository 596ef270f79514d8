#include "engine/core/AutoreleasePool.h"

#include "engine/core/PoolManager.h"
#include "engine/core/Ref.h"

#include <utility>

namespace engine {

AutoreleasePool::AutoreleasePool(const std::string& name) : m_name(name) {
    m_managedObjects.reserve(150);
    PoolManager::getInstance()->push(this);
}

AutoreleasePool::~AutoreleasePool() {
    while (!m_managedObjects.empty())
        clear(); // what dies here may leave more behind, and there is no next frame
    PoolManager::getInstance()->pop();
}

void AutoreleasePool::addObject(Ref* object) {
    m_managedObjects.push_back(object);
}

void AutoreleasePool::clear() {
    const std::vector<Ref*> released = std::exchange(m_managedObjects, {});
    for (Ref* object : released)
        object->release();
}

} // namespace engine
