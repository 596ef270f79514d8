#include "app/shell/platform/CallScreenLinux.h"

#include "app/shell/platform/CallBar.h"
#include "app/shell/platform/DoorbellCall.h"
#include "engine/core/Director.h"
#include "engine/core/Scene.h"
#include "engine/core/Scheduler.h"

#include <utility>

using namespace engine;

namespace {

constexpr char RING_TONE[] = "doorbell.caf";
constexpr int Z_ORDER = 1000; // over every pop-up

/// Null when the running scene has a bar already, or there is no scene.
CallBar* addBar(const std::string& caller, const std::string& place, int cameraId) {
    Scene* scene = Director::getInstance()->getRunningScene();
    if (!scene || scene->getChildByName(CallBar::NAME))
        return nullptr;
    CallBar* bar = CallBar::create(
        caller, place, [cameraId] { DoorbellCall::getInstance()->answer(cameraId); },
        [] { DoorbellCall::getInstance()->decline(); });
    scene->addChild(bar, Z_ORDER);
    return bar;
}

} // namespace

CallScreenLinux::CallScreenLinux(std::unique_ptr<AudioOutput> output) : m_sound(std::move(output)) {}

CallScreenLinux::~CallScreenLinux() {
    CallScreenLinux::hide();
}

void CallScreenLinux::showIncomingCall(const std::string& caller, const std::string& place, int cameraId) {
    removeBar();
    CallBar* bar = addBar(caller, place, cameraId);
    if (bar && !m_isRinging)
        bar->slideIn();
    // A scene that takes over gets a bar of its own.
    Director::getInstance()->getScheduler()->schedulePerFrame([=](float) { addBar(caller, place, cameraId); }, this, 0,
                                                              false);
    if (!std::exchange(m_isRinging, true))
        m_sound.playLooped(RING_TONE);
}

void CallScreenLinux::hide() {
    m_isRinging = false;
    m_sound.stop();
    removeBar();
}

void CallScreenLinux::removeBar() {
    Director* director = Director::getInstanceIfExists();
    if (!director)
        return;
    director->getScheduler()->unscheduleUpdate(this);
    if (Scene* scene = director->getRunningScene())
        scene->removeChildByName(CallBar::NAME);
}
