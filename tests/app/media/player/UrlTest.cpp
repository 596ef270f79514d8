#include "app/media/player/MediaLog.h"
#include "app/media/player/Player.h"
#include "app/media/player/PlayerClock.h"
#include "tests/support/LogRecorder.h"
#include "tests/support/LoopbackServer.h"
#include "tests/support/RtspCamera.h"
#include "tests/support/StreamPage.h"
#include "tests/support/TemporaryHome.h"

#include <gtest/gtest.h>

#include <chrono>
#include <optional>
#include <thread>

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

namespace {

std::shared_ptr<const PlayerPicture> waitForPicture(const StreamPage& page) {
    for (const auto end = Clock::now() + 60s; Clock::now() < end && page.readEnds == 0;)
        if (const auto picture = getVideoFrame())
            return picture;
    return nullptr;
}

void waitForEnd(const StreamPage& page) {
    for (const auto end = Clock::now() + 60s; Clock::now() < end && page.readEnds == 0;)
        std::this_thread::sleep_for(10ms);
}

} // namespace

TEST(PlayerUrl, PlaysACameraInTheNetwork) {
    const RtspCamera camera({"any"});
    StreamPage page;
    startPlayer(camera.url(), page);
    const auto picture = waitForPicture(page);
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture->width, 1280);
    EXPECT_EQ(picture->height, 720);
    for (int i = 0; i < 10; ++i)
        EXPECT_TRUE(waitForPicture(page));
    EXPECT_GE(page.videoIndex, 0);
    EXPECT_GE(page.audioIndex, 0);
    EXPECT_GT(page.packets, 10);
    playerExit();
}

TEST(PlayerUrl, SignsInWithoutTellingThePassword) {
    const RtspCamera camera({"any", "us@er", "p@s/:w"});
    LogRecorder log;
    StreamPage page;
    startPlayer(camera.url("us%40er:p%40s%2F%3Aw@"), page);
    EXPECT_TRUE(waitForPicture(page));
    playerExit();
    startPlayer(camera.url("us%40er:wr%40ng@"), page);
    EXPECT_FALSE(waitForPicture(page));
    EXPECT_EQ(page.readEnds, 1);
    playerExit();
    const std::string text = log.read();
    EXPECT_NE(text.find("open video by local: rtsp://***:***@127.0.0.1:"), std::string::npos) << text;
    for (const char* secret : {"us%40er", "us@er", "p%40s", "p@s", "wr%40ng"})
        EXPECT_EQ(text.find(secret), std::string::npos) << text;
}

TEST(PlayerUrl, FallsBackToDatagrams) {
    const RtspCamera camera({"udp"});
    StreamPage page;
    startPlayer(camera.url(), page);
    EXPECT_TRUE(waitForPicture(page));
    playerExit();
}

TEST(PlayerUrl, SilentCameraEndsThePlay) {
    const RtspCamera camera({"any"});
    StreamPage page;
    PlayerOptions options;
    options.longestSilence = 5s;
    startPlayer(camera.url(), page, options);
    ASSERT_TRUE(waitForPicture(page));
    camera.freeze();
    const auto start = Clock::now();
    waitForEnd(page);
    EXPECT_EQ(page.readEnds, 1);
    // The last packet may come out late, when reading fails for the first time.
    EXPECT_GT(Clock::now() - start, 4s);
    EXPECT_LT(Clock::now() - start, UsualPlayerOptions.longestSilence);
    playerExit();
}

TEST(PlayerUrl, PlaysAStreamOverHttpToItsEnd) {
    const TemporaryHome home;
    const std::string command = "gst-launch-1.0 -q videotestsrc num-buffers=30 ! video/x-raw,width=320,height=240,"
                                "framerate=30/1 ! x264enc tune=zerolatency ! mpegtsmux ! filesink location=" +
                                home.path() + "stream.ts";
    ASSERT_EQ(std::system(command.c_str()), 0);
    LoopbackServer server;
    StreamPage page;
    startPlayer("http://127.0.0.1:" + std::to_string(server.port()) + "/live", page);
    ASSERT_TRUE(server.accept());
    server.write("HTTP/1.0 200 OK\r\n\r\n" + home.read("stream.ts"));
    // Reading may end long before the last picture is due, and a busy machine leaves out some on the way.
    std::optional<double> first;
    double last = 0;
    for (const auto end = Clock::now() + 60s; Clock::now() < end && last - first.value_or(last) < 0.79;)
        if (const auto picture = getVideoFrame()) {
            last = picture->time;
            first = first.value_or(last);
        }
    EXPECT_GE(last - first.value_or(last), 0.79) << "25 pictures";
    playerExit();
}

TEST(PlayerUrl, WhatCannotBeOpenedEndsThePlay) {
    const TemporaryHome home;
    const std::string file = home.write("film.ts", "no film");
    for (const std::string& url :
         {file, "file:" + file, "concat:" + file, std::string("rtsp://127.0.0.1:1/live"), std::string()}) {
        StreamPage page;
        startPlayer(url, page);
        waitForEnd(page);
        EXPECT_EQ(page.readEnds, 1) << url;
        playerExit();
    }
}

TEST(PlayerUrl, StopWaitsForNoNetwork) {
    LoopbackServer silent; // takes connections and says nothing
    StreamPage page;
    for (int round = 0; round < 2; ++round) {
        startPlayer("rtsp://127.0.0.1:" + std::to_string(silent.port()) + "/live", page);
        ASSERT_TRUE(silent.accept());
        const auto start = Clock::now();
        playerDetachView();
        playerExit();
        EXPECT_LT(Clock::now() - start, 5s) << "the network has ten";
    }
    EXPECT_EQ(page.readEnds, 0);
}
