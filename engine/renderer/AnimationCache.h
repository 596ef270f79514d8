#pragma once

#include "engine/core/Ref.h"
#include "engine/core/RefPtr.h"

#include <string>
#include <unordered_map>

namespace engine {

class Animation;

/// Animations by name. Main thread only.
class AnimationCache : public Ref {
public:
    static AnimationCache* getInstance();
    static void destroyInstance();

    ~AnimationCache() override;

    void addAnimation(Animation* animation, const std::string& name);
    /// Null when there is none.
    Animation* getAnimation(const std::string& name) const;

private:
    std::unordered_map<std::string, RefPtr<Animation>> m_animations;
};

} // namespace engine
