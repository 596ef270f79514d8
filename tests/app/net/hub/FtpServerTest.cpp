#include "app/net/hub/FtpServer.h"

#include "app/net/AccountData.h"
#include "tests/support/AccountTest.h"
#include "tests/support/FtpCamera.h"

#include <gmock/gmock.h>

#include <condition_variable>
#include <cstdlib>
#include <optional>

using testing::ElementsAre;
using testing::StartsWith;

namespace {

using namespace std::chrono_literals;

const std::string GREETING = "220 Camera Hub Ftp Server\r\n";
const std::string WELCOME = GREETING + "331 Password required\r\n230 User logged in\r\n";

class FtpServerTest : public AccountTest {
protected:
    FtpServerTest() {
        account().setFtpPassword("gull");
        m_server.setLoginCallback([this](int, const std::string& user, const std::string&) { note("login " + user); });
        m_server.setStoreBeginCallback([this](int) { note("begin"); });
        m_server.setDataReceivedCallback([this](int, const std::string& bytes, int) {
            const std::lock_guard lock(m_mutex);
            m_file += bytes;
        });
        m_server.setStoreEndCallback([this](int) { note("end"); });
        m_server.setDataErrorCallback([this](int) { note("error"); });
        m_server.setControlCloseCallback([this](int) { note("close"); });
        m_server.setControlErrorCallback([this](int) { note("close"); });
        while (m_server.start("127.0.0.1", m_port, 0) != 0)
            ++m_port;
    }

    void note(const std::string& event) {
        const std::lock_guard lock(m_mutex);
        m_events.push_back(event);
        m_grown.notify_all();
    }
    /// Waits for the last of them. Since the last call.
    std::vector<std::string> eventsUntil(const std::string& last) {
        std::unique_lock lock(m_mutex);
        m_grown.wait_for(lock, 15s, [&] { return !m_events.empty() && m_events.back() == last; });
        return std::exchange(m_events, {});
    }

    /// What has come since the last call.
    std::string takeFile() {
        const std::lock_guard lock(m_mutex);
        return std::exchange(m_file, {});
    }

    static void logIn(const LoopbackClient& camera) {
        camera.write("USER 12-7\r\nPASS gull\r\n");
        EXPECT_EQ(camera.read(WELCOME.size()), WELCOME);
    }
    int m_port = 20'000 + ::getpid() % 12'000; // below those that the system gives to anybody

private:
    std::mutex m_mutex;
    std::condition_variable m_grown;
    std::vector<std::string> m_events;
    std::string m_file;

protected:
    FtpServer m_server; // calls the others until its end
};

TEST_F(FtpServerTest, TakesFilesOfUsualPrograms) {
    std::string clip(3'000'000, '\0');
    for (std::size_t i = 0; i < clip.size(); ++i)
        clip[i] = static_cast<char>(i * i >> 7);
    const std::string path = m_home.write("alarm.mp4", clip);
    const std::string port = std::to_string(m_port);
    const std::string programs[] = {
        "curl -sS --disable-epsv -T " + path + " ftp://12-7:gull@127.0.0.1:" + port +
            "/2026/alarm.mp4 --ftp-create-dirs",
        "/usr/bin/python3 -c 'import ftplib; camera = ftplib.FTP(); camera.connect(\"127.0.0.1\", " + port +
            "); camera.login(\"12-7\", \"gull\"); camera.storbinary(\"STOR alarm.mp4\", open(\"" + path +
            "\", \"rb\")); camera.quit()'",
    };
    for (const std::string& program : programs) {
        EXPECT_EQ(std::system(program.c_str()), 0) << program;
        EXPECT_THAT(eventsUntil("close"), ElementsAre("login 12-7", "begin", "end", "close")) << program;
        EXPECT_TRUE(takeFile() == clip) << program;
    }
}

TEST_F(FtpServerTest, CommandsMayComeInAnyPieces) {
    const std::string commands =
        "user  12-7\r\nPASS gull\r\nTYPE I\nPWD\r\nCWD /a b\r\nMKD x\r\nSYST\r\nLIST\r\n\r\nQUIT\r\n";
    const std::string replies =
        WELCOME + "200 Type set to I\r\n257 \"/\" is the current directory\r\n250 CWD command sucessful\r\n"
                  "257 / mkd dir\r\n215 UNIX \r\n502 Command not implemented\r\n"
                  "502 Command not implemented\r\n221 Goodbye\r\n";
    for (const std::size_t size : {std::size_t{1}, std::size_t{7}, std::size_t{16}, commands.size()}) {
        const LoopbackClient camera(m_port);
        for (std::size_t start = 0; start < commands.size(); start += size) {
            camera.write(commands.substr(start, size));
            std::this_thread::sleep_for(1ms);
        }
        EXPECT_EQ(camera.read(replies.size()), replies) << size;
    }
}

TEST_F(FtpServerTest, NothingIsTakenWithoutTheAccountsPassword) {
    const std::string refusals =
        "331 Password required\r\n530 Not logged in\r\n530 Not logged in\r\n530 Not logged in\r\n";
    for (const char* password : {"crow", "gull ", ""}) {
        const LoopbackClient camera(m_port);
        camera.write("USER 12-7\r\nPASS " + std::string(password) + "\r\nPASV\r\nSTOR a\r\n");
        EXPECT_EQ(camera.read(GREETING.size() + refusals.size()), GREETING + refusals) << password;
    }
    account().setFtpPassword("");
    const LoopbackClient camera(m_port);
    camera.write("USER 12-7\r\nPASS \r\nPASV\r\nSTOR a\r\n");
    EXPECT_EQ(camera.read(GREETING.size() + refusals.size()), GREETING + refusals);
}

TEST_F(FtpServerTest, ACameraMayHurry) {
    std::optional<LoopbackClient> camera(std::in_place, m_port);
    logIn(*camera);
    {
        const LoopbackClient data(openFtpUpload(*camera));
        data.write(std::string(500'000, 'c'));
    }
    std::this_thread::sleep_for(200ms);
    camera->write("STOR a\r\nQUIT\r\n");
    camera.reset();
    EXPECT_THAT(eventsUntil("close"), ElementsAre("login 12-7", "begin", "end", "close"));
    EXPECT_EQ(takeFile(), std::string(500'000, 'c'));
}

TEST_F(FtpServerTest, SendsOneFileAfterTheOther) {
    const LoopbackClient camera(m_port);
    logIn(camera);
    for (const std::string content : {"first", "second"}) {
        const int port = openFtpUpload(camera);
        camera.write("STOR a\r\nNOOP\r\n");
        EXPECT_THAT(readFtpReply(camera), StartsWith("125 "));
        {
            const LoopbackClient data(port);
            data.write(content);
        }
        EXPECT_THAT(readFtpReply(camera), StartsWith("502 "));
        EXPECT_THAT(readFtpReply(camera), StartsWith("226 "));
        eventsUntil("end");
        EXPECT_EQ(takeFile(), content);
    }
}

TEST_F(FtpServerTest, EndlessLinesEndTheConnection) {
    const LoopbackClient camera(m_port);
    EXPECT_EQ(camera.read(GREETING.size()), GREETING);
    camera.write(std::string(5000, 'A'));
    EXPECT_TRUE(camera.isClosed());
    EXPECT_THAT(eventsUntil("close"), ElementsAre("close"));
}

TEST_F(FtpServerTest, StrangersCostLittle) {
    const std::string lineEnds(1'000'000, '\n');
    const LoopbackClient deaf(m_port);
    deaf.write(lineEnds);
    EXPECT_THAT(eventsUntil("close"), ElementsAre("close"));

    // Nor may one who hears all answers go on for ever.
    const LoopbackClient idler(m_port);
    for (int i = 0; i < 40; ++i) {
        idler.write("\n");
        readFtpReply(idler);
    }
    EXPECT_THAT(eventsUntil("close"), ElementsAre("close"));
}

TEST_F(FtpServerTest, SixteenCamerasAreServedAtOnceWhoeverElseIsThere) {
    std::vector<std::unique_ptr<LoopbackClient>> strangers;
    for (int i = 0; i < 100; ++i)
        strangers.push_back(std::make_unique<LoopbackClient>(m_port));
    std::vector<std::unique_ptr<LoopbackClient>> sockets;
    for (int i = 0; i < 16; ++i) {
        const LoopbackClient& camera = *sockets.emplace_back(std::make_unique<LoopbackClient>(m_port));
        logIn(camera);
        const int port = openFtpUpload(camera);
        sockets.push_back(std::make_unique<LoopbackClient>(port));
        camera.write("STOR a\r\n");
        EXPECT_THAT(readFtpReply(camera), StartsWith("125 ")) << i;
    }
}

TEST_F(FtpServerTest, WhoVanishesLeavesHisPlace) {
    m_server.stop();
    m_server.setPatience({.signIn = 500ms, .upload = 1s, .rest = 1500ms});
    ASSERT_EQ(m_server.start("127.0.0.1", m_port, 0), 0);
    const LoopbackClient stranger(m_port);
    const LoopbackClient resting(m_port);
    logIn(resting);
    const LoopbackClient uploading(m_port);
    logIn(uploading);
    const LoopbackClient data(openFtpUpload(uploading));
    uploading.write("STOR a\r\n");
    data.write("half a clip");
    for (const LoopbackClient* client : {&stranger, &uploading, &data, &resting}) {
        client->read(1000, 3000);
        EXPECT_TRUE(client->isClosed());
    }
    EXPECT_FALSE(m_server.hasClients());
}

TEST_F(FtpServerTest, TakesLongClips) {
    const LoopbackClient camera(m_port);
    logIn(camera);
    {
        const LoopbackClient data(openFtpUpload(camera));
        camera.write("STOR a\r\n");
        EXPECT_THAT(readFtpReply(camera), StartsWith("125 "));
        const std::string block(10'000'000, 'v');
        for (int i = 0; i < 15; ++i)
            data.write(block);
    }
    EXPECT_THAT(readFtpReply(camera), StartsWith("226 "));
    EXPECT_EQ(takeFile().size(), 150'000'000U);
}

TEST_F(FtpServerTest, EndlessFilesAreCut) {
    m_server.stop();
    m_server.setLargestFile(1'000'000);
    ASSERT_EQ(m_server.start("127.0.0.1", m_port, 0), 0);
    const LoopbackClient camera(m_port);
    logIn(camera);
    const LoopbackClient data(openFtpUpload(camera));
    camera.write("STOR a\r\n");
    EXPECT_THAT(readFtpReply(camera), StartsWith("125 "));
    data.write(std::string(20'000'000, 'v'));
    EXPECT_THAT(readFtpReply(camera), StartsWith("552 "));
    EXPECT_THAT(eventsUntil("end"), ElementsAre("login 12-7", "begin", "end"));
    EXPECT_LT(takeFile().size(), 2'000'000U);
}

TEST_F(FtpServerTest, TheNextServerTakesTheSamePortWhileACameraIsConnected) {
    const LoopbackClient camera(m_port);
    logIn(camera);
    m_server.stop();
    EXPECT_EQ(m_server.start("127.0.0.1", m_port, 0), 0);
}

TEST_F(FtpServerTest, StoppingEndsUploads) {
    const LoopbackClient camera(m_port);
    logIn(camera);
    const LoopbackClient data(openFtpUpload(camera));
    camera.write("STOR a\r\n");
    eventsUntil("begin");
    m_server.stop();
    EXPECT_THAT(eventsUntil("close"), ElementsAre("close"));
    EXPECT_TRUE(data.isClosed());
}

} // namespace
