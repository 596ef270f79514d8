#include "app/net/HttpReply.h"

#include <gtest/gtest.h>

namespace {

constexpr char CHUNKED[] = "HTTP/1.1 200 OK\r\nTransfer-Encoding: Chunked\r\n\r\n";

struct Case {
    const char* description;
    std::string reply;
    std::string body;
    bool isWhole;
};

TEST(HttpReplyTest, EndsWithTheBody) {
    const std::string head = "HTTP/1.1 200 OK\r\nCONTENT-length:  5\r\n\r\n";
    const Case cases[] = {
        {"a length", head + "helloHTTP/1.1 200", "hello", true},
        {"part of it", head + "hell", "hell", false},
        {"no length", "HTTP/1.1 200 OK\r\n\r\nhello", "hello", false},
        {"chunks", CHUNKED + std::string("5\r\nhello\r\n3;name=x\r\n, I\r\n0\r\n\r\n"), "hello, I", true},
        {"a cut chunk", CHUNKED + std::string("5\r\nhello\r\n9\r\n, I"), "hello", false},
        {"no chunk at all", CHUNKED + std::string("hello\r\n"), "", true},
        {"a chunk that claims too much", CHUNKED + std::string("fffffffffffffff0\r\nhello"), "", true},
    };
    for (const Case& each : cases)
        for (const std::size_t piece : {std::size_t(1), std::size_t(7), each.reply.size()}) {
            HttpReply reply;
            for (std::size_t i = 0; i < each.reply.size(); i += piece)
                reply.append(each.reply.substr(i, piece));
            EXPECT_EQ(reply.isWhole(), each.isWhole) << each.description;
            const std::string text = reply.getText();
            EXPECT_EQ(text.substr(text.find("\r\n\r\n") + 4), each.body) << each.description;
        }
}

TEST(HttpReplyTest, CutsWhatNeverEnds) {
    for (const std::string start : {"HTTP/1.1 200 OK\r\n\r\n", "", CHUNKED}) {
        HttpReply reply;
        reply.append(start);
        for (int i = 0; i < 1000 && !reply.isWhole(); ++i)
            reply.append(std::string(4096, 'x'));
        EXPECT_TRUE(reply.isWhole()) << start;
        EXPECT_LE(reply.getText().size(), HttpReply::LONGEST);
    }
}

} // namespace
