#include "app/media/capture/source/NightLight.h"

#include <cstdint>
#include <filesystem>
#include <fstream>

extern "C" {
#include <libavutil/frame.h>
}

using namespace std::chrono_literals;

namespace {

bool isDark(const AVFrame& picture) {
    constexpr int STEP = 8; // a few pixels tell enough
    constexpr std::int64_t DARK = 30;
    std::int64_t sum = 0;
    std::int64_t count = 0;
    for (int y = 0; y < picture.height; y += STEP)
        for (int x = 0; x < picture.width; x += STEP, ++count)
            sum += picture.data[0][y * picture.linesize[0] + x];
    return sum < DARK * count;
}

} // namespace

NightLight::NightLight(const std::string& folder) {
    std::error_code error;
    for (const auto& entry : std::filesystem::directory_iterator(folder, error)) {
        const std::string name = entry.path().filename();
        if (name.find("flash") != std::string::npos || name.find("torch") != std::string::npos)
            m_path = entry.path() / "brightness";
    }
}

bool NightLight::isOn() const {
    int brightness = 0;
    return std::ifstream(m_path) >> brightness && brightness > 0;
}

void NightLight::turn(bool isOn) {
    if (isThere() && isOn != this->isOn())
        std::ofstream(m_path) << (isOn ? 1 : 0);
}

void NightLight::setAutomatic(bool isAutomatic) {
    if (m_isAutomatic.exchange(isAutomatic) && !isAutomatic)
        turn(false);
}

bool NightLight::follow(const AVFrame& picture) {
    if (!m_isAutomatic || !isThere())
        return true;
    const auto now = std::chrono::steady_clock::now();
    const bool isNeeded = isDark(picture);
    // With the light on it's never dark, so it stays on for a while.
    const bool mayTurnOff = !m_lastSwitch || now - *m_lastSwitch > 15min;
    if (isNeeded != isOn() && (isNeeded || mayTurnOff)) {
        turn(isNeeded);
        m_lastSwitch = now;
    }
    return !m_lastSwitch || now - *m_lastSwitch > 1s;
}
