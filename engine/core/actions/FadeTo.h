#pragma once

#include "engine/core/actions/ActionInterval.h"

#include <cstdint>

namespace engine {

class FadeTo : public ActionInterval {
public:
    /// An opacity of 255 is opaque.
    static FadeTo* create(float duration, std::uint8_t opacity);

    FadeTo* clone() const override;
    /// None: the opacity to go back to is known only once the action runs.
    FadeTo* reverse() const override { return nullptr; }

    void startWithTarget(Node* target) override;
    void update(float progress) override;

private:
    FadeTo(float duration, std::uint8_t opacity) : ActionInterval(duration), m_toOpacity(opacity) {}

    std::uint8_t m_toOpacity;
    std::uint8_t m_fromOpacity = 0;
};

} // namespace engine
