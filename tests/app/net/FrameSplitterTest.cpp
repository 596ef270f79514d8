#include "app/net/FrameSplitter.h"

#include "app/foundation/StringHelpers.h"
#include "app/net/FrameFormat.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

const std::string FRAME_KEY = "0123456789abcdef";

std::string frame(const std::string& body, FrameEncryption encryption = FRAME_PLAIN) {
    return buildFrame({.source = 1, .command = FrameCommand::CAMERA_LIST, .type = FRAME_REPLY}, body, encryption,
                      FRAME_KEY);
}

class FrameSplitterTest : public testing::Test {
protected:
    FrameSplitter m_splitter{[] { return FRAME_KEY; },
                             [this](FrameEncryption /*encryption*/, std::string_view payload) {
                                 m_bodies.emplace_back(payload.substr(FRAME_HEADER_SIZE));
                             }};
    std::vector<std::string> m_bodies;
};

TEST_F(FrameSplitterTest, DeliversFramesCutAnywhere) {
    const std::string keepAlive = "\xFE\xFE";
    const std::string stream = keepAlive + frame("one") + frame("two", FRAME_AES) + keepAlive + frame("three");
    for (std::size_t cut = 1; cut < stream.size(); ++cut) {
        m_bodies.clear();
        m_splitter.feed(stream.substr(0, cut));
        m_splitter.feed(stream.substr(cut));
        ASSERT_THAT(m_bodies, ElementsAre("one", "two", "three")) << "cut at " << cut;
    }
    m_bodies.clear();
    for (const char byte : stream)
        m_splitter.feed({&byte, 1});
    EXPECT_THAT(m_bodies, ElementsAre("one", "two", "three"));
}

TEST_F(FrameSplitterTest, LosesNoMoreThanTheChunkOfADamagedFrame) {
    std::string wrongCheck = frame("bad");
    wrongCheck.back() ^= 1;
    const std::string tooLong = hexToBytes("fffd00400001");
    const std::string unknownEncryption = hexToBytes("fffc0000000003");
    for (const std::string& damage : {wrongCheck, tooLong + "...", unknownEncryption, std::string("rubbish")}) {
        m_bodies.clear();
        m_splitter.feed(frame("before") + damage + frame("lost"));
        m_splitter.feed("rubbish" + frame("lost"));
        m_splitter.feed(frame("after"));
        EXPECT_THAT(m_bodies, ElementsAre("before", "after")) << bytesToHex(damage);
    }
}

TEST_F(FrameSplitterTest, AcceptsTheLongestPayload) {
    const std::string body(MAX_FRAME_PAYLOAD - FRAME_HEADER_SIZE, 'x');
    const std::string longest = frame(body);
    for (std::size_t at = 0; at < longest.size(); at += 16'384)
        m_splitter.feed(std::string_view(longest).substr(at, 16'384));
    ASSERT_EQ(m_bodies.size(), 1U);
    EXPECT_TRUE(m_bodies.front() == body);

    m_splitter.feed(frame(body + 'x'));
    EXPECT_EQ(m_bodies.size(), 1U);
}

TEST_F(FrameSplitterTest, SkipsFramesThatCarryNothing) {
    std::string rsa = frame("for a server");
    rsa[1] = static_cast<char>(FRAME_RSA);
    rsa.back() ^= FRAME_PLAIN ^ FRAME_RSA;

    m_splitter.feed(hexToBytes("fffd0000000002") + frame("") + rsa + frame("something"));
    EXPECT_THAT(m_bodies, ElementsAre("something"));
}

TEST_F(FrameSplitterTest, StartsAnewForANewConnection) {
    m_splitter.feed(frame("cut off").substr(0, 12));
    m_splitter.reset();
    m_splitter.feed(frame("whole"));
    EXPECT_THAT(m_bodies, ElementsAre("whole"));
}

} // namespace
