#include "app/net/ServiceNotices.h"

#include "app/foundation/JsonHelpers.h"
#include "app/net/AccountData.h"
#include "app/net/ConnectionValues.h"
#include "app/net/LinuxNetMgr.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <utility>

namespace {

/// A connection that has lived on for so long has brought what was sent, even if the service doesn't answer.
constexpr std::chrono::seconds ANSWER_TIME{60};

/// More than a hub's cameras notice in an hour without a connection.
constexpr std::size_t MOST_NOTICES = 1000;

} // namespace

void ServiceNotices::add(Notice notice) {
    const std::lock_guard lock(m_mutex);
    if (m_notices.size() >= MOST_NOTICES) {
        engine::log("Too many notices wait for the service: the oldest is lost");
        m_notices.pop_front();
    }
    m_notices.push_back({std::move(notice), NOT_SENT, {}});
    sendWaiting();
}

void ServiceNotices::dropOutdated() {
    for (auto sent = m_notices.begin(); sent != m_notices.end();) {
        const Notice& notice = sent->notice;
        const auto isSame = [&notice](const Sent& later) {
            return later.notice.command == notice.command && later.notice.body == notice.body;
        };
        const bool isOutdated = notice.expiry && sent->question == NOT_SENT &&
                                (engine::Clock::getInstance().steadyNow() > *notice.expiry ||
                                 std::any_of(sent + 1, m_notices.end(), isSame));
        sent = isOutdated ? m_notices.erase(sent) : sent + 1;
    }
}

void ServiceNotices::sendWaiting() {
    dropOutdated();
    if (!LinuxNetMgr::getInstance()->isLoggedIn())
        return;
    const int session = AccountData::getInstance()->getSessionNumber();
    std::erase_if(m_notices, [session](const Sent& sent) { return sent.notice.session != session; });
    const auto first = std::ranges::find(m_notices, NOT_SENT, &Sent::question);
    for (auto waiting = first; waiting != m_notices.end(); ++waiting) {
        const Notice& notice = waiting->notice;
        if (!LinuxNetMgr::getInstance()->sendFrame(notice.command, FRAME_REQUEST, notice.body, notice.encryption,
                                                   SERVER_ADDR_ID))
            return;
    }
    const int question = first == m_notices.end() ? NOT_SENT : ask();
    for (auto waiting = first; waiting != m_notices.end(); ++waiting) {
        waiting->question = question;
        waiting->time = Clock::now();
    }
}

int ServiceNotices::ask() {
    MYJson::Value body;
    body["addrId"] = getClientAddrId();
    int question = NOT_SENT;
    const bool isSent = LinuxNetMgr::getInstance()->sendFrame(FrameCommand::CONNECTION_STATE, FRAME_REQUEST,
                                                              jsonToString(body), FRAME_AES, SERVER_ADDR_ID, &question);
    return isSent ? question : NOT_SENT;
}

bool ServiceNotices::confirm(int connection) {
    std::unique_lock lock(m_mutex);
    const int question = m_isStopped || connection != m_connection ? NOT_SENT : ask();
    if (question == NOT_SENT)
        return false;
    const Answer& answer = m_answers[question] = Answer::AWAITED;
    m_changed.wait_for(lock, ANSWER_TIME, [&] { return m_isStopped || answer != Answer::AWAITED; });
    return m_answers.extract(question).mapped() != Answer::LOST;
}

void ServiceNotices::onSignedIn() {
    const std::lock_guard lock(m_mutex);
    sendWaiting();
}

void ServiceNotices::onClosed() {
    const std::lock_guard lock(m_mutex);
    ++m_connection;
    std::erase_if(m_notices,
                  [](const Sent& sent) { return sent.question != NOT_SENT && Clock::now() - sent.time > ANSWER_TIME; });
    for (Sent& sent : m_notices)
        sent.question = NOT_SENT;
    for (auto& [question, answer] : m_answers)
        if (answer == Answer::AWAITED)
            answer = Answer::LOST;
    m_changed.notify_all();
}

bool ServiceNotices::takeAnswer(int question) {
    const std::lock_guard lock(m_mutex);
    if (const auto waiting = m_answers.find(question); waiting != m_answers.end()) {
        waiting->second = Answer::HERE;
        m_changed.notify_all();
        return true;
    }
    return std::erase_if(m_notices, [question](const Sent& sent) { return sent.question == question; }) > 0;
}

void ServiceNotices::stop() {
    const std::lock_guard lock(m_mutex);
    m_isStopped = true;
    m_changed.notify_all();
}
