#include "app/net/ClientDelegate.h"

#include <atomic>

namespace {
ClientDelegate g_nobody;
std::atomic<ClientDelegate*> g_delegate = &g_nobody;
} // namespace

ClientDelegate* ClientDelegate::getInstance() {
    return g_delegate;
}

void ClientDelegate::setInstance(ClientDelegate* delegate) {
    g_delegate = delegate ? delegate : &g_nobody;
}
