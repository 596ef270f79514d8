#include "app/media/capture/detection/DetectReport.h"

#include "app/net/AccountData.h"
#include "app/net/LinuxNetMgr.h"
#include "engine/core/Director.h"
#include "engine/core/Scheduler.h"
#include "engine/platform/Clock.h"

DetectReport* DetectReport::getInstance() {
    static auto* const instance = new DetectReport;
    return instance;
}

void DetectReport::setMotion(bool isMoving) {
    change(m_video, isMoving, MOTION, AccountData::getInstance()->getOwnCamera().parameters.detectsMotion);
}

void DetectReport::setPeople(bool areThere) {
    change(m_video, areThere, PEOPLE, AccountData::getInstance()->getOwnCamera().parameters.detectsMotion);
}

void DetectReport::setSound(bool isLoud) {
    change(m_sound, isLoud, SOUND, AccountData::getInstance()->getOwnCamera().parameters.detectsSound);
}

void DetectReport::change(std::atomic<bool>& state, bool isOn, Event event, bool isWanted) {
    if (!AccountData::getInstance()->getOwnCamera().isOn())
        return;
    const bool isNoticed = isOn && isWanted;
    if (state.exchange(isNoticed) == isNoticed || !isNoticed)
        return;
    engine::Director::getInstance()->getScheduler()->performOnMainThread([this, event] {
        if (m_listener)
            m_listener(event);
    });
    // An event carries no time: a late one would raise an alarm in a home that was armed since.
    constexpr std::chrono::minutes LIFETIME{1};
    LinuxNetMgr::getInstance()->getNotices().add(
        {FrameCommand::EVENT_PRODUCE, "{\"type\":" + std::to_string(event) + "}", FRAME_AES,
         AccountData::getInstance()->getSessionNumber(), engine::Clock::getInstance().steadyNow() + LIFETIME});
}
