#include "engine/ui/DragHistory.h"

#include <algorithm>

namespace engine::ui {

namespace {

constexpr float LAST_MOMENT = 0.15f; // seconds; on a slow screen the release is handled a picture later

} // namespace

void DragHistory::begin(std::int64_t time) {
    m_count = 0;
    m_lastTime = time;
}

void DragHistory::add(const Vec2& displacement, std::int64_t time) {
    m_steps[m_count % m_steps.size()] = {displacement, static_cast<float>(time - m_lastTime) / 1000};
    ++m_count;
    m_lastTime = time;
}

Vec2 DragHistory::computeVelocity(std::int64_t time) const {
    const float rest = static_cast<float>(time - m_lastTime) / 1000;
    Step total;
    for (std::size_t i = 1; i <= std::min(m_count, m_steps.size()) && rest + total.seconds < LAST_MOMENT; ++i) {
        const Step& step = m_steps[(m_count - i) % m_steps.size()];
        total.displacement += step.displacement;
        total.seconds += step.seconds;
    }
    if (total.seconds <= 0 || total.seconds >= 0.5f)
        return {};
    return total.displacement / total.seconds;
}

} // namespace engine::ui
