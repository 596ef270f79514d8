#include "app/shell/platform/DoorbellCall.h"
#include "app/ui/Pages.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/StringHelpers.h"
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
constexpr float PLACE_PERIOD = 0.25f;
constexpr char PLACE[] = "place";

/// Empty until the service has told which cameras there are.
std::string callersPlace() {
    return AccountData::getInstance()->getCameraById(LastCameraId).name;
}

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
    LastCameraId = textToInt(jsonText(jsonMember(stringToJson(payload), "aps"), "c"));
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
    if (!m_hasCall || m_isRinging) // whoever rings now is another one, and still waits
        return;
    log("Door bell: the call ends");
    m_hasCall = false;
    CallAnswered = false;
    LastCameraId = 0;
}

void DoorbellCall::startRinging() {
    if (!m_screen)
        return;
    m_isRinging = true;
    m_screen->showIncomingCall(CALLER, callersPlace(), LastCameraId);
    Scheduler* scheduler = Director::getInstance()->getScheduler();
    if (callersPlace().empty()) // the call may have started the program
        scheduler->schedule([this](float) { showPlace(); }, this, PLACE_PERIOD, false, PLACE);
    scheduler->schedule(
        [this](float) {
            log("Door bell: nobody answers");
            stopRinging();
        },
        this, 0, 0, RING_SECONDS, false, RING_END);
}

void DoorbellCall::showPlace() {
    const std::string place = callersPlace();
    if (place.empty())
        return;
    Director::getInstance()->getScheduler()->unschedule(PLACE, this);
    m_screen->showIncomingCall(CALLER, place, LastCameraId);
}

void DoorbellCall::stopRinging() {
    if (!m_isRinging)
        return;
    m_isRinging = false;
    m_screen->hide();
    if (Director* director = Director::getInstanceIfExists())
        for (const char* timer : {RING_END, PLACE})
            director->getScheduler()->unschedule(timer, this);
}
