#include "engine/network/HttpClient.h"

#include "engine/core/Director.h"
#include "engine/core/Scheduler.h"
#include "engine/network/HttpRequest.h"
#include "engine/network/HttpResponse.h"
#include "engine/network/HttpTransfer.h"

#include <chrono>
#include <thread>
#include <utility>

namespace engine::network {

namespace {

constexpr std::chrono::seconds TIMEOUT(30);

HttpClient* s_client = nullptr;

} // namespace

HttpClient* HttpClient::getInstance() {
    if (!s_client)
        s_client = new HttpClient;
    return s_client;
}

void HttpClient::send(HttpRequest* request) {
    startNetworkThread();
    if (!request)
        return;
    Exchange exchange = beginExchange(request);
    {
        std::lock_guard lock(m_mutex);
        m_requests.push_back(std::move(exchange));
    }
    m_requestQueued.notify_one();
}

void HttpClient::sendImmediate(HttpRequest* request) {
    if (!request)
        return;
    std::thread([this, exchange = beginExchange(request)]() mutable { carryOut(std::move(exchange)); }).detach();
}

HttpClient::Exchange HttpClient::beginExchange(HttpRequest* request) {
    auto response = makeRef<HttpResponse>(request);
    Director* director = Director::getInstanceIfExists();
    RefPtr<Scheduler> scheduler = director ? director->getScheduler() : nullptr;
    std::vector<RefPtr<HttpResponse>> dropped;

    // What is replaced dies after the lock is free, for callbacks may hold anything.
    std::lock_guard lock(m_mutex);
    dropped.swap(m_dropped);
    if (scheduler != m_scheduler) // each director has one of its own
        ++m_engineRun;
    std::swap(scheduler, m_scheduler);
    return {std::move(response), m_engineRun};
}

void HttpClient::startNetworkThread() {
    if (!std::exchange(m_networkThreadStarted, true))
        std::thread([this] { runQueue(); }).detach();
}

void HttpClient::runQueue() {
    while (true) {
        std::unique_lock lock(m_mutex);
        m_requestQueued.wait(lock, [this] { return !m_requests.empty(); });
        Exchange exchange = std::move(m_requests.front());
        m_requests.pop_front();
        lock.unlock();
        carryOut(std::move(exchange));
    }
}

void HttpClient::carryOut(Exchange exchange) {
    exchange.response->setResult(HttpTransfer(TIMEOUT).perform(*exchange.response->getRequest()));

    std::lock_guard lock(m_mutex);
    if (!m_scheduler || exchange.engineRun != m_engineRun) {
        m_dropped.push_back(std::move(exchange.response));
        return;
    }
    m_responses.push_back(std::move(exchange.response));
    m_scheduler->performOnMainThread([this] { answerNext(); });
}

void HttpClient::answerNext() {
    RefPtr<HttpResponse> response;
    {
        std::lock_guard lock(m_mutex);
        if (m_responses.empty())
            return;
        response = std::move(m_responses.front());
        m_responses.pop_front();
    }
    if (const auto& callback = response->getRequest()->getCallback())
        callback(this, response);
}

void HttpClient::dropRequests() {
    if (!s_client)
        return;
    std::deque<Exchange> requests;
    std::deque<RefPtr<HttpResponse>> responses;
    std::vector<RefPtr<HttpResponse>> dropped;
    RefPtr<Scheduler> scheduler;

    // As above, what these take over dies after the lock is free.
    std::lock_guard lock(s_client->m_mutex);
    requests.swap(s_client->m_requests);
    responses.swap(s_client->m_responses);
    dropped.swap(s_client->m_dropped);
    std::swap(scheduler, s_client->m_scheduler);
}

} // namespace engine::network
