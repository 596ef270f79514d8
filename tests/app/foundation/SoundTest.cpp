#include "app/foundation/sound/PulseAudioOutput.h"
#include "app/foundation/sound/SoundFile.h"
#include "app/foundation/sound/SoundPlayer.h"
#include "tests/support/TemporaryHome.h"

#include <gtest/gtest.h>

#include <chrono>
#include <csignal>
#include <cstdlib>
#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

/// A sound server of the test's own, whose loudspeaker is a pipe.
class SoundServer {
public:
    explicit SoundServer(const TemporaryHome& home) {
        ::setenv("PULSE_RUNTIME_PATH", home.path().c_str(), 1);
        ::setenv("PULSE_SERVER", ("unix:" + home.path() + "sound").c_str(), 1);
        const std::string script =
            home.write("sound.pa", "load-module module-native-protocol-unix auth-anonymous=1 socket=" + home.path() +
                                       "sound\nload-module module-pipe-sink file=" + home.path() +
                                       "speaker format=s16ne rate=22050 channels=1\n");
        std::string arguments[] = {
            "pulseaudio",      "-n", "--daemonize=no", "--use-pid-file=no", "--exit-idle-time=-1", "--log-level=error",
            "--file=" + script};
        std::vector<char*> argv;
        for (std::string& argument : arguments)
            argv.push_back(argument.data());
        argv.push_back(nullptr);
        ::posix_spawnp(&m_process, argv[0], nullptr, nullptr, argv.data(), environ);
        for (int i = 0; i < 1000 && m_speaker < 0; ++i) {
            ::usleep(10'000);
            if (::access((home.path() + "sound").c_str(), F_OK) == 0)
                m_speaker = ::open((home.path() + "speaker").c_str(), O_RDONLY | O_NONBLOCK);
        }
    }
    ~SoundServer() {
        ::kill(m_process, SIGTERM);
        ::waitpid(m_process, nullptr, 0);
        ::close(m_speaker);
    }

    /// What comes next out of the loudspeaker without the silence, which fills the pipe while the server waits.
    /// Less after ten seconds.
    std::vector<std::int16_t> listen(std::size_t count) const {
        std::vector<std::int16_t> heard;
        pollfd speaker = {m_speaker, POLLIN, 0};
        std::int16_t samples[1024];
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
        while (heard.size() < count && std::chrono::steady_clock::now() < end) {
            ::poll(&speaker, 1, 1000);
            const ssize_t size = ::read(m_speaker, samples, sizeof(samples));
            for (ssize_t i = 0; i < size / 2; ++i)
                if (samples[i] != 0)
                    heard.push_back(samples[i]);
        }
        heard.resize(std::min(heard.size(), count));
        return heard;
    }

private:
    pid_t m_process = 0;
    int m_speaker = -1;
};

/// Gives the samples when asked.
class SilentOutput : public AudioOutput {
public:
    void start(const Format& format, const Source& source) override { m_source = source; }
    void stop() override { m_source = nullptr; }

    Source m_source;
};

} // namespace

TEST(SoundTest, SpeakerPlaysWhatTheSourceGives) {
    const TemporaryHome home;
    const SoundServer server(home);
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
