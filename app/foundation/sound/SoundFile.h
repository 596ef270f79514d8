#pragma once

#include "app/foundation/sound/AudioOutput.h"

#include <cstdint>
#include <string>
#include <vector>

/// A short sound, whole in memory.
struct SoundFile {
    AudioOutput::Format format;
    std::vector<std::int16_t> samples; // as `AudioOutput` takes them

    /// Reads a resource: uncompressed CAF with 16 bits a sample. Any other gives no samples.
    static SoundFile load(const std::string& name);
};
