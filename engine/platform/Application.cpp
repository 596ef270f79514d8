#include "engine/platform/Application.h"

#include "engine/core/PoolManager.h"

namespace engine {

namespace {
Application* s_application = nullptr;
}

Application* Application::getInstance() {
    return s_application;
}

Application::Application() {
    s_application = this;
}

Application::~Application() {
    PoolManager::destroyInstance();
    s_application = nullptr;
}

} // namespace engine
