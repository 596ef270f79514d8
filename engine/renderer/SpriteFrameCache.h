#pragma once

#include "engine/core/Ref.h"
#include "engine/core/RefPtr.h"

#include <string>
#include <unordered_map>

namespace engine {

class SpriteFrame;

/// Sprite frames by name, for sprites that are told a name. Main thread only.
class SpriteFrameCache : public Ref {
public:
    static SpriteFrameCache* getInstance();
    static void destroyInstance();

    ~SpriteFrameCache() override;

    void addSpriteFrame(SpriteFrame* frame, const std::string& name);
    /// Another name for a frame; frames' own names come first.
    void addAlias(const std::string& alias, const std::string& name) { m_aliases[alias] = name; }
    /// Null when there is none.
    SpriteFrame* getSpriteFrameByName(const std::string& name) const;

private:
    SpriteFrame* find(const std::string& name) const;

    std::unordered_map<std::string, RefPtr<SpriteFrame>> m_spriteFrames;
    std::unordered_map<std::string, std::string> m_aliases;
};

} // namespace engine
