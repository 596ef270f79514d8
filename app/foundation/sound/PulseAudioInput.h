#pragma once

#include "app/foundation/sound/AudioInput.h"

struct pa_context;
struct pa_source_info;
struct pa_stream;
class PulseStream;

/// Records through the desktop's sound server.
class PulseAudioInput : public AudioInput {
public:
    PulseAudioInput();
    ~PulseAudioInput() override;

    void start(const AudioOutput::Format& format, const Receiver& receive, const MissingCallback& onMissing) override;
    void stop() override;

private:
    // On the stream's thread
    void open(pa_stream* stream);
    void findMicrophone();
    static void onSource(pa_context* server, const pa_source_info* source, int end, void* self);
    void takeSource(const pa_source_info* source);
    void record();
    void read();

    Receiver m_receive;
    MissingCallback m_onMissing;
    pa_stream* m_record = nullptr;         // m_stream's
    std::uint32_t m_microphone = 0;        // the number that the server gave it
    std::unique_ptr<PulseStream> m_stream; // while recording
};
