#include "engine/platform/Host.h"

#include "engine/platform/Application.h"
#include "engine/platform/Device.h"
#include "engine/platform/SurfaceView.h"

#include <atomic>

namespace engine {

namespace {
Host* s_host = nullptr;
std::atomic<void (*)()> s_waker = nullptr;
} // namespace

Host* Host::getInstance() {
    return s_host;
}

Host::Host() {
    s_host = this;
    Device::setHost(this);
}

Host::~Host() {
    Device::setHost(nullptr);
    s_host = nullptr;
}

void Host::wake() {
    if (void (*const waker)() = s_waker)
        waker();
}

void Host::setWaker(void (*waker)()) {
    s_waker = waker;
}

void Host::machineWillSleep() {
    if (Application* application = Application::getInstance()) {
        SurfaceView::makeCurrentIfAny();
        application->applicationDidEnterBackground();
    }
}

void Host::machineHasWoken() {
    if (Application* application = Application::getInstance()) {
        SurfaceView::makeCurrentIfAny();
        application->applicationWillEnterForeground();
    }
}

} // namespace engine
