#include "engine/platform/headless/HeadlessHost.h"

#include <chrono>

namespace engine {

void HeadlessHost::startTicks(int refreshesPerTick, void (*onTick)()) {
    m_onTick = onTick;
    m_refreshesPerTick = m_refreshesToTick = refreshesPerTick;
}

void HeadlessHost::stopTicks() {
    m_onTick = nullptr;
}

bool HeadlessHost::openURL(const std::string& url) {
    if (url.find("://") == std::string::npos)
        return false;
    m_openedURLs.push_back(url);
    return true;
}

void HeadlessHost::refresh(int times) {
    for (int i = 0; i < times; ++i) {
        m_clock.advance(std::chrono::microseconds(1'000'000 / 60));
        if (m_onTick && --m_refreshesToTick == 0) {
            m_refreshesToTick = m_refreshesPerTick;
            m_onTick();
        }
    }
}

void HeadlessHost::sleep() {
    machineWillSleep();
}

void HeadlessHost::wake() {
    machineHasWoken();
}

} // namespace engine
