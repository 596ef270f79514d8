#include "app/media/serving/RelayClient.h"

#include <utility>

void RelayClient::startSending(Work send) {
    m_thread.start([this, send = std::move(send)] {
        ViewerRelay::waitForConnection(m_thread);
        if (m_thread.isWanted())
            send(m_relay, m_thread);
    });
}

void RelayClient::setViewerWanted(bool isWanted) {
    keepAlive();
    if (isWanted)
        m_relay.repeatHeader();
    else
        m_thread.askToStop();
}

void RelayClient::stop() {
    if (!isRunning())
        return;
    m_thread.askToStop();
    m_relay.sendEnd();
}

bool RelayClient::update(float dt) {
    constexpr float LONGEST_SILENCE = 20;
    if (!isRunning())
        return false;
    m_silence += dt;
    const bool hasVanished = m_silence > LONGEST_SILENCE;
    if (hasVanished || isFinished())
        stop();
    return hasVanished;
}
