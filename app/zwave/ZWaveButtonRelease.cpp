#include "app/zwave/ZWaveButtonRelease.h"

#include "app/net/AccountData.h"
#include "app/net/LinuxNetMgr.h"
#include "engine/core/Director.h"
#include "engine/core/Scheduler.h"

#include <algorithm>

namespace {
constexpr float RETRY_SECONDS = 5;
constexpr float LIMIT_SECONDS = 120; // a hub that is silent for so long has lost its devices too
constexpr float INTERVAL = 0.1f;
} // namespace

ZWaveButtonRelease* ZWaveButtonRelease::getInstance() {
    static auto* const instance = new ZWaveButtonRelease;
    return instance;
}

ZWaveButtonRelease::ZWaveButtonRelease() {
    ovq::EventCustonListenerManager::getInstance()->addListener(this);
    engine::Director::getInstance()->getScheduler()->schedule([this](float seconds) { update(seconds); }, this,
                                                              INTERVAL, false, "ZWaveButtonRelease");
}

void ZWaveButtonRelease::send(unsigned addrId, const std::string& body) {
    Release& release = m_releases.emplace_back();
    release.addrId = addrId;
    release.accountId = AccountData::getInstance()->getAccountId();
    release.body = body;
    tryToSend(release);
}

void ZWaveButtonRelease::tryToSend(Release& release) {
    LinuxNetMgr* connection = LinuxNetMgr::getInstance();
    // Before it knows who asks, the server refuses.
    int sequence = 0;
    const bool isSent =
        connection->isLoggedIn() && connection->sendFrame(FrameCommand::ZWAVE_SET_VALUE, FRAME_REQUEST, release.body,
                                                          FRAME_AES, static_cast<int>(release.addrId), &sequence);
    if (isSent)
        release.sequences.push_back(sequence);
    else
        release.sequences.clear(); // no answer comes to those on another connection
    release.untilNextTry = isSent ? RETRY_SECONDS : 0;
}

void ZWaveButtonRelease::update(float seconds) {
    const int accountId = AccountData::getInstance()->getAccountId();
    std::erase_if(m_releases, [accountId](const Release& release) {
        return release.age > LIMIT_SECONDS || release.accountId != accountId;
    });
    for (Release& release : m_releases) {
        release.age += seconds;
        release.untilNextTry -= seconds;
        if (release.untilNextTry <= 0 || !LinuxNetMgr::getInstance()->isLoggedIn())
            tryToSend(release);
    }
}

void ZWaveButtonRelease::onServerFrameEvent(EventCustonServerFrame* frame) {
    if (frame->getCommand() != FrameCommand::ZWAVE_SET_VALUE || frame->getType() != FRAME_REPLY)
        return;
    // Of a hub that counts for itself, the first reply may still be that to the press.
    const auto isAnswered = [](int sequence) {
        return !LinuxNetMgr::getInstance()->isWaiting(FrameCommand::ZWAVE_SET_VALUE, sequence);
    };
    std::erase_if(m_releases,
                  [&](const Release& release) { return std::ranges::any_of(release.sequences, isAnswered); });
}
