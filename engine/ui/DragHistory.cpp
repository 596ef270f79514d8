#include "engine/ui/DragHistory.h"

#include <algorithm>

namespace engine::ui {

void DragHistory::begin(std::int64_t time) {
    m_count = 0;
    m_lastTime = time;
}

void DragHistory::add(const Vec2& displacement, std::int64_t time) {
    m_steps[m_count % m_steps.size()] = {displacement, static_cast<float>(time - m_lastTime) / 1000};
    ++m_count;
    m_lastTime = time;
}

Vec2 DragHistory::computeVelocity() const {
    Step total;
    for (std::size_t i = 0; i < std::min(m_count, m_steps.size()); ++i) {
        total.displacement += m_steps[i].displacement;
        total.seconds += m_steps[i].seconds;
    }
    if (total.seconds <= 0 || total.seconds >= 0.5f)
        return {};
    return total.displacement / total.seconds;
}

} // namespace engine::ui
