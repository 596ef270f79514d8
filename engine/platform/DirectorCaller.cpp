#include "engine/platform/DirectorCaller.h"

#include "engine/core/Director.h"
#include "engine/platform/Host.h"
#include "engine/platform/SurfaceView.h"

#include <algorithm>
#include <memory>

namespace engine {

namespace {
std::unique_ptr<DirectorCaller> s_sharedDirectorCaller;
}

DirectorCaller* DirectorCaller::sharedDirectorCaller() {
    if (!s_sharedDirectorCaller)
        s_sharedDirectorCaller.reset(new DirectorCaller);
    return s_sharedDirectorCaller.get();
}

void DirectorCaller::destroy() {
    if (s_sharedDirectorCaller) {
        s_sharedDirectorCaller->stopMainLoop();
        s_sharedDirectorCaller.reset();
    }
}

void DirectorCaller::startMainLoop() {
    if (Host* host = Host::getInstance())
        host->startTicks(m_interval, doCaller);
}

void DirectorCaller::stopMainLoop() {
    if (Host* host = Host::getInstance())
        host->stopTicks();
}

void DirectorCaller::setAnimationInterval(double seconds) {
    m_interval = std::max(1, static_cast<int>(seconds * 60.0));
    startMainLoop();
}

void DirectorCaller::doCaller() {
    SurfaceView::makeCurrentIfAny();
    Director::getInstance()->mainLoop(); // may end the engine, and this object with it
    if (const Director* director = Director::getInstanceIfExists())
        Host::getInstance()->restFor(director->getRestTime());
}

} // namespace engine
