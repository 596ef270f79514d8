#include "engine/renderer/AnimationCache.h"

#include "engine/renderer/Animation.h"

namespace engine {

namespace {

RefPtr<AnimationCache> s_instance;

} // namespace

AnimationCache* AnimationCache::getInstance() {
    if (!s_instance)
        s_instance = makeRef<AnimationCache>();
    return s_instance.get();
}

void AnimationCache::destroyInstance() {
    s_instance = nullptr;
}

AnimationCache::~AnimationCache() = default;

void AnimationCache::addAnimation(Animation* animation, const std::string& name) {
    m_animations[name] = animation;
}

Animation* AnimationCache::getAnimation(const std::string& name) const {
    const auto found = m_animations.find(name);
    return found == m_animations.end() ? nullptr : found->second.get();
}

} // namespace engine
