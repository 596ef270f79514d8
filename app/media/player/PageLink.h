#pragma once

#include <mutex>
#include <stop_token>

class PlayerPage;

/// The player's way to its page, which the page may cut at any moment. To cut it stops the player.
class PageLink {
public:
    explicit PageLink(PlayerPage& page) : m_page(&page) {}

    /// Any thread. Waits for the end of a present call, which the stop hastens.
    void cut() {
        m_stop.request_stop();
        const std::lock_guard lock(m_mutex);
        m_page = nullptr;
    }

    /// Requested as soon as the page goes: everything in the player that waits listens to it.
    std::stop_token getStop() const { return m_stop.get_token(); }

    /// Does nothing without a page.
    template <typename Function>
    void call(const Function& function) {
        const std::lock_guard lock(m_mutex);
        if (m_page)
            function(*m_page);
    }

private:
    std::stop_source m_stop;
    std::mutex m_mutex;
    PlayerPage* m_page; // guarded by m_mutex
};
