#include "app/player/VideoPlayer.h"

#include "app/media/player/MediaPointers.h"
#include "app/media/player/PictureConverter.h"
#include "app/media/player/Player.h"
#include "engine/platform/FileUtils.h"
#include "tests/support/CameraStream.h"
#include "tests/support/ShellTest.h"
#include "tests/support/StreamPage.h"

#include <algorithm>
#include <chrono>
#include <fstream>
#include <iterator>
#include <thread>

using namespace engine;

namespace {

class VideoPlayerTest : public ShellTest {
protected:
    /// Shows a white picture, and gives the height that it takes up on the screen.
    std::ptrdiff_t measure(const Size& size, const PlayerPicture& picture) {
        scene->removeAllChildren();
        VideoPlayer* player = VideoPlayer::create(size, {});
        scene->addChild(player);
        player->show(picture);
        host().refresh();
        return std::ranges::count(surface().readPicture(), Color4B::WHITE) / 640;
    }
};

TEST_F(VideoPlayerTest, AShortScreenDoesNotMakeThePictureTooTall) {
    const struct {
        Size player;
        int width; // of the picture, which is 36 high
        int shownHeight;
    } CASES[] = {
        {{1138, 640}, 64, 640}, {{1138, 640}, 48, 640}, {{1138, 640}, 96, 640}, // every picture fills a phone
        {{911, 640}, 64, 512},  {{853, 640}, 64, 480},  {{853, 640}, 48, 640},
    };
    for (const auto& [size, width, shownHeight] : CASES) {
        const std::vector<std::uint8_t> white(width * 36 * 4, 255);
        EXPECT_NEAR(measure(size, {width, 36, 0, white}), shownHeight, 1) << size.width << ", " << width;
    }
}

TEST_F(VideoPlayerTest, KeepsTheCamerasShapeHoweverManyRowsItGets) {
    const Size shortScreen(853, 640);
    const FramePointer frame(av_frame_alloc());
    frame->format = AV_PIX_FMT_GRAY8;
    frame->width = 640;
    for (const auto& [height, shownHeight] : {std::pair{480, 640}, {360, 480}}) {
        std::vector<std::uint8_t> white(static_cast<std::size_t>(640 * height), 255);
        frame->height = height;
        frame->data[0] = white.data();
        frame->linesize[0] = 640;
        PictureConverter converter;
        EXPECT_NEAR(measure(shortScreen, *converter.convert(*frame)), shownHeight, 1);
        EXPECT_NEAR(measure(shortScreen, *converter.convertRows(*frame, 100)), shownHeight, 1);
        EXPECT_NEAR(measure(shortScreen, *converter.convert(*frame, 853, 640)), shownHeight, 1); // as when played fast
    }
}

TEST_F(VideoPlayerTest, TakesEverySnapshotOfAWholePicture) {
    const CameraStream stream({.width = 640, .height = 480, .pictures = 1, .sampleRate = 0, .noisy = true});
    StreamPage page;
    page.header = std::make_shared<StreamHeader>(stream.header);
    int pictures = 0;
    VideoPlayer* player = VideoPlayer::create({160, 120}, [&pictures](double) { ++pictures; });
    scene->addChild(player);
    std::vector<std::string> snapshots;
    for (const int visit : {1, 2}) { // to the live picture; in between only some of the rows are wanted
        player->setSnapshot("snapshot.png");
        player->start();
        startPlayer(PAGE_STREAM, page);
        page.push(stream.frames.at(0));
        for (int i = 0; i < 2000 && pictures < visit; ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            host().refresh();
        }
        host().refresh(2);
        playerDetachView();
        player->stop();
        playerExit();
        std::ifstream file(FileUtils::getInstance()->getWritablePath() + "snapshot.png", std::ios::binary);
        snapshots.emplace_back(std::istreambuf_iterator<char>(file), std::istreambuf_iterator<char>());
    }
    ASSERT_FALSE(snapshots[0].empty());
    EXPECT_TRUE(snapshots[0] == snapshots[1]);
}

} // namespace
