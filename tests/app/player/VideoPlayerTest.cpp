#include "app/player/VideoPlayer.h"

#include "app/media/player/Player.h"
#include "tests/support/ShellTest.h"

#include <algorithm>

using namespace engine;

namespace {

using VideoPlayerTest = ShellTest;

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
        scene->removeAllChildren();
        VideoPlayer* player = VideoPlayer::create(size, {});
        scene->addChild(player);
        const std::vector<std::uint8_t> white(width * 36 * 4, 255);
        player->show({width, 36, 0, white});
        host().refresh();
        const std::vector<Color4B> screen = surface().readPicture();
        const auto rows = std::ranges::count(screen, Color4B::WHITE) / 640;
        EXPECT_NEAR(rows, shownHeight, 1) << size.width << ", " << width;
    }
}

} // namespace
