#include "engine/core/DisplayLinkDirector.h"

#include "engine/core/AutoreleasePool.h"
#include "engine/core/PoolManager.h"
#include "engine/platform/Application.h"

#include <utility>

namespace engine {

void DisplayLinkDirector::mainLoop() {
    if (m_purgeRequested) {
        purgeDirector(); // destroys this object
        return;
    }
    if (m_invalid)
        return;
    drawScene();
    PoolManager::getInstance()->getCurrentPool()->clear();
}

void DisplayLinkDirector::startAnimation() {
    m_lastUpdate = Clock::getInstance().steadyNow();
    m_invalid = false;
    m_nextDeltaTimeZero = true;
    if (Application* application = Application::getInstance())
        application->setAnimationInterval(m_animationInterval);
}

void DisplayLinkDirector::stopAnimation() {
    m_invalid = true;
}

void DisplayLinkDirector::setAnimationInterval(float seconds) {
    m_animationInterval = seconds;
    if (!m_invalid) {
        stopAnimation();
        startAnimation();
    }
}

} // namespace engine
