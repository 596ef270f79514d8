#include "tests/support/ServiceProcess.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>

namespace {

int connectTo(const ServiceProcess& service, std::uint16_t port) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(port);
    inet_pton(AF_INET, service.address().c_str(), &address.sin_addr);
    const int client = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    EXPECT_EQ(::connect(client, reinterpret_cast<const sockaddr*>(&address), sizeof address), 0);
    return client;
}

TEST(ServiceProcessTest, LogsWhatTheServersReceiveAndFollowsAScript) {
    ServiceProcess service;
    EXPECT_EQ(service.follow(answerTo(FrameCommand::SCHEDULE_LIST, R"("hex": "00",
        "encryption": 253)")),
              0);
    const int client = connectTo(service, ServiceProcess::APPLICATION_PORT);

    // Command 102, "{}", sequence 5, from address 7.
    const std::string request("\xFF\xFD\0\0\0\x14\0\0\0\x05\0\0\0\x07\xFF\xFF\xFF\xFF\x66\0\0\0\0\x02{}\x76", 27);
    const double before = std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
    ASSERT_EQ(::send(client, request.data(), request.size(), 0), 27);
    ASSERT_TRUE(service.waitForFrame(FrameCommand::SCHEDULE_LIST));
    const Json::Value frame = service.frames(FrameCommand::SCHEDULE_LIST).front();
    EXPECT_EQ(frame["server"], "application");
    EXPECT_EQ(frame["sequence"], 5);
    EXPECT_EQ(frame["source"], 7);
    EXPECT_EQ(frame["text"], "{}");
    EXPECT_TRUE(frame["body"].isObject());
    EXPECT_GE(frame["time"].asDouble(), before);

    std::string reply(26, '\0');
    ASSERT_EQ(::recv(client, reply.data(), reply.size(), MSG_WAITALL), 26);
    EXPECT_EQ(reply.substr(6, 13), std::string("\0\0\0\x05\xFF\xFF\xFF\xFF\0\0\0\x07\x66", 13));

    EXPECT_EQ(service.follow(R"({"do": "drop", "server": "application"})"), 1);
    EXPECT_EQ(::recv(client, reply.data(), reply.size(), 0), 0);
    ::close(client);
}

} // namespace
