#include "app/foundation/sound/PulseAudioOutput.h"

#include "app/foundation/sound/PulseStream.h"

#include <pulse/pulseaudio.h>

namespace {

void fill(pa_stream* stream, std::size_t bytes, void* source) {
    void* buffer = nullptr;
    if (pa_stream_begin_write(stream, &buffer, &bytes) < 0 || !buffer)
        return;
    (*static_cast<const AudioOutput::Source*>(source))(
        {static_cast<std::int16_t*>(buffer), bytes / sizeof(std::int16_t)});
    pa_stream_write(stream, buffer, bytes, nullptr, 0, PA_SEEK_RELATIVE);
}

} // namespace

std::unique_ptr<AudioOutput> AudioOutput::create(const std::string& name) {
    return std::make_unique<PulseAudioOutput>(name);
}

PulseAudioOutput::PulseAudioOutput(const std::string& name) : m_name(name) {}

PulseAudioOutput::~PulseAudioOutput() = default;

void PulseAudioOutput::start(const Format& format, const Source& source) {
    const auto connect = [source = std::make_shared<Source>(source)](pa_stream* stream) {
        pa_stream_set_write_callback(stream, fill, source.get());
        constexpr auto SERVER_DECIDES = static_cast<std::uint32_t>(-1);
        const auto latency = static_cast<std::uint32_t>(
            pa_usec_to_bytes(std::chrono::microseconds(LATENCY).count(), pa_stream_get_sample_spec(stream)));
        const pa_buffer_attr buffer = {SERVER_DECIDES, latency, SERVER_DECIDES, SERVER_DECIDES, SERVER_DECIDES};
        pa_stream_connect_playback(stream, nullptr, &buffer, PA_STREAM_ADJUST_LATENCY, nullptr, nullptr);
    };
    stop();
    m_stream = std::make_unique<PulseStream>(m_name, format, connect, nullptr);
}

void PulseAudioOutput::stop() {
    m_stream.reset();
}
