#include "app/media/serving/UnitEncryption.h"

#include "app/net/AccountData.h"
#include "tests/support/AccountTest.h"

#include <gmock/gmock.h>

#include <utility>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

constexpr std::size_t HEAD_SIZE = 9;

class UnitEncryptionTest : public AccountTest {
protected:
    using Sizes = std::vector<std::pair<bool, std::size_t>>; // whole units or pieces

    UnitEncryptionTest() { account().setStreamKey("0123456789abcdef"); }

    Sizes encrypt(std::size_t unitSize, bool isAlone = false) {
        Sizes sizes;
        for (const EncryptedPiece& piece :
             encryption.encrypt({StreamFrame::VIDEO, 1, std::string(unitSize - HEAD_SIZE, 'x')}, isAlone))
            sizes.emplace_back(piece.isWholeUnit(), piece.bytes.size());
        return sizes;
    }

    UnitEncryption encryption;
};

TEST_F(UnitEncryptionTest, SendsWholeBlocksAndKeepsTheRestForTheNextUnit) {
    EXPECT_THAT(encrypt(15), IsEmpty());
    EXPECT_THAT(encrypt(17), ElementsAre(std::pair(false, 32)));
    EXPECT_THAT(encrypt(109, true), ElementsAre(std::pair(true, 112))); // nothing was left
    EXPECT_THAT(encrypt(20), ElementsAre(std::pair(false, 16)));
    EXPECT_THAT(encrypt(16, true), ElementsAre(std::pair(false, 16), std::pair(true, 16)));
}

TEST_F(UnitEncryptionTest, NothingLeavesInTheClear) {
    account().setStreamKey("");
    EXPECT_THAT(encrypt(32), ElementsAre(std::pair(false, 0)));
    EXPECT_THAT(encrypt(32, true), ElementsAre(std::pair(true, 0)));
}

TEST(LoneKeyFramesTest, AreMoreThanASecondApart) {
    LoneKeyFrames keyFrames;
    const auto take = [&](std::uint8_t type, std::uint32_t time) { return keyFrames.take({type, time, "x"}); };
    EXPECT_TRUE(take(StreamFrame::KEY_FRAME, 0)); // or what follows the first would be in no recording
    EXPECT_FALSE(take(StreamFrame::KEY_FRAME, 1000));
    EXPECT_FALSE(take(StreamFrame::VIDEO, 1001));
    EXPECT_TRUE(take(StreamFrame::KEY_FRAME, 1001));
    EXPECT_FALSE(take(StreamFrame::KEY_FRAME, 2001));
    EXPECT_FALSE(take(StreamFrame::KEY_FRAME, 900)); // a clock that was set back
    EXPECT_TRUE(take(StreamFrame::KEY_FRAME, 2002));
}

} // namespace
