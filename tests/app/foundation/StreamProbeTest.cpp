#include "app/foundation/StreamProbe.h"

#include <arpa/inet.h>
#include <atomic>
#include <chrono>
#include <cstdlib>
#include <fstream>
#include <gtest/gtest.h>
#include <poll.h>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

using namespace std::chrono_literals;

namespace {

/// An 8-bit sound of 1000 silent samples.
std::string waveFile() {
    std::string wave(
        "RIFF\x0c\x04\0\0WAVEfmt \x10\0\0\0\x01\0\x01\0\x40\x1f\0\0\x40\x1f\0\0\x01\0\x08\0data\xe8\x03\0\0", 44);
    return wave + std::string(1000, '\x80');
}

enum class Manner { ANSWER, STAY_SILENT, TRICKLE };

/// Serves one stream over HTTP on loopback.
class StreamServer {
public:
    explicit StreamServer(Manner manner) : m_listener(socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        bind(m_listener, reinterpret_cast<sockaddr*>(&address), size);
        listen(m_listener, 4);
        getsockname(m_listener, reinterpret_cast<sockaddr*>(&address), &size);
        m_url = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port)) + "/live";
        m_thread = std::thread([this, manner] { serve(manner); });
    }
    ~StreamServer() {
        m_stopped = true;
        m_thread.join();
        close(m_listener);
    }

    const std::string& url() const { return m_url; }

private:
    void serve(Manner manner) {
        while (!m_stopped) {
            pollfd waiting{m_listener, POLLIN, 0};
            if (poll(&waiting, 1, 20) != 1)
                continue;
            const int peer = accept(m_listener, nullptr, nullptr);
            char request[2048];
            [[maybe_unused]] const auto got = read(peer, request, sizeof request);
            if (manner == Manner::ANSWER)
                reply(peer, "HTTP/1.0 200 OK\r\nContent-Length: 1044\r\n\r\n" + waveFile());
            else if (manner == Manner::TRICKLE)
                reply(peer, "HTTP/1.0 200 OK\r\nX-Endless: ");
            while (manner != Manner::ANSWER && !m_stopped) {
                std::this_thread::sleep_for(100ms);
                if (manner == Manner::TRICKLE && !reply(peer, "x"))
                    break;
            }
            close(peer);
        }
    }

    static bool reply(int peer, const std::string& text) {
        return send(peer, text.data(), text.size(), MSG_NOSIGNAL) > 0;
    }

    int m_listener;
    std::string m_url;
    std::atomic<bool> m_stopped = false;
    std::thread m_thread;
};

} // namespace

TEST(StreamProbe, OpensAStreamFromTheNetwork) {
    const StreamServer server(Manner::ANSWER);
    EXPECT_EQ(openStreamProbe(server.url()), 1);
}

TEST(StreamProbe, NeverOpensLocalFiles) {
    std::string path = testing::TempDir() + "stream.XXXXXX";
    close(mkstemp(path.data()));
    std::ofstream(path) << waveFile();
    for (const std::string& url : {path, "file:" + path, "concat:" + path, "subfile,,start,0,end,0,,:" + path})
        EXPECT_EQ(openStreamProbe(url), 0) << url;
    EXPECT_EQ(openStreamProbe(""), 0);
    unlink(path.c_str());
}

TEST(StreamProbe, GivesUpOnPeersThatDoNotGetAnywhere) {
    for (const auto& [manner, limit] : {std::pair{Manner::STAY_SILENT, 3s}, {Manner::TRICKLE, 8s}}) {
        const StreamServer server(manner);
        const auto start = std::chrono::steady_clock::now();
        EXPECT_EQ(openStreamProbe(server.url()), 0);
        EXPECT_LT(std::chrono::steady_clock::now() - start, limit);
    }
}

TEST(StreamProbe, EndsWhenItIsStopped) {
    const StreamServer server(Manner::TRICKLE);
    std::stop_source stop;
    const std::jthread stopper([&stop] {
        std::this_thread::sleep_for(100ms);
        stop.request_stop();
    });
    const auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(openStreamProbe(server.url(), stop.get_token()), 0);
    EXPECT_LT(std::chrono::steady_clock::now() - start, 3s) << "the peer has five";
}
