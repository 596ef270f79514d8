#pragma once

#include "engine/platform/Host.h"
#include "engine/platform/headless/ManualClock.h"

#include <string>
#include <vector>

namespace engine {

/// A machine without a display, whose time passes only when it is told to.
class HeadlessHost : public Host {
public:
    void startTicks(int refreshesPerTick, void (*onTick)()) override;
    void stopTicks() override;
    /// Remembers what looks like an address and opens nothing.
    bool openURL(const std::string& url) override;
    void setKeepScreenOn(bool keepOn) override { m_keepsScreenOn = keepOn; }

    /// Lets the time of that many refreshes of the display pass, 1/60 s each, with the ticks that fall due.
    void refresh(int times = 1);

    /// What the program hears when the machine goes to sleep and wakes up.
    void sleep();
    void wake();

    ManualClock& clock() { return m_clock; }
    bool isTicking() const { return m_onTick != nullptr; }
    int getRefreshesPerTick() const { return m_refreshesPerTick; }
    bool keepsScreenOn() const { return m_keepsScreenOn; }
    const std::vector<std::string>& getOpenedURLs() const { return m_openedURLs; }

private:
    ManualClock m_clock;
    void (*m_onTick)() = nullptr;
    int m_refreshesPerTick = 0;
    int m_refreshesToTick = 0;
    bool m_keepsScreenOn = false;
    std::vector<std::string> m_openedURLs;
};

} // namespace engine
