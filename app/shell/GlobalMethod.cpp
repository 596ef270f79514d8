#include "app/shell/GlobalMethod.h"

#include "app/shell/ScreenHost.h"

void GlobalMethod::refreshPart(const std::string& name) {
    if (ScreenHost* host = ScreenHost::getInstance())
        host->refreshPart(name);
}

std::string GlobalMethod::getMainTitle() {
    ScreenHost* host = ScreenHost::getInstance();
    return host ? host->getMainTitle() : std::string();
}

void GlobalMethod::goToLogin() {
    if (ScreenHost* host = ScreenHost::getInstance())
        host->goToLogin();
}

void GlobalMethod::autoLoginOrLogin() {
    if (ScreenHost* host = ScreenHost::getInstance())
        host->autoLoginOrLogin();
}
