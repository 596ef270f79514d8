#pragma once

#include <algorithm>
#include <chrono>
#include <cmath>
#include <csignal>
#include <cstdint>
#include <cstdlib>
#include <fcntl.h>
#include <fstream>
#include <gtest/gtest.h>
#include <numbers>
#include <poll.h>
#include <spawn.h>
#include <string>
#include <sys/wait.h>
#include <unistd.h>
#include <utility>
#include <vector>

/// A sound server of the test's own, whose loudspeaker and microphone are pipes. It remembers volumes, as a desktop's
/// does. Where PulseAudio isn't installed, the test that wants one is skipped.
class SoundServer {
public:
    enum class Microphone { NONE, PRESENT };

    static constexpr int SAMPLE_RATE = 22050;
    static constexpr int MICROPHONE_RATE = 8000;

    /// Keeps its files in the folder, which ends with "/".
    explicit SoundServer(const std::string& folder, Microphone microphone = Microphone::NONE)
        : m_microphonePath(folder + "microphone") {
        if (std::system("command -v pulseaudio >/dev/null") != 0)
            skipTest();
        ::setenv("PULSE_RUNTIME_PATH", folder.c_str(), 1);
        ::setenv("PULSE_STATE_PATH", folder.c_str(), 1);
        ::setenv("PULSE_SERVER", ("unix:" + folder + "sound").c_str(), 1);
        std::ofstream script(folder + "sound.pa");
        script << "load-module module-native-protocol-unix auth-anonymous=1 socket=" << folder << "sound\n"
               << "load-module module-stream-restore\n"
               << "load-module module-pipe-sink file=" << folder
               << "speaker format=s16ne channels=1 use_system_clock_for_timing=yes"
               << " rate=" << SAMPLE_RATE << '\n';
        script.close();
        std::string arguments[] = {"pulseaudio",
                                   "-n",
                                   "--daemonize=no",
                                   "--use-pid-file=no",
                                   "--exit-idle-time=-1",
                                   "--log-level=error",
                                   "--file=" + folder + "sound.pa"};
        std::vector<char*> argv;
        for (std::string& argument : arguments)
            argv.push_back(argument.data());
        argv.push_back(nullptr);
        ::posix_spawnp(&m_process, argv[0], nullptr, nullptr, argv.data(), environ);
        for (int i = 0; i < 1000 && m_speaker < 0; ++i) {
            ::usleep(10'000);
            if (::access((folder + "sound").c_str(), F_OK) == 0)
                m_speaker = ::open((folder + "speaker").c_str(), O_RDONLY | O_NONBLOCK);
        }
        if (microphone == Microphone::PRESENT)
            plugMicrophoneIn();
    }
    ~SoundServer() {
        ::kill(m_process, SIGTERM);
        ::waitpid(m_process, nullptr, 0);
        ::close(m_speaker);
        ::close(m_microphone);
    }
    SoundServer(const SoundServer&) = delete;
    SoundServer& operator=(const SoundServer&) = delete;

    /// What has come out of the loudspeaker since the last call. Let little time pass between two: it waits when its
    /// pipe is full.
    std::vector<std::int16_t> hear() const {
        std::vector<std::int16_t> heard;
        std::int16_t samples[1024];
        for (ssize_t size = 0; (size = ::read(m_speaker, samples, sizeof samples)) > 0;)
            heard.insert(heard.end(), samples, samples + size / 2);
        return heard;
    }

    /// What comes next without the silence, which fills the pipe while the server waits. Less after ten seconds.
    std::vector<std::int16_t> listen(std::size_t count) const {
        std::vector<std::int16_t> heard;
        pollfd speaker = {m_speaker, POLLIN, 0};
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
        while (heard.size() < count && std::chrono::steady_clock::now() < end) {
            ::poll(&speaker, 1, 1000);
            std::ranges::copy_if(hear(), std::back_inserter(heard), [](std::int16_t sample) { return sample != 0; });
        }
        heard.resize(std::min(heard.size(), count));
        return heard;
    }

    /// The user does, in the desktop's mixer.
    static void muteWhatPlays() {
        control("list short sink-inputs | cut -f 1 | xargs -I {} pactl set-sink-input-mute {} 1");
    }

    void plugMicrophoneIn() {
        control("load-module module-pipe-source format=s16ne channels=1 rate=" + std::to_string(MICROPHONE_RATE) +
                " file=" + m_microphonePath);
        m_microphone = ::open(m_microphonePath.c_str(), O_WRONLY | O_NONBLOCK);
    }
    void unplugMicrophone() {
        control("unload-module module-pipe-source");
        ::close(std::exchange(m_microphone, -1));
    }

    /// The next twentieth of a second of a tone. The microphone takes it as fast as it comes.
    void speak(int pitch) {
        std::int16_t samples[MICROPHONE_RATE / 20];
        for (std::int16_t& sample : samples)
            sample = static_cast<std::int16_t>(12'000 *
                                               std::sin(2 * std::numbers::pi * pitch * m_spoken++ / MICROPHONE_RATE));
        if (::write(m_microphone, samples, sizeof samples) < 0)
            std::perror("The microphone");
    }

private:
    [[noreturn]] static void skipTest() {
        [] { GTEST_SKIP() << "PulseAudio isn't here: a desktop's PipeWire excludes it"; }();
        const testing::TestPartResult skipped(testing::TestPartResult::kSkip, __FILE__, __LINE__, "");
        throw testing::AssertionException(skipped); // which leaves the test's body, too
    }
    static void control(const std::string& command) {
        if (std::system(("pactl " + command + " >/dev/null").c_str()) != 0)
            std::perror("pactl");
    }

    const std::string m_microphonePath;
    pid_t m_process = 0;
    int m_microphone = -1;
    int m_spoken = 0; // samples
    int m_speaker = -1;
};
