#include "app/net/P2PInputBuffer.h"

#include <gtest/gtest.h>

#include <climits>
#include <numeric>

namespace {

constexpr int CAMERA = 5;
constexpr int COOKIE = 9;

std::string liveUnit(char kind, std::string_view data, int cameraId = 57) {
    const auto fields = packInt32(cameraId, static_cast<int>(data.size()));
    return kind + std::string(fields.data(), fields.size()) + std::string(data);
}

std::string dataUnit(std::string_view data) {
    const auto length = packInt32(static_cast<int>(data.size()));
    return '\1' + std::string(length.data(), length.size()) + std::string(data);
}

std::vector<std::string> receive(P2PInputBuffer& buffer, std::string_view stream, int position) {
    buffer.write(stream.substr(static_cast<std::size_t>(position), PEER_CHUNK_SIZE), position);
    return buffer.drain();
}

} // namespace

TEST(P2PInputBuffer, CutsUnitsOutOfChunksInAnyOrder) {
    const std::vector<std::string> sent = {liveUnit(1, "header"), liveUnit(2, std::string(4000, 'a')), liveUnit(3, "b"),
                                           liveUnit(3, std::string(2000, 'c'))};
    const std::string stream = std::accumulate(sent.begin(), sent.end(), std::string());
    std::vector<int> positions;
    for (int position = 0; position < static_cast<int>(stream.size()); position += PEER_CHUNK_SIZE)
        positions.push_back(position);
    do {
        P2PInputBuffer buffer(CAMERA, P2PInputBuffer::LIVE_STREAM, COOKIE);
        std::vector<std::string> units;
        for (const int position : positions) {
            for (int copies = 0; copies < 2; ++copies)
                for (std::string& unit : receive(buffer, stream, position))
                    units.push_back(std::move(unit));
        }
        EXPECT_EQ(units, sent);
        EXPECT_TRUE(buffer.isClosed()) << "A short chunk ends the stream.";
    } while (std::next_permutation(positions.begin(), positions.end()));
}

TEST(P2PInputBuffer, SkipsWhatIsNoUnit) {
    struct Case {
        int kind;
        std::string noise;
        std::string unit;
    };
    const std::string hugeLength = {1, 0, 0, 0, 57, 0x7F, 0, 0, 0};
    const Case cases[] = {{1, "\4", liveUnit(2, "x")},
                          {1, liveUnit(2, "", 57), liveUnit(2, "x")},
                          {1, liveUnit(2, "~~~~", 0), liveUnit(2, "x")},
                          {1, hugeLength, liveUnit(2, "x")},
                          {4, "\2\3", dataUnit("recording")},
                          {4, std::string("\1\0\0\0\0", 5), dataUnit("recording")}};
    for (const Case& row : cases) {
        P2PInputBuffer buffer(CAMERA, row.kind, COOKIE);
        std::string stream = row.noise + row.unit;
        stream.resize(PEER_CHUNK_SIZE + 1, '~');
        receive(buffer, stream, 0);
        EXPECT_EQ(receive(buffer, stream, PEER_CHUNK_SIZE), std::vector<std::string>{row.unit});
    }
}

TEST(P2PInputBuffer, RefusesPositionsOutsideItsRing) {
    P2PInputBuffer buffer(CAMERA, P2PInputBuffer::LIVE_STREAM, COOKIE);
    const std::string chunk(PEER_CHUNK_SIZE, 'x');
    for (const int position : {-1, -PEER_CHUNK_SIZE, INT_MIN, 1, PEER_CHUNK_SIZE - 1, PEER_RING_SIZE,
                               PEER_RING_SIZE + PEER_CHUNK_SIZE, INT_MAX, INT_MAX / PEER_CHUNK_SIZE * PEER_CHUNK_SIZE})
        buffer.write(chunk, position);
    buffer.write(chunk + "x", 0);
    buffer.write(chunk, PEER_RING_SIZE - PEER_CHUNK_SIZE); // the last that fits
    buffer.write(chunk, 0);
    buffer.write(chunk, PEER_CHUNK_SIZE);
    buffer.drain();
    const auto acknowledgement = buffer.takeAcknowledgement({});
    ASSERT_TRUE(acknowledgement);
    EXPECT_EQ(acknowledgement->position, 2 * PEER_CHUNK_SIZE);
    EXPECT_GT(acknowledgement->missing, 0);
}

TEST(P2PInputBuffer, AsksForAMissingChunkOnceInAWhile) {
    using namespace std::chrono_literals;
    P2PInputBuffer buffer(CAMERA, P2PInputBuffer::LIVE_STREAM, COOKIE);
    const std::string stream(100 * PEER_CHUNK_SIZE, 'x');
    P2PInputBuffer::Clock::time_point now(1h);
    const auto wanted = [&](int chunk) { // -1 without an acknowledgement
        receive(buffer, stream, chunk * PEER_CHUNK_SIZE);
        const auto acknowledgement = buffer.takeAcknowledgement(now);
        return acknowledgement ? acknowledgement->missing : -1;
    };
    EXPECT_EQ(wanted(0), -1);
    EXPECT_EQ(wanted(3), 2);
    EXPECT_EQ(wanted(4), -1);
    EXPECT_EQ(wanted(1), -1) << "The other is on its way.";
    now += 50ms;
    EXPECT_EQ(wanted(5), 1) << "It got lost again.";
    EXPECT_EQ(wanted(7), -1);
    EXPECT_EQ(wanted(2), 1) << "The next gap.";
    EXPECT_LT(buffer.getPatience(), 100ms);
    EXPECT_EQ(wanted(6), -1);

    EXPECT_EQ(buffer.getPatience(), 2s);
    for (int silence = 0; silence < 10; ++silence) {
        const auto reminder = buffer.takeReminder(now);
        ASSERT_TRUE(reminder);
        EXPECT_EQ(reminder->position, 8 * PEER_CHUNK_SIZE);
        EXPECT_GT(reminder->missing, 0);
    }
    EXPECT_FALSE(buffer.takeReminder(now)) << "The camera has gone.";
}
