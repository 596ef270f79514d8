#pragma once

#include "engine/core/Ref.h"
#include "engine/core/RefPtr.h"

#include <vector>

namespace engine {

class SpriteFrame;

struct AnimationFrame {
    RefPtr<SpriteFrame> spriteFrame;
};

/// Sprite frames that follow each other.
class Animation : public Ref {
public:
    explicit Animation(std::vector<AnimationFrame> frames);
    ~Animation() override;

    const std::vector<AnimationFrame>& getFrames() const { return m_frames; }

private:
    std::vector<AnimationFrame> m_frames;
};

} // namespace engine
