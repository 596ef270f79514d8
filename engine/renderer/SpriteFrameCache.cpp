#include "engine/renderer/SpriteFrameCache.h"

#include "engine/renderer/SpriteFrame.h"

namespace engine {

namespace {

RefPtr<SpriteFrameCache> s_instance;

} // namespace

SpriteFrameCache* SpriteFrameCache::getInstance() {
    if (!s_instance)
        s_instance = makeRef<SpriteFrameCache>();
    return s_instance.get();
}

void SpriteFrameCache::destroyInstance() {
    s_instance = nullptr;
}

SpriteFrameCache::~SpriteFrameCache() = default;

void SpriteFrameCache::addSpriteFrame(SpriteFrame* frame, const std::string& name) {
    m_spriteFrames[name] = frame;
}

SpriteFrame* SpriteFrameCache::getSpriteFrameByName(const std::string& name) const {
    if (SpriteFrame* frame = find(name))
        return frame;
    const auto alias = m_aliases.find(name);
    return alias == m_aliases.end() ? nullptr : find(alias->second);
}

SpriteFrame* SpriteFrameCache::find(const std::string& name) const {
    const auto found = m_spriteFrames.find(name);
    return found == m_spriteFrames.end() ? nullptr : found->second.get();
}

} // namespace engine
