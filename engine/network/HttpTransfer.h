#pragma once

#include "engine/network/HttpResult.h"

#include <chrono>
#include <string>

namespace engine::network {

class HttpRequest;

/// Carries out requests on the calling thread, which waits for the end. Keeps no cookies and no cache.
///
/// A GET or POST follows redirections, and the result is that of the last answer. PUT and DELETE get the redirection
/// itself as their answer.
class HttpTransfer {
public:
    /// The time-out counts for the connection, and then for every silence; it doesn't limit the whole transfer.
    explicit HttpTransfer(std::chrono::seconds timeout) : m_timeout(timeout) {}

    /// A PEM file of authorities to trust besides the system's.
    void setSslFile(const std::string& path) { m_sslFile = path; }

    HttpResult perform(const HttpRequest& request) const;

private:
    std::chrono::seconds m_timeout;
    std::string m_sslFile;
};

} // namespace engine::network
