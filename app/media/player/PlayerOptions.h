#pragma once

#include "app/foundation/sound/AudioOutput.h"
#include "app/media/player/PlayerClock.h"

#include <functional>
#include <memory>

/// What may differ from one start of the player to the next.
struct PlayerOptions {
    /// Makes the loudspeaker when the first sound plays. Called on a thread of the player, which keeps it to itself.
    std::function<std::unique_ptr<AudioOutput>()> createAudioOutput = [] { return AudioOutput::create(); };
    /// A camera that says nothing for so long has gone.
    PlayerSeconds longestSilence{10};
    /// What comes is shown as soon as it can be, also after a gap. Otherwise it may come long before its time.
    bool isLive = false;
};

/// For whoever asks for nothing special.
inline PlayerOptions UsualPlayerOptions;
