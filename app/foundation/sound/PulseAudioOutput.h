#pragma once

#include "app/foundation/sound/AudioOutput.h"

#include <memory>

class PulseStream;

/// Plays through the desktop's sound server.
class PulseAudioOutput : public AudioOutput {
public:
    PulseAudioOutput();
    ~PulseAudioOutput() override;

    void start(const Format& format, const Source& source) override;
    void stop() override;

private:
    std::unique_ptr<PulseStream> m_stream; // while playing
};
