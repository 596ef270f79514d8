#include "app/ui/Alarm.h"

#include "app/ui/BaseLayout.h"
#include "engine/ui/KeyboardFocus.h"
#include "tests/support/ShellTest.h"
#include "tests/support/SoundServer.h"
#include "tests/support/Tone.h"

#include <gmock/gmock.h>

#include <thread>

using Key = engine::EventKeyboard::KeyCode;

class AlarmTest : public ShellTest {};

TEST_F(AlarmTest, IsHeardWhileItIsShown) {
    const ::TemporaryHome folder;
    const SoundServer speaker(folder.path());
    Alarm::show();
    EXPECT_GT(pitchOf(speaker.listen(SoundServer::SAMPLE_RATE), SoundServer::SAMPLE_RATE), 600);
    Alarm::hide();
    host().refresh();
    std::this_thread::sleep_for(std::chrono::seconds(1)); // for what is on its way
    speaker.hear();
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    EXPECT_THAT(speaker.hear(), testing::Each(0));
}

TEST_F(AlarmTest, TakesAFingerAtOnceAndKeysAfterASecond) {
    engine::ui::KeyboardFocus::start("focus-ring.png");
    BaseLayout::listenToKeys();
    const auto page = engine::makeRef<BaseLayout>();
    page->init();
    scene->addChild(page);
    for (const std::vector<Key>& keys :
         std::vector<std::vector<Key>>{{Key::ENTER}, {Key::BACK}, {Key::TAB, Key::ENTER}, {Key::TAB, Key::SPACE}}) {
        Alarm::show();
        for (const bool counts : {false, true}) {
            host().refresh(counts ? 15 : 50);
            for (const Key key : keys) {
                surface().keyPressed(key);
                surface().keyReleased(key);
            }
            EXPECT_EQ(AlarmShown, !counts) << testing::PrintToString(static_cast<int>(keys.back()));
        }
    }
    Alarm::show();
    surface().keyPressed(Key::ENTER);
    host().refresh(65);
    surface().keyReleased(Key::ENTER);
    EXPECT_TRUE(AlarmShown); // it was pressed too early
    tap({320, 160});
    EXPECT_FALSE(AlarmShown);
}
