#pragma once

#include "engine/core/RefPtr.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <vector>

namespace engine {

class Scheduler;

} // namespace engine

namespace engine::network {

class HttpRequest;
class HttpResponse;

/// Carries out HTTP requests in the background and answers on the main thread, with the frames of the director; so
/// nothing is answered while that is paused. Main thread only.
class HttpClient {
public:
    /// The client lives until the process ends, for its threads can't be stopped.
    static HttpClient* getInstance();

    HttpClient(const HttpClient&) = delete;
    HttpClient& operator=(const HttpClient&) = delete;

    /// Requests sent this way are carried out one after the other and answered in the same order.
    void send(HttpRequest* request);
    /// Carries the request out at once, beside all others.
    void sendImmediate(HttpRequest* request);

    /// The director's end: what was sent so far gets no answer any more.
    static void dropRequests();

private:
    struct Exchange {
        RefPtr<HttpResponse> response;
        unsigned int engineRun = 0;
    };

    HttpClient() = default;
    ~HttpClient() = delete;

    Exchange beginExchange(HttpRequest* request);
    void startNetworkThread();
    [[noreturn]] void runQueue();
    void carryOut(Exchange exchange);
    void answerNext();

    bool m_networkThreadStarted = false;

    // References are counted by the main thread alone: it makes each exchange and releases it, and the threads in
    // between only move it on.
    std::mutex m_mutex; // guards all that follows
    std::condition_variable m_requestQueued;
    std::deque<Exchange> m_requests;
    std::deque<RefPtr<HttpResponse>> m_responses;
    std::vector<RefPtr<HttpResponse>> m_dropped; // ended after the director did
    RefPtr<Scheduler> m_scheduler;               // null while there is no director
    unsigned int m_engineRun = 0;                // counts the directors under which something was sent
};

} // namespace engine::network
