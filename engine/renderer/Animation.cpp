#include "engine/renderer/Animation.h"

#include "engine/renderer/SpriteFrame.h"

#include <utility>

namespace engine {

Animation::Animation(std::vector<AnimationFrame> frames) : m_frames(std::move(frames)) {}

Animation::~Animation() = default;

} // namespace engine
