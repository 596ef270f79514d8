#pragma once

#include "app/foundation/sound/AudioOutput.h"

#include <memory>

class PulseStream;

/// Plays through the desktop's sound server.
class PulseAudioOutput : public AudioOutput {
public:
    explicit PulseAudioOutput(const std::string& name = USUAL_NAME);
    ~PulseAudioOutput() override;

    void start(const Format& format, const Source& source) override;
    void stop() override;

private:
    const std::string m_name;
    std::unique_ptr<PulseStream> m_stream; // while playing
};
