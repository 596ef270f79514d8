#include "app/media/upload/PreRoll.h"

#include "app/media/upload/ClipBuffer.h"

#include <utility>

void PreRoll::endGroup(std::uint32_t nextTime) {
    if (!m_open)
        return;
    if (nextTime < m_open->time) {
        clear();
        return;
    }
    while (isFull()) {
        m_spare = std::move(m_groups.front().units);
        m_groups.pop_front();
    }
    m_groups.push_back(std::move(*m_open));
    m_open.reset();
}

void PreRoll::add(bool isKeyFrame, std::uint32_t time, std::string_view unit, std::int64_t now) {
    if (isKeyFrame) {
        m_spare.clear();
        m_open = Group{std::move(m_spare), time, unit.size(), now, now};
    }
    if (!m_open)
        return;
    m_open->latest = now;
    // A group that fits into no clip is of no use.
    if (m_open->units.size() + unit.size() > ClipBuffer::MOST_BYTES)
        m_open.reset();
    else
        m_open->units += unit;
}

void PreRoll::clear() {
    m_groups.clear();
    m_open.reset();
}

std::size_t PreRoll::getSize() const {
    std::size_t size = 0;
    for (const Group& group : m_groups)
        size += group.units.size();
    return size;
}

bool PreRoll::isFull() const {
    constexpr std::uint32_t ENOUGH_TIME = 16'000; // milliseconds; as an event, whose recording needs the line next
    if (m_groups.size() < 2)                      // one alone may have begun just before the movement
        return false;
    return m_groups.size() == GROUP_COUNT || getSize() > ClipBuffer::ENOUGH_BYTES ||
           m_groups.back().time - m_groups.front().time >= ENOUGH_TIME;
}

void PreRoll::moveTo(ClipBuffer& clip) {
    if (m_open)
        m_groups.push_back(std::move(*m_open));
    std::size_t size = getSize();
    for (; size > ClipBuffer::MOST_BYTES; m_groups.pop_front())
        size -= m_groups.front().units.size();
    for (const Group& group : m_groups)
        clip.addGroup(group.time, group.units, group.keyFrameSize, group.arrival, group.latest);
    clear();
}
