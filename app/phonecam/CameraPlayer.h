#pragma once

#include "engine/core/RefPtr.h"
#include "engine/ui/Layout.h"

#include <memory>

namespace engine {
class Sprite;
class Texture2D;
} // namespace engine

struct CameraPicture;

/// Fills its place with what this device's camera sees. Main thread only.
class CameraPlayer : public engine::ui::Layout {
public:
    enum class State {
        AWAKE,
        ASLEEP, // dark, though there is a picture
        OFF,
    };

    static CameraPlayer* create(const engine::Size& size);

    /// When it wakes it shows no old picture.
    void setState(State state);

    void onEnter() override;
    void update(float seconds) override;

private:
    bool init(const engine::Size& size);
    using Layout::init;
    void setTexture(engine::Texture2D* texture);

    engine::Sprite* m_sprite = nullptr; // a child
    engine::RefPtr<engine::Texture2D> m_placeholder;
    engine::RefPtr<engine::Texture2D> m_darkness;
    engine::RefPtr<engine::Texture2D> m_texture;
    std::shared_ptr<const CameraPicture> m_lastPicture;
    State m_state = State::AWAKE;
};
