#include "app/net/FrameFormat.h"

#include "app/foundation/Crypto.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/CNetData.h"
#include "app/net/FrameSequence.h"
#include "tests/support/TemporaryHome.h"

namespace {

const std::string FRAME_KEY = hexToBytes("000102030405060708090a0b0c0d0e0f");
constexpr FrameFields REQUEST = {
    .sequence = 5, .source = 7, .destination = SERVER_ADDR_ID, .command = FrameCommand::SCHEDULE_LIST};

TEST(FrameFormatTest, BuildsTheBytesThatServersExpect) {
    EXPECT_EQ(bytesToHex(buildFrame(REQUEST, "{}", FRAME_PLAIN, "")),
              "fffd000000140000000500000007ffffffff6600000000027b7d76");
    EXPECT_EQ(bytesToHex(buildFrame(REQUEST, "{}", FRAME_AES, FRAME_KEY)),
              "fffe000000207ca429009c921e87cfac86020910d4abd5d054815d2827ad9de47679863f646624");
}

TEST(FrameFormatTest, SendsPlainWhenTheEncryptionIsUnknown) {
    EXPECT_EQ(buildFrame(REQUEST, "{}", static_cast<FrameEncryption>(7), ""),
              buildFrame(REQUEST, "{}", FRAME_PLAIN, ""));
}

TEST(FrameFormatTest, PadsEncryptedPayloads) {
    const TemporaryHome home;
    ASSERT_EQ(generateRSAKeyPair(home.path() + "private.pem", home.path() + "public.pem"), 1);

    const std::string blocks = buildFrame(REQUEST, std::string(32 - FRAME_HEADER_SIZE, 'x'), FRAME_AES, FRAME_KEY);
    EXPECT_EQ(blocks.size(), 48 + FRAME_OVERHEAD);

    const std::string body(130 - FRAME_HEADER_SIZE, 'x');
    const std::string frame = buildFrame(REQUEST, body, FRAME_RSA, home.read("public.pem"));
    ASSERT_EQ(frame.size(), 256 + FRAME_OVERHEAD);
    const std::string opened = DecodeRSA(home.read("private.pem"), frame.substr(6, 256), 128);
    EXPECT_EQ(opened.substr(FRAME_HEADER_SIZE), body + std::string(126, '\0'));
}

TEST(FrameFormatTest, RefusesToSendWhatItCanNotEncrypt) {
    EXPECT_EQ(buildFrame(REQUEST, "{}", FRAME_AES, ""), "");
    EXPECT_EQ(buildFrame(REQUEST, "{}", FRAME_RSA, ""), "");
}

TEST(FrameSequenceTest, GoesOnWithOneAfterAHundredMillion) {
    FrameSequence sequence(99'999'999);
    EXPECT_EQ(sequence.take(), 99'999'999U);
    EXPECT_EQ(sequence.take(), 100'000'000U);
    EXPECT_EQ(sequence.take(), 1U);
    EXPECT_EQ(FrameSequence().take(), 0U);
}

TEST(CNetDataTest, WritesNothingThatDoesNotFit) {
    char buffer[] = "....";
    CNetData writer;
    EXPECT_EQ(writer.putByte(1), -1);
    writer.setBuffer(buffer, 4);
    EXPECT_EQ(writer.putByte('a'), 1);
    EXPECT_EQ(writer.putInt(0), -1);
    EXPECT_EQ(writer.putShort(0x6263), 3);
    EXPECT_EQ(writer.putShort(0), -1);
    EXPECT_STREQ(buffer, "abc.");
}

} // namespace
