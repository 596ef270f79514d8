#include "app/net/RelayPage.h"

#include "app/net/AccountData.h"

#include <utility>

void RelayPageHolder::set(RelayPage* page) {
    const std::lock_guard lock(m_mutex);
    m_page = page;
}

bool RelayPageHolder::call(const Call& function) {
    const std::lock_guard lock(m_mutex);
    if (m_page)
        function(*m_page);
    return m_page != nullptr;
}

bool RelayPageHolder::callFor(int cameraId, const Call& function) {
    const std::lock_guard lock(m_mutex);
    if (!m_page || m_page->getCameraId() != cameraId)
        return false;
    function(*m_page);
    return true;
}

void RelayPageHolder::post(Call function) {
    // Without the lock, as the page may register anew in the call.
    const auto callPage = [this, function = std::move(function)] {
        if (m_page)
            function(*m_page);
    };
    AccountData::getInstance()->setTimeout("RelayPage", callPage, 0);
}
