#pragma once

#include "app/foundation/sound/AudioOutput.h"

#include <memory>
#include <string>

/// Plays the program's short sounds, one at a time. Main thread only.
class SoundPlayer {
public:
    explicit SoundPlayer(std::unique_ptr<AudioOutput> output);

    /// Plays a resource (see `SoundFile`) over and over, from its beginning.
    void playLooped(const std::string& name);
    void stop();

private:
    std::unique_ptr<AudioOutput> m_output;
};
