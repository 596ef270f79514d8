#pragma once

#include "app/net/WakeEvent.h"

#include <atomic>
#include <cstdint>
#include <memory>
#include <string>
#include <thread>

/// Part of a file on the account's storage.
struct RangeRequest {
    std::string path; // follows the storage's base address
    std::int64_t id = 0;
    std::string tag;            // comes back with the response
    std::int64_t firstByte = 0; // both included
    std::int64_t lastByte = 0;
    int longestSilence = 8; // seconds, after which the transfer is given up
};

struct RangeResponse {
    int status = 0;        // 0 when no answer came
    bool isSilent = false; // the host was, for so long that the transfer was given up
    std::int64_t id = 0;
    std::string tag;
    std::string header;
    std::string body; // whatever arrived
};

/// Gives the workers their requests. Called on the workers' threads.
class RangeRequestQueue {
public:
    /// The oldest request that no worker has taken; id 0 when there is none.
    virtual RangeRequest takeNextRangeRequest() = 0;
    virtual void finishRangeRequest(RangeResponse& response) = 0;
    /// The transfer of one that isn't wanted is broken off; its response still comes.
    virtual bool isWanted(std::int64_t /*id*/) { return true; }

protected:
    ~RangeRequestQueue() = default;
};

/// A worker that fetches ranges from one storage host, one after the other over the same connection.
class HttpKeepLiveClient {
public:
    using t_ResponseData = RangeResponse;

    /// The queue must outlive the worker.
    HttpKeepLiveClient(std::string baseAddress, RangeRequestQueue& queue);
    /// Breaks off a transfer; its response still reaches the queue.
    ~HttpKeepLiveClient();
    HttpKeepLiveClient(const HttpKeepLiveClient&) = delete;
    HttpKeepLiveClient& operator=(const HttpKeepLiveClient&) = delete;

    /// The queue has something new, or no longer wants something. Any thread.
    void wake();

private:
    struct Handles;

    void run();
    RangeResponse fetch(const RangeRequest& request);
    void perform(RangeResponse& response);

    const std::string m_baseAddress;
    RangeRequestQueue& m_queue;
    std::unique_ptr<Handles> m_handles;

    WakeEvent m_wake;
    std::atomic<bool> m_running = true;
    std::thread m_thread;
};
