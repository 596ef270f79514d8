#include "app/foundation/sound/PulseAudioInput.h"

#include "app/foundation/sound/PulseStream.h"

#include <pulse/pulseaudio.h>

namespace {

constexpr std::uint32_t FRAGMENT_SIZE = 2048; // bytes

} // namespace

std::unique_ptr<AudioInput> AudioInput::create() {
    return std::make_unique<PulseAudioInput>();
}

PulseAudioInput::PulseAudioInput() = default;

PulseAudioInput::~PulseAudioInput() = default;

void PulseAudioInput::start(const AudioOutput::Format& format, const Receiver& receive,
                            const MissingCallback& onMissing) {
    stop();
    m_receive = receive;
    m_onMissing = onMissing;
    m_stream = std::make_unique<PulseStream>(
        format, [this](pa_stream* stream) { findMicrophone(stream); }, onMissing);
}

void PulseAudioInput::stop() {
    m_stream.reset();
}

void PulseAudioInput::findMicrophone(pa_stream* stream) {
    m_record = stream;
    const auto take = [](pa_context*, const pa_source_info* source, int end, void* self) {
        if (end <= 0) // at the end of the list it has been taken
            static_cast<PulseAudioInput*>(self)->takeSource(source);
    };
    pa_operation_unref(
        pa_context_get_source_info_by_name(pa_stream_get_context(stream), "@DEFAULT_SOURCE@", take, this));
}

void PulseAudioInput::takeSource(const pa_source_info* source) {
    // Without a microphone the server offers what the loudspeaker plays.
    if (!source || source->monitor_of_sink != PA_INVALID_INDEX) {
        m_onMissing();
        return;
    }
    pa_stream_set_read_callback(
        m_record, [](pa_stream*, std::size_t, void* self) { static_cast<PulseAudioInput*>(self)->read(); }, this);
    constexpr auto SERVER_DECIDES = static_cast<std::uint32_t>(-1);
    const pa_buffer_attr buffer = {SERVER_DECIDES, SERVER_DECIDES, SERVER_DECIDES, SERVER_DECIDES, FRAGMENT_SIZE};
    pa_stream_connect_record(m_record, nullptr, &buffer, PA_STREAM_ADJUST_LATENCY);
}

void PulseAudioInput::read() const {
    const void* samples = nullptr;
    std::size_t bytes = 0;
    while (pa_stream_peek(m_record, &samples, &bytes) >= 0 && bytes > 0) {
        if (samples) // otherwise a gap
            m_receive({static_cast<const std::int16_t*>(samples), bytes / sizeof(std::int16_t)});
        pa_stream_drop(m_record);
    }
}
