#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>

/// Plays one stream of sound on the machine's loudspeaker. A machine without one plays nothing and says nothing.
/// Its operations belong to one thread.
class AudioOutput {
public:
    struct Format {
        int sampleRate = 0; // frames a second
        int channels = 0;
    };
    /// Fills the whole buffer with the next samples, those of a frame side by side; with zeros when it has none.
    /// Runs on the output's own thread and must not wait.
    using Source = std::function<void(std::span<std::int16_t> samples)>;

    /// From the call of the source to the moment when the end of its samples is heard.
    static constexpr std::chrono::milliseconds LATENCY{100};

    /// What the desktop's mixer shows. It remembers a volume for each name.
    static constexpr char USUAL_NAME[] = "Brindlemar";

    /// The one that fits the machine. It reaches for the loudspeaker when it starts, not before. What must be heard
    /// though the user has turned a camera down has a name of its own.
    static std::unique_ptr<AudioOutput> create(const std::string& name = USUAL_NAME);

    virtual ~AudioOutput() = default;

    /// Returns at once. Takes the place of what was playing.
    virtual void start(const Format& format, const Source& source) = 0;
    /// Silent at once; the source is not called any more after this returns.
    virtual void stop() = 0;
};
