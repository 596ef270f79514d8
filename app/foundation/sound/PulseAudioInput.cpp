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
        AudioOutput::USUAL_NAME, format, [this](pa_stream* stream) { open(stream); }, onMissing);
}

void PulseAudioInput::stop() {
    m_stream.reset();
}

void PulseAudioInput::open(pa_stream* stream) {
    m_record = stream;
    pa_context* const server = pa_stream_get_context(stream);
    // A microphone that is plugged in later becomes the server's choice.
    pa_context_set_subscribe_callback(
        server,
        [](pa_context*, pa_subscription_event_type_t, std::uint32_t, void* self) {
            static_cast<PulseAudioInput*>(self)->findMicrophone();
        },
        this);
    pa_operation_unref(pa_context_subscribe(server, PA_SUBSCRIPTION_MASK_SERVER, nullptr, nullptr));
    findMicrophone();
}

void PulseAudioInput::findMicrophone() {
    if (pa_stream_get_state(m_record) == PA_STREAM_UNCONNECTED)
        pa_operation_unref(
            pa_context_get_source_info_by_name(pa_stream_get_context(m_record), "@DEFAULT_SOURCE@", onSource, this));
}

void PulseAudioInput::onSource(pa_context* /*server*/, const pa_source_info* source, int end, void* self) {
    if (end <= 0) // at the end of the list it has been taken
        static_cast<PulseAudioInput*>(self)->takeSource(source);
}

void PulseAudioInput::takeSource(const pa_source_info* source) {
    // Without a microphone the server offers what the loudspeaker plays.
    if (!source || source->monitor_of_sink != PA_INVALID_INDEX) {
        m_onMissing();
        pa_stream_disconnect(m_record); // if it records: another one takes its place, and looks anew
        return;
    }
    m_microphone = source->index;
    if (pa_stream_get_state(m_record) == PA_STREAM_UNCONNECTED)
        record();
}

void PulseAudioInput::record() {
    pa_stream_set_read_callback(
        m_record, [](pa_stream*, std::size_t, void* self) { static_cast<PulseAudioInput*>(self)->read(); }, this);
    constexpr auto SERVER_DECIDES = static_cast<std::uint32_t>(-1);
    const pa_buffer_attr buffer = {SERVER_DECIDES, SERVER_DECIDES, SERVER_DECIDES, SERVER_DECIDES, FRAGMENT_SIZE};
    pa_stream_connect_record(m_record, nullptr, &buffer, PA_STREAM_ADJUST_LATENCY);
}

void PulseAudioInput::read() {
    // When the microphone is unplugged the server goes on with another source, be it what the loudspeaker plays.
    const std::uint32_t source = pa_stream_get_device_index(m_record);
    const bool isMicrophone = source == m_microphone;
    if (!isMicrophone)
        pa_operation_unref(
            pa_context_get_source_info_by_index(pa_stream_get_context(m_record), source, onSource, this));
    const void* samples = nullptr;
    std::size_t bytes = 0;
    while (pa_stream_peek(m_record, &samples, &bytes) >= 0 && bytes > 0) {
        if (samples && isMicrophone) // otherwise a gap
            m_receive({static_cast<const std::int16_t*>(samples), bytes / sizeof(std::int16_t)});
        pa_stream_drop(m_record);
    }
}
