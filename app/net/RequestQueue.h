#pragma once

#include "app/net/FrameFormat.h"

#include <cstdint>
#include <deque>
#include <string>

/// A frame that waits until the connection can carry it.
struct ServerRequest {
    FrameCommand command = FrameCommand::NET_ERROR;
    FrameType type = FRAME_REQUEST;
    std::string body;
    FrameEncryption encryption = FRAME_PLAIN;
    int destination = 0;
    std::int64_t queuedAt = 0; // seconds, by the queue's clock
};

/// Requests to the servers, the oldest first.
class RequestQueue {
public:
    void add(ServerRequest request) { m_requests.push_back(std::move(request)); }
    void clear() { m_requests.clear(); }
    void drop(FrameCommand command) {
        std::erase_if(m_requests, [command](const ServerRequest& request) { return request.command == command; });
    }
    void drop(FrameCommand command, const std::string& body) {
        std::erase_if(m_requests,
                      [&](const ServerRequest& request) { return request.command == command && request.body == body; });
    }
    bool contains(FrameCommand command) const;
    bool isEmpty() const { return m_requests.empty(); }
    const ServerRequest& front() const { return m_requests.front(); }
    ServerRequest takeFront();

    /// Drops the oldest request if it has waited too long.
    void dropExpired(std::int64_t now);

private:
    std::deque<ServerRequest> m_requests;
};
