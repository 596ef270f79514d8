#include "app/player/StreamIntake.h"

#include "app/foundation/Crypto.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/AccountData.h"
#include "tests/support/AccountTest.h"

#include <gmock/gmock.h>

#include <chrono>
#include <thread>
#include <utility>

using Kind = RelayPage::StreamData;
using testing::ElementsAre;

namespace {

std::string unit(std::uint8_t type, std::uint32_t time, const std::string& payload = "picture") {
    return static_cast<char>(type) + int32ToBigEndian(static_cast<int>(time)) +
           int32ToBigEndian(static_cast<int>(payload.size())) + payload;
}

class StreamIntakeTest : public AccountTest {
protected:
    StreamIntakeTest() {
        AccountData::getInstance()->setStreamKey(KEY);
        intake.open();
    }

    void receiveWhole(const std::string& bytes) {
        unsigned char chain[16] = {};
        intake.receive(EncodeAESBuffer(KEY, bytes, chain), Kind::WHOLE_UNIT);
    }

    /// What the player would get now.
    std::vector<StreamFrame> take() {
        std::vector<StreamFrame> frames;
        std::stop_source stop;
        std::jthread impatience([&stop] {
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
            stop.request_stop();
        });
        while (std::optional<StreamFrame> frame = intake.pop(stop.get_token()))
            frames.push_back(std::move(*frame));
        return frames;
    }
    std::vector<std::uint32_t> takeTimes() {
        std::vector<std::uint32_t> times;
        for (const StreamFrame& frame : take())
            times.push_back(frame.timestamp);
        return times;
    }

    static constexpr char KEY[] = "0123456789abcdef";
    StreamIntake intake;
};

TEST_F(StreamIntakeTest, PutsPiecesTogether) {
    std::string bytes;
    for (std::uint32_t i = 0; i < 4; ++i)
        bytes += unit(StreamFrame::VIDEO, 1000 + i, std::string(20 + i, static_cast<char>('a' + i)));
    bytes.resize((bytes.size() + 15) / 16 * 16);
    unsigned char chain[16] = {};
    const std::string encrypted = EncodeAESBuffer(KEY, bytes, chain);
    for (std::size_t start = 0; start < encrypted.size(); start += 16)
        intake.receive(std::string_view(encrypted).substr(start, 16), Kind::PIECE);
    const std::vector<StreamFrame> frames = take();
    ASSERT_EQ(frames.size(), 4U);
    EXPECT_EQ(frames[3].payload, std::string(23, 'd'));

    // A whole unit ends a piece that was cut off, and the next pieces begin anew.
    intake.receive(std::string_view(encrypted).substr(0, 16), Kind::PIECE);
    receiveWhole(unit(StreamFrame::KEY_FRAME, 1100));
    intake.receive(encrypted, Kind::PIECE);
    EXPECT_EQ(take().size(), 5U);
}

TEST_F(StreamIntakeTest, GivesThePlayerOneTimeWithoutGaps) {
    constexpr auto VIDEO = StreamFrame::VIDEO;
    constexpr auto AUDIO = StreamFrame::AUDIO;
    constexpr auto KEY_FRAME = StreamFrame::KEY_FRAME;
    const struct {
        const char* what;
        std::vector<std::pair<std::uint8_t, std::uint32_t>> units;
        std::vector<std::uint32_t> times;
    } cases[] = {
        {"begins at 0", {{KEY_FRAME, 5000}, {VIDEO, 5040}}, {0, 40}},
        {"an old unit, and one from far ahead", {{KEY_FRAME, 5000}, {VIDEO, 4999}, {VIDEO, 15001}}, {0}},
        {"small steps back", {{KEY_FRAME, 5000}, {VIDEO, 5040}, {AUDIO, 5020}}, {0, 40, 20}},
        {"a gap", {{KEY_FRAME, 5000}, {VIDEO, 20000}, {KEY_FRAME, 20040}, {VIDEO, 20080}}, {0, 100, 140}},
        {"a clock that begins anew",
         {{KEY_FRAME, 5000}, {VIDEO, 5040}, {VIDEO, 0}, {KEY_FRAME, 40}, {VIDEO, 80}},
         {0, 40, 140, 180}},
        {"from time 0 on", {{KEY_FRAME, 0}, {VIDEO, 40}}, {0, 40}},
    };
    for (const auto& [what, units, times] : cases) {
        intake.open();
        for (const auto& [type, time] : units)
            receiveWhole(unit(type, time));
        EXPECT_EQ(takeTimes(), times) << what;
    }
}

TEST_F(StreamIntakeTest, KnowsWhatTheCamerasClockSaid) {
    for (const std::uint32_t time : {5000U, 5500U, 20000U, 20500U}) // at 0, 500, 600 and 1100
        receiveWhole(unit(StreamFrame::KEY_FRAME, time));
    std::vector<std::uint32_t> times;
    for (const std::uint32_t time : {0U, 500U, 599U, 600U, 1100U})
        times.push_back(intake.toCameraTime(time));
    EXPECT_THAT(times, ElementsAre(5000, 5500, 5599, 20000, 20500));
}

TEST_F(StreamIntakeTest, KeepsNothingOfAnotherStreamAndNotTooMuchOfItsOwn) {
    for (std::uint32_t i = 0; i < 400; ++i)
        receiveWhole(unit(StreamFrame::KEY_FRAME, i));
    EXPECT_EQ(take().size(), StreamIntake::CAPACITY);

    receiveWhole(unit(StreamFrame::KEY_FRAME, 500));
    intake.close();
    receiveWhole(unit(StreamFrame::KEY_FRAME, 600));
    intake.open();
    EXPECT_TRUE(take().empty());
    receiveWhole(unit(StreamFrame::KEY_FRAME, 700));
    EXPECT_THAT(takeTimes(), ElementsAre(0));
}

} // namespace
