#include "app/net/account/NamedTimeouts.h"

#include <algorithm>
#include <mutex>
#include <utility>

void NamedTimeouts::set(const std::string& name, std::function<void()> function, float seconds) {
    const std::lock_guard lock(m_lock);
    m_entries.push_back({name, std::move(function), seconds, false});
}

void NamedTimeouts::cancel(const std::string& name) {
    const std::lock_guard lock(m_lock);
    const auto entry =
        std::find_if(m_entries.begin(), m_entries.end(), [&](const Entry& each) { return each.name == name; });
    if (entry != m_entries.end())
        m_entries.erase(entry);
}

void NamedTimeouts::update(float dt) {
    {
        const std::lock_guard lock(m_lock);
        for (Entry& entry : m_entries) {
            entry.secondsLeft -= dt;
            entry.isDue = entry.secondsLeft < 0;
        }
    }
    // One by one, for each function may cancel the next.
    while (const std::function<void()> function = takeDue())
        function();
}

std::function<void()> NamedTimeouts::takeDue() {
    const std::lock_guard lock(m_lock);
    const auto entry = std::find_if(m_entries.begin(), m_entries.end(), [](const Entry& each) { return each.isDue; });
    if (entry == m_entries.end())
        return nullptr;
    std::function<void()> function = std::move(entry->function);
    m_entries.erase(entry);
    return function;
}
