#include "app/foundation/sound/PulseAudioOutput.h"

#include "engine/core/Log.h"

#include <pulse/pulseaudio.h>

namespace {

constexpr char NAME[] = "Brindlemar"; // in the desktop's list of what plays

} // namespace

std::unique_ptr<AudioOutput> AudioOutput::create() {
    return std::make_unique<PulseAudioOutput>();
}

PulseAudioOutput::~PulseAudioOutput() {
    stop();
}

void PulseAudioOutput::start(const Format& format, const Source& source) {
    stop();
    m_format = format;
    m_source = source;
    m_loop = pa_threaded_mainloop_new();
    m_context = pa_context_new(pa_threaded_mainloop_get_api(m_loop), NAME);
    pa_context_set_state_callback(
        m_context,
        [](pa_context* context, void* output) {
            if (pa_context_get_state(context) == PA_CONTEXT_READY)
                static_cast<PulseAudioOutput*>(output)->openStream();
        },
        this);
    // Starting a server would take its time, and is the desktop's business.
    if (pa_context_connect(m_context, nullptr, PA_CONTEXT_NOAUTOSPAWN, nullptr) < 0) {
        engine::log("No sound: %s", pa_strerror(pa_context_errno(m_context)));
        stop();
        return;
    }
    pa_threaded_mainloop_start(m_loop);
}

void PulseAudioOutput::stop() {
    if (!m_loop)
        return;
    pa_threaded_mainloop_stop(m_loop); // its thread has ended: the rest needs no lock
    if (m_stream)
        pa_stream_unref(m_stream);
    pa_context_set_state_callback(m_context, nullptr, nullptr);
    pa_context_disconnect(m_context);
    pa_context_unref(m_context);
    pa_threaded_mainloop_free(m_loop);
    m_stream = nullptr;
    m_context = nullptr;
    m_loop = nullptr;
    m_source = nullptr;
}

void PulseAudioOutput::openStream() {
    const pa_sample_spec samples = {PA_SAMPLE_S16NE, static_cast<std::uint32_t>(m_format.sampleRate),
                                    static_cast<std::uint8_t>(m_format.channels)};
    m_stream = pa_stream_new(m_context, NAME, &samples, nullptr);
    if (!m_stream) {
        engine::log("No sound: %s", pa_strerror(pa_context_errno(m_context)));
        return;
    }
    pa_stream_set_write_callback(
        m_stream,
        [](pa_stream*, std::size_t bytes, void* output) { static_cast<PulseAudioOutput*>(output)->fill(bytes); }, this);
    constexpr auto SERVER_DECIDES = static_cast<std::uint32_t>(-1);
    const pa_buffer_attr buffer = {
        SERVER_DECIDES,
        static_cast<std::uint32_t>(pa_usec_to_bytes(std::chrono::microseconds(LATENCY).count(), &samples)),
        SERVER_DECIDES, SERVER_DECIDES, SERVER_DECIDES};
    pa_stream_connect_playback(m_stream, nullptr, &buffer, PA_STREAM_ADJUST_LATENCY, nullptr, nullptr);
}

void PulseAudioOutput::fill(std::size_t bytes) {
    void* buffer = nullptr;
    if (pa_stream_begin_write(m_stream, &buffer, &bytes) < 0 || !buffer)
        return;
    m_source({static_cast<std::int16_t*>(buffer), bytes / sizeof(std::int16_t)});
    pa_stream_write(m_stream, buffer, bytes, nullptr, 0, PA_SEEK_RELATIVE);
}
