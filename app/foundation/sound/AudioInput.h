#pragma once

#include "app/foundation/sound/AudioOutput.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <span>

/// Hears what the machine's microphone does. Its operations belong to one thread.
class AudioInput {
public:
    // Both run on the input's own thread and must not wait.

    /// Gets the next samples, those of a frame side by side.
    using Receiver = std::function<void(std::span<const std::int16_t> samples)>;
    /// There is no microphone, or it has gone. The receiver runs again as soon as there is one.
    using MissingCallback = std::function<void()>;

    /// The one that fits the machine. It reaches for the microphone when it starts, not before.
    static std::unique_ptr<AudioInput> create();

    virtual ~AudioInput() = default;

    /// Returns at once.
    virtual void start(const AudioOutput::Format& format, const Receiver& receive,
                       const MissingCallback& onMissing) = 0;
    /// Neither function runs any more after this returns.
    virtual void stop() = 0;
};
