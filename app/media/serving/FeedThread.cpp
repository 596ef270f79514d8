#include "app/media/serving/FeedThread.h"

#include <utility>

bool FeedThread::start(std::function<void()> work) {
    if (m_isRunning)
        return false;
    stop();
    m_stop.clear();
    m_isWanted = m_isRunning = true;
    m_thread = std::thread([this, work = std::move(work)] {
        work();
        m_isRunning = false;
    });
    return true;
}

void FeedThread::askToStop() {
    m_isWanted = false;
    m_stop.set();
}

void FeedThread::stop() {
    askToStop();
    if (m_thread.joinable())
        m_thread.join();
}
