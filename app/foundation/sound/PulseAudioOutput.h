#pragma once

#include "app/foundation/sound/AudioOutput.h"

#include <cstddef>

struct pa_context;
struct pa_stream;
struct pa_threaded_mainloop;

/// Plays through the desktop's sound server: PulseAudio, or PipeWire in its place.
class PulseAudioOutput : public AudioOutput {
public:
    PulseAudioOutput() = default;
    ~PulseAudioOutput() override;
    PulseAudioOutput(const PulseAudioOutput&) = delete;
    PulseAudioOutput& operator=(const PulseAudioOutput&) = delete;

    void start(const Format& format, const Source& source) override;
    void stop() override;

private:
    // On the loop's thread
    void openStream();
    void fill(std::size_t bytes);

    Format m_format;
    Source m_source;
    pa_threaded_mainloop* m_loop = nullptr; // with a thread of its own, while playing
    pa_context* m_context = nullptr;
    pa_stream* m_stream = nullptr; // once the server has answered
};
