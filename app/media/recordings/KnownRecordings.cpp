#include "app/media/recordings/KnownRecordings.h"

#include <algorithm>
#include <utility>

std::shared_ptr<const KnownRecordings::Recording> KnownRecordings::find(const std::string& url) const {
    const auto found = std::ranges::find_if(m_recordings, [&url](const auto& known) { return known->url == url; });
    return found == m_recordings.end() ? nullptr : *found;
}

void KnownRecordings::add(std::shared_ptr<const Recording> recording) {
    constexpr std::size_t CAPACITY = 120; // of a minute each: what the page's slider covers
    m_recordings.push_front(std::move(recording));
    if (m_recordings.size() > CAPACITY)
        m_recordings.pop_back();
}
