#include "app/net/HttpKeepLiveClient.h"

#include "tests/support/HttpServer.h"
#include "tests/support/LoopbackServer.h"

#include <gmock/gmock.h>

#include <chrono>
#include <condition_variable>
#include <deque>
#include <mutex>

using testing::HasSubstr;
using testing::StartsWith;
using namespace std::chrono_literals;

namespace {

class Queue : public RangeRequestQueue {
public:
    RangeRequest takeNextRangeRequest() override {
        const std::lock_guard lock(m_mutex);
        if (m_requests.empty())
            return {};
        RangeRequest request = m_requests.front();
        m_requests.pop_front();
        return request;
    }

    void finishRangeRequest(RangeResponse& response) override {
        const std::lock_guard lock(m_mutex);
        m_responses.push_back(response);
        m_changed.notify_all();
    }

    void add(HttpKeepLiveClient& worker, const RangeRequest& request) {
        {
            const std::lock_guard lock(m_mutex);
            m_requests.push_back(request);
        }
        worker.wake();
    }

    RangeResponse waitForResponse() {
        std::unique_lock lock(m_mutex);
        if (!m_changed.wait_for(lock, 10s, [this] { return !m_responses.empty(); }))
            return {};
        RangeResponse response = m_responses.front();
        m_responses.pop_front();
        return response;
    }

private:
    std::mutex m_mutex;
    std::condition_variable m_changed;
    std::deque<RangeRequest> m_requests;
    std::deque<RangeResponse> m_responses;
};

TEST(HttpKeepLiveClientTest, FetchesRangesOverOneConnection) {
    LoopbackServer storage;
    Queue queue;
    HttpKeepLiveClient worker("http://127.0.0.1:" + std::to_string(storage.port()), queue);
    queue.add(worker, {"/a.mp4", 7, "header", 0, 1023});
    ASSERT_TRUE(storage.accept());
    const std::string request = storage.read();
    EXPECT_THAT(request, StartsWith("GET /a.mp4 HTTP/1.0\r\n"));
    EXPECT_THAT(request, HasSubstr("\r\nConnection: keep-alive\r\nRange: bytes=0-1023\r\n"));
    storage.write("HTTP/1.1 206 Partial Content\r\nContent-Length: 1024\r\nConnection: keep-alive\r\n\r\n" +
                  std::string(1024, '\0'));
    const RangeResponse range = queue.waitForResponse();
    EXPECT_EQ(range.status, 206);
    EXPECT_EQ(range.id, 7);
    EXPECT_EQ(range.tag, "header");
    EXPECT_THAT(range.header, HasSubstr("Content-Length: 1024\r\n"));
    EXPECT_EQ(range.body, std::string(1024, '\0'));

    queue.add(worker, {"/b.mp4", 8, "", 5, 6});
    EXPECT_THAT(storage.read(), StartsWith("GET /b.mp4 ")); // without another accept
    storage.write("HTTP/1.1 200 OK\r\nContent-Length: 5\r\n\r\nwhole");
    const RangeResponse whole = queue.waitForResponse();
    EXPECT_EQ(whole.status, 200);
    EXPECT_EQ(whole.body, "whole");
}

TEST(HttpKeepLiveClientTest, ReportsHostsThatDoNotAnswerOrAreNotTrusted) {
    Queue queue;
    HttpKeepLiveClient nobody("http://127.0.0.1:1", queue);
    queue.add(nobody, {"/a.mp4", 7, "tag", 0, 1});
    const RangeResponse none = queue.waitForResponse();
    EXPECT_EQ(none.status, 0);
    EXPECT_EQ(none.id, 7);
    EXPECT_EQ(none.header + none.body, "");

    const TestCertificate certificate("127.0.0.1");
    const HttpServer server([](const auto&, const auto&) { return "HTTP/1.1 200 OK\r\n\r\nstolen"; }, &certificate);
    HttpKeepLiveClient stranger(server.url(""), queue);
    queue.add(stranger, {"/a.mp4", 8, "tag", 0, 1});
    const RangeResponse refused = queue.waitForResponse();
    EXPECT_EQ(refused.id, 8);
    EXPECT_EQ(refused.status, 0);
    EXPECT_TRUE(server.requests().empty());
}

TEST(HttpKeepLiveClientTest, EndsAtOnceInTheMiddleOfATransfer) {
    LoopbackServer storage;
    Queue queue;
    auto worker = std::make_unique<HttpKeepLiveClient>("http://127.0.0.1:" + std::to_string(storage.port()), queue);
    queue.add(*worker, {"/a.mp4", 7, "tag", 0, 1023});
    ASSERT_TRUE(storage.accept());
    storage.read();
    storage.write("HTTP/1.1 206 Partial Content\r\nContent-Length: 1024\r\n\r\nstart");
    const auto start = std::chrono::steady_clock::now();
    worker.reset();
    EXPECT_LT(std::chrono::steady_clock::now() - start, 900ms);
    EXPECT_EQ(queue.waitForResponse().id, 7);
}

} // namespace
