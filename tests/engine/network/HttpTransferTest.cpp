#include "engine/network/HttpTransfer.h"

#include "engine/core/RefPtr.h"
#include "engine/network/HttpRequest.h"
#include "tests/support/HttpServer.h"
#include "tests/support/LoopbackServer.h"
#include "tests/support/SlowNetwork.h"
#include "tests/support/TemporaryHome.h"

#include <gmock/gmock.h>

#include <chrono>
#include <future>
#include <string_view>
#include <thread>

using namespace engine;
using namespace engine::network;
using namespace std::chrono_literals;
using namespace std::string_literals;
using testing::AllOf;
using testing::ContainsRegex;
using testing::EndsWith;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

namespace {

constexpr const char* EMPTY_ANSWER = "HTTP/1.1 200 Fine\r\nContent-Length: 0\r\n\r\n";

RefPtr<HttpRequest> makeRequest(const std::string& url, HttpRequest::Type type = HttpRequest::Type::GET,
                                const std::vector<std::string>& headers = {}, std::string_view body = {}) {
    auto request = makeRef<HttpRequest>();
    request->setUrl(url);
    request->setType(type);
    request->setHeaders(headers);
    request->setBody({body.begin(), body.end()});
    return request;
}

HttpResult get(const std::string& url, std::chrono::seconds timeout = 10s) {
    return HttpTransfer(timeout).perform(*makeRequest(url));
}

std::string text(const std::vector<char>& bytes) {
    return {bytes.begin(), bytes.end()};
}

/// Each libcurl words its reasons anew.
void expectFailure(const HttpResult& result, const std::string& reason) {
    EXPECT_FALSE(result.succeeded) << reason;
    EXPECT_EQ(result.statusCode, -1) << reason;
    EXPECT_TRUE(result.header.empty() && result.body.empty()) << reason;
    EXPECT_THAT(result.errorText, ContainsRegex(reason));
}

TEST(HttpTransferTest, SendsWhatTheMethodAllows) {
    const HttpServer server([](const std::string&, const auto&) { return EMPTY_ANSWER; });
    const auto sent = [&](HttpRequest::Type type, const std::vector<std::string>& headers, std::string_view body) {
        EXPECT_TRUE(HttpTransfer(10s).perform(*makeRequest(server.url("/x"), type, headers, body)).succeeded);
        return server.requests().back();
    };
    using Type = HttpRequest::Type;
    EXPECT_THAT(
        sent(Type::GET, {"Range:  bytes=0-707"}, "body"),
        AllOf(StartsWith("GET /x HTTP/1.1\r\n"), HasSubstr("\r\nRange:  bytes=0-707\r\n"), EndsWith("\r\n\r\n")));
    EXPECT_THAT(sent(Type::UNKNOWN, {}, "body"), AllOf(StartsWith("GET "), EndsWith("\r\n\r\n")));
    EXPECT_THAT(sent(Type::DELETE, {}, "body"), AllOf(StartsWith("DELETE "), EndsWith("\r\n\r\n")));
    EXPECT_THAT(sent(Type::POST, {}, ""), AllOf(StartsWith("POST "), HasSubstr("\r\nContent-Length: 0\r\n")));
    EXPECT_THAT(sent(Type::PUT, {"content-type: text/plain"}, "a=b"),
                AllOf(StartsWith("PUT "), HasSubstr(": application/x-www-form-urlencoded\r\n"),
                      Not(HasSubstr("text/plain")), EndsWith("\r\n\r\na=b")));

    const std::string large(2'000'000, 'x');
    EXPECT_THAT(sent(Type::POST, {"Content-Type: text/plain"}, large).substr(0, 1000),
                AllOf(HasSubstr("\r\nContent-Type: text/plain\r\n"), Not(HasSubstr("Expect"))));
    EXPECT_THAT(server.requests().back(), EndsWith("\r\n\r\n" + large));
}

TEST(HttpTransferTest, SendsEachHeaderNameOnce) {
    const HttpServer server([](const std::string&, const auto&) { return EMPTY_ANSWER; });
    const std::vector<std::string> headers = {"X-Key: old", "Blank: ", "Lone", "x-key: new:er"};
    HttpTransfer(10s).perform(*makeRequest(server.url("/"), HttpRequest::Type::GET, headers));
    ASSERT_EQ(server.requests().size(), 1U);
    EXPECT_THAT(server.requests()[0], AllOf(HasSubstr("\r\nX-Key: new:er\r\n"), Not(HasSubstr("old")),
                                            HasSubstr("\r\nBlank:"), HasSubstr("\r\nLone:Lone\r\n")));
}

TEST(HttpTransferTest, DeliversTheLastAnswer) {
    const HttpServer server([](const std::string& request, const auto&) -> std::string {
        if (request.find(" /start ") != std::string::npos)
            return "HTTP/1.1 302 Found\r\nLocation: /end\r\nX-First: 1\r\nContent-Length: 5\r\n\r\nfirst";
        if (request.find(" /part ") != std::string::npos)
            return "HTTP/1.1 206 Partial Content\r\nContent-Range: bytes 0-3/9\r\nContent-Length: 4\r\n\r\n"
                   "a\0b\n"s;
        if (request.find(" /end ") != std::string::npos)
            return "HTTP/1.1 200 Fine\r\nX-Last:  2\r\nContent-Length: 4\r\n\r\nlast";
        return "HTTP/1.1 404 No\r\nContent-Length: 4\r\n\r\ngone";
    });

    const HttpResult redirected = get(server.url("/start"));
    EXPECT_TRUE(redirected.succeeded);
    EXPECT_EQ(text(redirected.header), "HTTP/1.1 200 OK\nX-Last: 2\nContent-Length: 4");
    EXPECT_EQ(text(redirected.body), "last");

    const HttpResult part = get(server.url("/part"));
    EXPECT_EQ(part.statusCode, 206);
    EXPECT_THAT(text(part.header), HasSubstr("\nContent-Range: bytes 0-3/9\n"));
    EXPECT_EQ(text(part.body), "a\0b\n"s);

    const HttpResult missing = get(server.url("/missing"));
    EXPECT_TRUE(missing.succeeded);
    EXPECT_EQ(missing.statusCode, 404);
    EXPECT_EQ(text(missing.body), "gone");
    EXPECT_EQ(missing.errorText, "");

    // Neither a stored file nor a deletion goes to an address that the caller doesn't know.
    for (const auto type : {HttpRequest::Type::PUT, HttpRequest::Type::DELETE})
        EXPECT_EQ(HttpTransfer(10s).perform(*makeRequest(server.url("/start"), type)).statusCode, 302);
}

TEST(HttpTransferTest, FailsWithAText) {
    std::uint16_t deadPort = 0;
    {
        const LoopbackServer closed;
        deadPort = closed.port();
    }
    const HttpServer server([](const std::string& request, const auto&) {
        if (request.find(" /file ") != std::string::npos)
            return "HTTP/1.1 302 Found\r\nLocation: file:///etc/hostname\r\nContent-Length: 0\r\n\r\n";
        return request.find(" /broken ") != std::string::npos ? "HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nhalf" : "";
    });
    expectFailure(get(""), "URL");
    expectFailure(get("http://"), "URL");
    expectFailure(get(server.url("/x").substr(7)), "not supported|disabled");
    expectFailure(get("file:///etc/hostname"), "not supported|disabled");
    expectFailure(get("http://127.0.0.1:" + std::to_string(deadPort)), "connect");
    expectFailure(get(server.url("/file")), "not supported|disabled");
    expectFailure(get(server.url("/broken")), "bytes (remaining|missing)");
    expectFailure(get(server.url("/silent")), "Empty reply");

    const std::size_t before = server.requests().size();
    for (const std::string& header : {"X: 1\r\nY: 2"s, "X: 1\nY: 2"s, "X: 1\0"s}) {
        expectFailure(HttpTransfer(10s).perform(*makeRequest(server.url("/"), HttpRequest::Type::GET, {header})),
                      "header");
    }
    EXPECT_EQ(server.requests().size(), before);
}

TEST(HttpTransferTest, EndsAfterSilenceButNotDuringALongAnswer) {
    LoopbackServer mute; // takes the connection, says nothing
    expectFailure(get("http://127.0.0.1:" + std::to_string(mute.port()), 1s), "too slow");
    const auto upload = makeRequest("http://127.0.0.1:" + std::to_string(mute.port()), HttpRequest::Type::POST, {},
                                    std::string(8'000'000, 'x'));
    expectFailure(HttpTransfer(1s).perform(*upload), "too slow");
    expectFailure(get("https://127.0.0.1:" + std::to_string(mute.port()), 1s), "time(out|d out)");
    mute.refuseToAnswer();
    expectFailure(get("http://127.0.0.1:" + std::to_string(mute.port()), 1s), "[Tt]ime(out|d out)");

    const HttpServer slow([](const std::string&, const HttpServer::Write& write) {
        write("HTTP/1.1 200 OK\r\nContent-Length: 25\r\n\r\n");
        for (int i = 0; i < 25; ++i) {
            std::this_thread::sleep_for(150ms);
            write("x");
        }
        return "";
    });
    const HttpResult result = get(slow.url("/"), 3s);
    EXPECT_EQ(result.body.size(), 25U) << result.errorText;
}

TEST(HttpTransferTest, WaitsForWhatASlowLineHasYetToDeliver) {
    const SlowNetwork network(52);
    const HttpServer server([](const std::string&, const auto&) { return EMPTY_ANSWER; });
    const std::string body(60'000, 'x'); // which the system takes at once
    const auto request = makeRequest(server.url("/"), HttpRequest::Type::POST, {}, body);
    EXPECT_EQ(HttpTransfer(1s).perform(*request).errorText, "");
}

TEST(HttpTransferTest, CountsNobodyElsesConnection) {
    // The first address never answers, so libcurl gives it up for the other, which takes the connection.
    const LoopbackServer busy;
    LoopbackServer deaf;
    deaf.refuseToAnswer();
    const sockaddr_in6 address = {AF_INET6, htons(deaf.port()), 0, in6addr_loopback, 0};
    const int mute = ::socket(AF_INET6, SOCK_STREAM | SOCK_CLOEXEC, 0);
    if (::bind(mute, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0)
        GTEST_SKIP() << "This machine has no second address for itself";
    ::listen(mute, 1);
    auto transfer =
        std::async(std::launch::async, [&] { return get("http://localhost:" + std::to_string(deaf.port()), 1s); });
    pollfd connected = {mute, POLLIN, 0};
    ASSERT_EQ(::poll(&connected, 1, 10'000), 1);
    std::this_thread::sleep_for(100ms);

    const int client = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0); // gets the number that has become free
    ::connect(client, reinterpret_cast<const sockaddr*>(&busy.address()), sizeof busy.address());
    for (int i = 0; i < 50 && transfer.wait_for(100ms) != std::future_status::ready; ++i)
        ::send(client, "x", 1, MSG_NOSIGNAL);
    EXPECT_EQ(transfer.wait_for(0s), std::future_status::ready);
    ::close(client);
    ::close(mute);
    expectFailure(transfer.get(), "too slow");
}

TEST(HttpTransferTest, KeepsSignedUploadsAsTheyAre) {
    const HttpServer server([](const std::string&, const auto&) {
        return "HTTP/1.1 307 Elsewhere\r\nLocation: /other\r\nContent-Length: 0\r\n\r\n";
    });
    HttpTransfer transfer(10s);
    transfer.keepRequestsUnchanged();
    for (const auto type : {HttpRequest::Type::PUT, HttpRequest::Type::POST}) {
        const auto request = makeRequest(server.url("/"), type, {"Content-Type: text/plain"}, "signed");
        EXPECT_EQ(transfer.perform(*request).statusCode, 307);
        EXPECT_THAT(server.requests().back(), AllOf(HasSubstr("\r\nContent-Type: text/plain\r\n"), EndsWith("signed")));
    }
    EXPECT_EQ(server.requests().size(), 2U);
}

TEST(HttpTransferTest, EndsWhenItIsStopped) {
    const LoopbackServer mute;
    const auto start = std::chrono::steady_clock::now();
    HttpTransfer transfer(10s);
    transfer.setStopCondition([start] { return std::chrono::steady_clock::now() > start + 200ms; });
    for (const std::string protocol : {"http", "https"})
        expectFailure(transfer.perform(*makeRequest(protocol + "://127.0.0.1:" + std::to_string(mute.port()))),
                      "abort");
    EXPECT_LT(std::chrono::steady_clock::now() - start, 5s) << "a transfer has ten";
}

TEST(HttpTransferTest, TellsThatAHostIsUnknown) {
    HttpTransfer transfer(10s);
    EXPECT_TRUE(transfer.perform(*makeRequest("http://nobody.invalid/")).hostIsUnknown);
    transfer.setStopCondition([] { return false; });
    EXPECT_TRUE(transfer.perform(*makeRequest("http://nobody.invalid/")).hostIsUnknown);
    EXPECT_FALSE(transfer.perform(*makeRequest("file:///etc/hostname")).hostIsUnknown);
}

TEST(HttpTransferTest, TrustsOnlyKnownAuthoritiesAndTheRightHost) {
    const TemporaryHome home;
    const TestCertificate right("127.0.0.1");
    const TestCertificate wrong("127.0.0.2");
    right.save(home.path() + "right.pem");
    wrong.save(home.path() + "wrong.pem");
    const auto answer = [](const std::string&, const auto&) { return EMPTY_ANSWER; };
    const HttpServer server(answer, &right);
    const HttpServer impostor(answer, &wrong);

    expectFailure(get(server.url("/")), "certificate");
    HttpTransfer transfer(10s);
    transfer.setSslFile(home.path() + "right.pem");
    EXPECT_EQ(transfer.perform(*makeRequest(server.url("/"))).statusCode, 200);
    transfer.setSslFile(home.path() + "wrong.pem");
    expectFailure(transfer.perform(*makeRequest(impostor.url("/"))), "127.0.0.1");
    EXPECT_TRUE(impostor.requests().empty());
}

} // namespace
