#include "app/net/FrameFormat.h"

#include "app/foundation/Crypto.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/CNetData.h"
#include "app/net/FrameSequence.h"
#include "tests/support/TemporaryHome.h"

namespace {

const std::string FrameKey = hexToBytes("000102030405060708090a0b0c0d0e0f");
constexpr FrameFields Request102 = {.sequence = 5, .source = 7, .destination = ServerAddrId, .command = 102};

TEST(FrameFormatTest, BuildsTheBytesThatServersExpect) {
    EXPECT_EQ(bytesToHex(buildFrame(Request102, "{}", FramePlain, "")),
              "fffd000000140000000500000007ffffffff6600000000027b7d76");
    EXPECT_EQ(bytesToHex(buildFrame(Request102, "{}", FrameAES, FrameKey)),
              "fffe000000207ca429009c921e87cfac86020910d4abd5d054815d2827ad9de47679863f646624");
}

TEST(FrameFormatTest, SendsPlainWhenTheEncryptionIsUnknown) {
    EXPECT_EQ(buildFrame(Request102, "{}", 7, ""), buildFrame(Request102, "{}", FramePlain, ""));
}

TEST(FrameFormatTest, PadsEncryptedPayloads) {
    const TemporaryHome home;
    ASSERT_EQ(generateRSAKeyPair(home.path() + "private.pem", home.path() + "public.pem"), 1);

    const std::string blocks = buildFrame(Request102, std::string(32 - FrameHeaderSize, 'x'), FrameAES, FrameKey);
    EXPECT_EQ(blocks.size(), 48 + FrameOverhead);

    const std::string body(130 - FrameHeaderSize, 'x');
    const std::string frame = buildFrame(Request102, body, FrameRSA, home.read("public.pem"));
    ASSERT_EQ(frame.size(), 256 + FrameOverhead);
    const std::string opened = DecodeRSA(home.read("private.pem"), frame.substr(6, 256), 128);
    EXPECT_EQ(opened.substr(FrameHeaderSize), body + std::string(126, '\0'));
}

TEST(FrameFormatTest, RefusesToSendWhatItCanNotEncrypt) {
    EXPECT_EQ(buildFrame(Request102, "{}", FrameAES, ""), "");
    EXPECT_EQ(buildFrame(Request102, "{}", FrameRSA, ""), "");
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
