#pragma once

#include "engine/network/HttpResult.h"

#include <chrono>
#include <functional>
#include <string>
#include <utility>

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

    /// For a transfer that another thread may end: the function is asked ten times a second, on the transfer's own
    /// thread, and breaks it off with true.
    void setStopCondition(std::function<bool()> isStopped) { m_isStopped = std::move(isStopped); }

    /// For signed uploads: what they say of their contents is sent as it is, and a redirection is the answer.
    void keepRequestsUnchanged() { m_keepsRequests = true; }

    HttpResult perform(const HttpRequest& request) const;

private:
    std::chrono::seconds m_timeout;
    std::string m_sslFile;
    std::function<bool()> m_isStopped;
    bool m_keepsRequests = false;
};

} // namespace engine::network
