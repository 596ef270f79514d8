#include "app/ui/Alarm.h"

#include "tests/support/ShellTest.h"
#include "tests/support/SoundServer.h"
#include "tests/support/Tone.h"

#include <gmock/gmock.h>

#include <thread>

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
