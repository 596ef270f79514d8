#include "app/net/P2POutputBuffer.h"

#include "app/net/PeerSocket.h"
#include "tests/support/DatagramPort.h"
#include "tests/support/NetworkNamespace.h"

#include <gtest/gtest.h>

#include <climits>

namespace {

constexpr int VIEWER = 5;
constexpr int COOKIE = 9;

class SendingSocket : public PeerSocket {
public:
    explicit SendingSocket(const PeerAddress& viewer) : PeerSocket(1) {
        m_peers[VIEWER].address = viewer;
        openSocket();
    }

private:
    void onDatagram(std::string_view /*bytes*/, const PeerAddress& /*sender*/) override {}
    void onSilence() override {}
};

class P2POutputBufferTest : public testing::Test {
protected:
    /// Positions of the chunks that have arrived. Each must hold its own part of the stream.
    std::vector<int> sentPositions() {
        std::vector<int> positions;
        // Loopback delivers before the send returns.
        for (std::string bytes; !(bytes = m_viewer.receive(0)).empty();) {
            const int position = readInt32(bytes, 13);
            EXPECT_EQ(bytes.size(), 17U + PEER_CHUNK_SIZE);
            EXPECT_EQ(bytes.substr(17), m_stream.substr(static_cast<std::size_t>(position), PEER_CHUNK_SIZE));
            positions.push_back(position);
        }
        return positions;
    }

    void write(char firstByte, std::size_t size) {
        std::string unit(size, '\0');
        for (char& byte : unit)
            byte = static_cast<char>(m_count++ * 31 >> 3);
        unit[0] = firstByte;
        m_stream += unit;
        m_buffer.write(unit);
    }

    /// Fills the window with units that can be told apart; gives the number of chunks that went out.
    std::size_t fill() {
        std::size_t sent = 0;
        write(1, PEER_CHUNK_SIZE);
        for (std::size_t chunks = 0; (chunks = sentPositions().size()) > 0; write(2, PEER_CHUNK_SIZE))
            sent += chunks;
        return sent;
    }

    NetworkNamespace m_network;
    DatagramPort m_viewer;
    SendingSocket m_socket{m_viewer.address()};
    P2POutputBuffer m_buffer{VIEWER, 1, COOKIE, &m_socket};
    std::string m_stream;
    unsigned m_count = 0;
};

} // namespace

TEST_F(P2POutputBufferTest, BeginsWithAUnitThatBeginsAnew) {
    m_buffer.write("\2 makes no sense yet" + std::string(3000, 'x'));
    EXPECT_TRUE(sentPositions().empty());
    write(1, 3000);
    EXPECT_EQ(sentPositions(), (std::vector{0, 1380}));
    write(2, 1140); // with the 240 bytes left over
    EXPECT_EQ(sentPositions(), (std::vector{2760}));
}

TEST_F(P2POutputBufferTest, NeverOutgrowsItsWindow) {
    EXPECT_EQ(fill(), 999U);

    m_buffer.onAck(12'420, 0);
    write(2, PEER_CHUNK_SIZE);
    EXPECT_TRUE(sentPositions().empty()) << "Too little room to go on.";
    m_buffer.onAck(13'800, 0);
    write(2, PEER_CHUNK_SIZE);
    EXPECT_EQ(sentPositions().size(), 3U) << "All that waited.";

    // What no viewer says in earnest opens no room.
    for (const int position : {INT_MIN, -1, 0, 12'420, 2'000'000, INT_MAX})
        m_buffer.onAck(position, 0);
    std::size_t sent = 0;
    for (int i = 0; i < 100; ++i) {
        write(2, PEER_CHUNK_SIZE);
        sent += sentPositions().size();
    }
    EXPECT_EQ(sent, 7U);
}

TEST_F(P2POutputBufferTest, SendsAgainWhatTheViewerLacks) {
    write(1, 7 * PEER_CHUNK_SIZE);
    sentPositions();
    m_buffer.onAck(2760, 3);
    EXPECT_EQ(sentPositions(), (std::vector{2760, 4140, 5520}));
    m_buffer.onAck(6900, INT_MAX);
    EXPECT_EQ(sentPositions(), (std::vector{6900, 8280}));
    m_buffer.onAck(2760, 3);
    EXPECT_TRUE(sentPositions().empty()) << "An old acknowledgement that was overtaken.";

    // Once round the ring
    for (int position = 9660; position < 3 * PEER_RING_SIZE; position += PEER_CHUNK_SIZE) {
        write(2, PEER_CHUNK_SIZE);
        m_buffer.onAck(position, 0);
        sentPositions();
    }
    const int last = 3 * PEER_RING_SIZE - PEER_CHUNK_SIZE;
    m_buffer.onAck(last, 5);
    EXPECT_EQ(sentPositions(), std::vector{last});
}

TEST_F(P2POutputBufferTest, DropsWholeChainsWhenTheViewerHasGone) {
    fill();
    write(2, 2'000'000);
    write(2, 2'000'000);
    m_buffer.write('\2' + std::string(2'000'000, 'x'));
    m_buffer.write("\3 a piece that would follow the dropped unit");
    m_buffer.write("\1 a header in the middle of what waits");

    // The viewer is back. It gets all that waited, and a new chain.
    int last = 0;
    for (int chunks = 100; chunks <= 3900; chunks += 100) {
        m_buffer.onAck(chunks * PEER_CHUNK_SIZE, 0);
        write(2, 10);
        const std::vector<int> positions = sentPositions();
        last = positions.empty() ? last : positions.back();
    }
    EXPECT_EQ(last, static_cast<int>(m_stream.size()) / PEER_CHUNK_SIZE * PEER_CHUNK_SIZE - PEER_CHUNK_SIZE);
}
