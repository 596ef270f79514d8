#include "app/net/hub/FtpServer.h"

int FtpServer::start(const std::string& address, int /*port*/, int /*ipv6*/) {
    const std::lock_guard lock(m_addressMutex);
    m_address = address;
    return -1;
}

void FtpServer::stop() {}

std::string FtpServer::getAddress() const {
    const std::lock_guard lock(m_addressMutex);
    return m_address;
}
