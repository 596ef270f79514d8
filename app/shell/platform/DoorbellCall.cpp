#include "app/shell/platform/DoorbellCall.h"
#include "app/ui/Pages.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/net/AccountData.h"
#include "app/shell/platform/CallScreen.h"
#include "app/ui/GlobalMethod.h"
#include "engine/core/Director.h"
#include "engine/core/Log.h"
#include "engine/core/Scheduler.h"

using namespace engine;

namespace {

constexpr char CALLER[] = "Door Bell";
constexpr float RING_SECONDS = 30; // about as long as somebody waits at a door
constexpr char RING_END[] = "ring end";

} // namespace

DoorbellCall* DoorbellCall::getInstance() {
    static DoorbellCall instance;
    return &instance;
}

void DoorbellCall::setScreen(CallScreen* screen) {
    stopRinging();
    m_screen = screen;
}

void DoorbellCall::receivePush(const std::string& payload) {
    log("Door bell: a call");
    stopRinging();
    m_hasCall = true;
    CallAnswered = false; // that was the earlier call
    LastCameraId = jsonInt(jsonMember(stringToJson(payload), "aps"), "c");
    startRinging();
}

void DoorbellCall::answer(int cameraId) {
    log("Door bell: answered");
    stopRinging();
    m_hasCall = true;
    CallAnswered = true;
    LastCameraId = cameraId;
    if (AccountData::getInstance()->getUserId() > 0)
        openLastCamera();
}

void DoorbellCall::decline() {
    if (!m_isRinging)
        return;
    log("Door bell: declined");
    stopRinging();
}

void DoorbellCall::end() {
    if (!m_hasCall)
        return;
    log("Door bell: the call ends");
    stopRinging();
    m_hasCall = false;
    CallAnswered = false;
    LastCameraId = 0;
}

void DoorbellCall::startRinging() {
    if (!m_screen)
        return;
    m_isRinging = true;
    m_screen->showIncomingCall(CALLER, AccountData::getInstance()->getCameraById(LastCameraId).name, LastCameraId);
    Director::getInstance()->getScheduler()->schedule(
        [this](float) {
            log("Door bell: nobody answers");
            stopRinging();
        },
        this, 0, 0, RING_SECONDS, false, RING_END);
}

void DoorbellCall::stopRinging() {
    if (!m_isRinging)
        return;
    m_isRinging = false;
    m_screen->hide();
    if (Director* director = Director::getInstanceIfExists())
        director->getScheduler()->unschedule(RING_END, this);
}
