#include "engine/network/HttpClient.h"

#include "engine/core/Director.h"
#include "engine/core/RefPtr.h"
#include "engine/core/Scheduler.h"
#include "engine/network/HttpRequest.h"
#include "engine/network/HttpResponse.h"
#include "tests/support/HttpServer.h"

#include <gmock/gmock.h>

#include <chrono>
#include <future>
#include <thread>

using namespace engine;
using namespace engine::network;
using namespace std::chrono_literals;
using testing::ElementsAre;

namespace {

class HttpClientTest : public testing::Test {
protected:
    HttpClientTest() { Director::getInstance(); }

    ~HttpClientTest() override {
        answerSlowRequests();
        endDirector();
    }

    RefPtr<HttpRequest> makeRequest(const std::string& tag, const std::string& url) {
        auto request = makeRef<HttpRequest>();
        request->setType(HttpRequest::Type::GET);
        request->setUrl(url);
        request->setTag(tag);
        request->setCallback([this](HttpClient* client, HttpResponse* response) {
            EXPECT_EQ(client, HttpClient::getInstance());
            EXPECT_EQ(std::this_thread::get_id(), m_mainThread);
            EXPECT_EQ(response->hasSucceeded(), response->getErrorText().empty());
            m_answers.push_back(response->getRequest()->getTag() + ' ' + std::to_string(response->getStatusCode()));
        });
        return request;
    }
    RefPtr<HttpRequest> makeRequest(const std::string& path) { return makeRequest(path, m_server.url(path)); }

    void waitForAnswers(std::size_t count) {
        for (const auto end = std::chrono::steady_clock::now() + 20s;
             m_answers.size() < count && std::chrono::steady_clock::now() < end;) {
            Director::getInstance()->getScheduler()->update(0);
            std::this_thread::sleep_for(1ms);
        }
    }

    void waitForRequests(std::size_t count) {
        for (const auto end = std::chrono::steady_clock::now() + 20s;
             m_server.requests().size() < count && std::chrono::steady_clock::now() < end;)
            std::this_thread::sleep_for(1ms);
    }

    void answerSlowRequests() {
        if (!std::exchange(m_slowAnswered, true))
            m_slowAnswer.set_value();
    }

    static void endDirector() {
        if (Director* director = Director::getInstanceIfExists()) {
            director->end();
            director->mainLoop();
        }
    }

    HttpClient* m_client = HttpClient::getInstance();
    std::vector<std::string> m_answers; // tag and status

private:
    const std::thread::id m_mainThread = std::this_thread::get_id();
    bool m_slowAnswered = false;
    std::promise<void> m_slowAnswer;

protected:
    HttpServer m_server{[slow = m_slowAnswer.get_future().share()](const std::string& request, const auto&) {
        if (request.find("/slow") != std::string::npos)
            slow.wait();
        return "HTTP/1.1 200 OK\r\nContent-Length: 0\r\n\r\n";
    }};
};

TEST_F(HttpClientTest, AnswersInOrderWhileImmediateRequestsOvertake) {
    m_client->send(nullptr);
    m_client->sendImmediate(nullptr);
    m_client->send(makeRequest("/slow").get());
    m_client->send(makeRequest("/second").get());
    m_client->send(makeRequest("no host", "http://127.0.0.1:1/").get());
    auto silent = makeRequest("/silent");
    silent->setCallback(nullptr);
    m_client->send(silent);
    m_client->send(makeRequest("/last").get());
    m_client->sendImmediate(makeRequest("/immediate").get());
    waitForAnswers(1);
    EXPECT_THAT(m_answers, ElementsAre("/immediate 200"));

    answerSlowRequests();
    waitForAnswers(5);
    EXPECT_THAT(m_answers, ElementsAre("/immediate 200", "/slow 200", "/second 200", "no host -1", "/last 200"));
    EXPECT_EQ(silent->getReferenceCount(), 1U);
}

TEST_F(HttpClientTest, RefusesAnUntrustedCertificate) {
    const TestCertificate certificate("127.0.0.1");
    const HttpServer impostor([](const std::string&, const auto&) { return ""; }, &certificate);
    m_client->sendImmediate(makeRequest("secret", impostor.url("/")).get());
    waitForAnswers(1);
    EXPECT_THAT(m_answers, ElementsAre("secret -1"));
    EXPECT_TRUE(impostor.requests().empty());
}

TEST_F(HttpClientTest, TheDirectorsEndDropsWhatWasSent) {
    auto waiting = makeRequest("/waiting");
    m_client->send(makeRequest("/slow").get());
    m_client->send(waiting);
    m_client->sendImmediate(makeRequest("/slow2").get());
    waitForRequests(2);
    endDirector();
    EXPECT_EQ(waiting->getReferenceCount(), 1U);

    m_client->sendImmediate(makeRequest("/late").get());
    m_client->send(makeRequest("/later").get()); // answered when the next director is there
    EXPECT_EQ(Director::getInstanceIfExists(), nullptr);
    waitForRequests(3);

    Director::getInstance();
    m_client->send(makeRequest("/new").get());
    answerSlowRequests();
    waitForAnswers(1);
    EXPECT_THAT(m_answers, ElementsAre("/new 200"));
    EXPECT_EQ(m_server.requests().size(), 5U);
}

} // namespace
