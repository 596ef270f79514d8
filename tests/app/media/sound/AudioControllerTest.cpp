#include "app/media/sound/AudioController.h"
#include "tests/support/FakeSound.h"
#include "tests/support/Tone.h"

#include <gmock/gmock.h>

#include <cmath>
#include <numbers>

using namespace testing;

namespace {

std::vector<std::int16_t> tone(int pitch, int count) {
    std::vector<std::int16_t> samples;
    for (int i = 0; i < count; ++i)
        samples.push_back(static_cast<std::int16_t>(
            16'384 * std::sin(2 * std::numbers::pi * pitch * i / AudioController::SAMPLE_RATE)));
    return samples;
}

std::string bytesOf(const std::vector<std::int16_t>& samples) {
    return {reinterpret_cast<const char*>(samples.data()), samples.size() * 2};
}

class AudioControllerTest : public Test {
protected:
    FakeInput* const input = new FakeInput;
    FakeOutput* const output = new FakeOutput;
    AudioController controller{CAACEncoder::Framing::ADTS, std::unique_ptr<AudioInput>(input),
                               std::unique_ptr<AudioOutput>(output)};
};

} // namespace

TEST_F(AudioControllerTest, WhatIsHeardHereIsPlayedThere) {
    std::vector<int> levels;
    std::vector<std::string> frames;
    controller.setPcmCallback([&](const std::vector<std::int16_t>& samples, int level) {
        EXPECT_EQ(samples.size(), 1024U);
        levels.push_back(level);
    });
    controller.setAacCallback([&](const std::string& aac) { frames.push_back(aac); });
    controller.startRecord();
    const std::vector<std::int16_t> spoken = tone(500, 8192);
    for (std::size_t start = 0; start < spoken.size(); start += 512)
        input->hear(std::span(spoken).subspan(start, 512));
    input->hear(std::vector<std::int16_t>(1024));
    ASSERT_EQ(frames.size(), 9U);
    EXPECT_EQ(levels.front(), -6);
    EXPECT_EQ(levels.back(), -120);

    controller.startPlay();
    for (const std::string& frame : frames) {
        if (frame.empty())
            continue;
        EXPECT_TRUE(frame.starts_with("\xFF\xF1"));
        controller.pushAudioData(frame, AudioController::Coding::AAC);
    }
    EXPECT_NEAR(pitchOf(output->play(8000), AudioController::SAMPLE_RATE), 500, 10);
}

TEST_F(AudioControllerTest, LastWordsAreEncodedToo) {
    std::vector<std::string> frames;
    controller.setAacCallback([&](const std::string& aac) {
        if (!aac.empty())
            frames.push_back(aac);
    });
    controller.startRecord();
    input->hear(std::vector<std::int16_t>(5120));
    input->hear(tone(500, 1500));
    controller.finishRecord();
    for (const std::string& frame : frames)
        controller.pushAudioData(frame, AudioController::Coding::AAC);
    controller.startPlay();
    const std::vector<std::int16_t> heard = output->play(10'000);
    EXPECT_NEAR(pitchOf(heard, AudioController::SAMPLE_RATE), 500, 10);
    constexpr int LOUD = 1500 * 7 / 8; // the others are where the tone passes zero
    EXPECT_NEAR(std::ranges::count_if(heard, [](int sample) { return std::abs(sample) > 100; }), LOUD, 50);
}

TEST_F(AudioControllerTest, HearsNothingWhileItIsHeldOrItsOwnSoundIsInTheAir) {
    int blocks = 0;
    controller.setPcmCallback([&](const auto&, int) { ++blocks; });
    controller.startRecord();
    controller.startPlay();
    const std::vector<std::int16_t> block = tone(500, 1024);
    controller.pushAudioData(bytesOf(block), AudioController::Coding::PCM);
    input->hear(block);
    EXPECT_EQ(blocks, 0);
    EXPECT_EQ(output->play(1024), block);
    for (int i = 0; i < 3; ++i) { // the last word
        output->play(1024);
        input->hear(block);
    }
    EXPECT_EQ(blocks, 0);
    input->hear(block);
    EXPECT_EQ(blocks, 1);
    controller.setCaptureHeld(true);
    input->hear(block);
    EXPECT_EQ(blocks, 1);
}

TEST_F(AudioControllerTest, PlaysBlocksOfAnySizeAndSilenceBetween) {
    controller.startPlay();
    const std::vector<std::int16_t> sound = tone(500, 5000);
    controller.pushAudioData(bytesOf(sound), AudioController::Coding::PCM);
    EXPECT_EQ(controller.getAudioDataCount(), 5U);
    controller.pushAudioData(std::string(9000, '\xFF'), AudioController::Coding::AAC);
    EXPECT_EQ(controller.getAudioDataCount(), 5U);
    controller.pushAudioData(std::string(900, '\xFF'), AudioController::Coding::AAC); // damaged
    std::vector<std::int16_t> heard;
    for (int i = 0; i < 8; ++i)
        std::ranges::copy(output->play(700), std::back_inserter(heard));
    std::vector<std::int16_t> expected = sound;
    expected.resize(5600);
    EXPECT_EQ(heard, expected);
    controller.pushAudioData(bytesOf(sound), AudioController::Coding::PCM);
    controller.cleanAudioData();
    EXPECT_EQ(output->play(2), (std::vector<std::int16_t>{0, 0}));
}

TEST_F(AudioControllerTest, LeavesOutTheOldestAfterAStalledLine) {
    const struct {
        std::int16_t arriving;
        std::int16_t firstPlayed;
    } CASES[] = {{12, 1}, {70, 59}}; // blocks; a line's usual unevenness loses nothing
    for (const auto& [arriving, firstPlayed] : CASES) {
        for (std::int16_t i = 1; i <= arriving; ++i)
            controller.pushAudioData(bytesOf(std::vector<std::int16_t>(1024, i)), AudioController::Coding::PCM);
        controller.startPlay();
        for (int i = firstPlayed; i <= arriving; ++i)
            EXPECT_THAT(output->play(1024), Each(i));
        EXPECT_THAT(output->play(1024), Each(0));
    }
}

TEST_F(AudioControllerTest, IsNotDeafForLongAfterALoudspeakerThatWasAway) {
    controller.startRecord();
    controller.startPlay();
    int blocks = 0;
    controller.setPcmCallback([&](const auto&, int) { ++blocks; });
    const std::vector<std::int16_t> block = tone(500, 1024);
    for (int i = 0; i < 1000; ++i)
        controller.pushAudioData(bytesOf(block), AudioController::Coding::PCM);
    output->play(10 * AudioController::SAMPLE_RATE);
    for (int i = 0; i < 4; ++i)
        input->hear(block);
    EXPECT_EQ(blocks, 1);
}
