#include "app/foundation/sound/PulseAudioInput.h"
#include "app/foundation/sound/PulseAudioOutput.h"
#include "app/foundation/sound/SoundFile.h"
#include "app/foundation/sound/SoundPlayer.h"
#include "tests/support/SoundServer.h"
#include "tests/support/TemporaryHome.h"

#include <gtest/gtest.h>

#include <atomic>
#include <cstdlib>
#include <optional>
#include <thread>

using namespace std::chrono_literals;

namespace {

/// Gives the samples when asked.
class SilentOutput : public AudioOutput {
public:
    void start(const Format& format, const Source& source) override { m_source = source; }
    void stop() override { m_source = nullptr; }

    Source m_source;
};

/// A loudspeaker that never falls silent, and somebody who listens to the microphone.
class SoundServerTest : public testing::Test {
protected:
    static constexpr int PLAYED = 5000; // each sample

    SoundServerTest() {
        m_output.start({SoundServer::SAMPLE_RATE, 1},
                       [](std::span<std::int16_t> samples) { std::ranges::fill(samples, std::int16_t(PLAYED)); });
        const auto hear = [this](std::span<const std::int16_t> samples) {
            m_heard += samples.size();
            // What the user speaks jumps over it.
            m_played += std::ranges::count_if(samples, [](int sample) { return std::abs(sample - PLAYED) < 100; });
        };
        m_input.start({SoundServer::MICROPHONE_RATE, 1}, hear, [this] { m_isMissing = true; });
    }

    bool hearsTheUser() {
        m_heard = 0;
        for (int i = 0; i < 200 && m_heard == 0; ++i) {
            m_server->speak(400);
            wait();
        }
        return m_heard > 0;
    }
    void wait() {
        m_server->hear(); // or the loudspeaker would wait
        std::this_thread::sleep_for(50ms);
    }

    const TemporaryHome m_home;
    std::optional<SoundServer> m_server{std::in_place, m_home.path(), SoundServer::Microphone::PRESENT};
    std::atomic<std::size_t> m_heard = 0;     // samples
    std::atomic<std::ptrdiff_t> m_played = 0; // of these from the loudspeaker
    std::atomic<bool> m_isMissing = false;
    PulseAudioOutput m_output;
    PulseAudioInput m_input;
};

} // namespace

TEST_F(SoundServerTest, SoundGoesOnAfterTheServerStartsAnew) {
    ASSERT_TRUE(hearsTheUser());
    ASSERT_EQ(m_server->listen(1000).size(), 1000U);
    m_server.reset();
    m_server.emplace(m_home.path(), SoundServer::Microphone::PRESENT);
    EXPECT_TRUE(hearsTheUser());
    EXPECT_EQ(m_server->listen(1000).size(), 1000U);
}

TEST_F(SoundServerTest, WhatTheLoudspeakerPlaysIsNoMicrophone) {
    ASSERT_TRUE(hearsTheUser());
    m_server->unplugMicrophone();
    for (int i = 0; i < 80; ++i) // longer than it takes to begin anew
        wait();
    EXPECT_TRUE(m_isMissing);
    m_server->plugMicrophoneIn();
    EXPECT_TRUE(hearsTheUser());
    EXPECT_EQ(m_played, 0);
}

TEST(SoundTest, SpeakerPlaysWhatTheSourceGives) {
    const TemporaryHome home;
    const SoundServer server(home.path());
    PulseAudioOutput output;
    output.start({22050, 1}, [next = 0](std::span<std::int16_t> samples) mutable {
        for (std::int16_t& sample : samples)
            sample = static_cast<std::int16_t>(++next % 30'000);
    });
    const std::vector<std::int16_t> heard = server.listen(20'000);
    output.stop();
    ASSERT_EQ(heard.size(), 20'000);
    for (int i = 0; i < 20'000; ++i)
        ASSERT_EQ(heard[i], i + 1);
}

TEST(SoundTest, WithoutAServerNothingWaits) {
    const TemporaryHome home;
    for (const std::string& server : {"unix:" + home.path() + "nothing", std::string("no server at all")}) {
        ::setenv("PULSE_SERVER", server.c_str(), 1);
        int calls = 0;
        PulseAudioOutput output;
        output.start({22050, 1}, [&calls](std::span<std::int16_t>) { ++calls; });
        output.stop();
        EXPECT_EQ(calls, 0);
    }
}

TEST(SoundTest, BellRepeats) {
    const TemporaryHome home;
    const SoundFile bell = SoundFile::load("doorbell.caf");
    EXPECT_EQ(bell.format.sampleRate, 22050);
    EXPECT_EQ(bell.format.channels, 1);
    ASSERT_GT(bell.samples.size(), 22050);

    auto output = std::make_unique<SilentOutput>();
    const SilentOutput& heard = *output;
    SoundPlayer player(std::move(output));
    player.playLooped("doorbell.caf");
    std::vector<std::int16_t> samples(bell.samples.size());
    for (int round = 0; round < 2; ++round) {
        heard.m_source(samples);
        EXPECT_EQ(samples, bell.samples);
    }
    player.stop();
    player.playLooped("sound that is not there.caf");
    EXPECT_FALSE(heard.m_source);
}

TEST(SoundTest, DamagedFilesGiveWhatTheyHold) {
    const TemporaryHome home;
    std::ifstream file(std::string(std::getenv("BRINDLEMAR_RESOURCES")) + "/doorbell.caf", std::ios::binary);
    std::string bell(80, '\0');
    file.read(bell.data(), 80);
    for (std::size_t size = 0; size <= bell.size(); ++size) {
        const SoundFile sound = SoundFile::load(home.write(std::to_string(size), bell.substr(0, size)));
        EXPECT_EQ(sound.samples.size(), size <= 68 ? 0 : (size - 68) / 2) << size;
    }
    for (std::size_t place = 0; place < bell.size(); ++place) {
        std::string damaged = bell;
        damaged[place] = '\xff';
        SoundFile::load(home.write("damaged", damaged));
    }
}
