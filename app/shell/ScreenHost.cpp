#include "app/shell/ScreenHost.h"

namespace {
ScreenHost* g_host = nullptr;
}

ScreenHost* ScreenHost::getInstance() {
    return g_host;
}

void ScreenHost::setInstance(ScreenHost* host) {
    g_host = host;
}
