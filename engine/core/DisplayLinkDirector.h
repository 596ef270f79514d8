#pragma once

#include "engine/core/Director.h"

namespace engine {

/// The director of a program whose host calls the main loop at a steady interval.
class DisplayLinkDirector : public Director {
public:
    void mainLoop() override;
    void startAnimation() override;
    void stopAnimation() override;
    void setAnimationInterval(float seconds) override;

private:
    bool m_invalid = false; // the animation is stopped
};

} // namespace engine
