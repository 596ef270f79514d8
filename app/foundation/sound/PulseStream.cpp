#include "app/foundation/sound/PulseStream.h"

#include "engine/core/Log.h"

#include <pulse/pulseaudio.h>

namespace {

constexpr char NAME[] = "Brindlemar"; // in the desktop's list of what plays and records

} // namespace

PulseStream::PulseStream(const AudioOutput::Format& format, const Connect& connect,
                         const std::function<void()>& onFailure)
    : m_format(format),
      m_connect(connect),
      m_onFailure(onFailure),
      m_loop(pa_threaded_mainloop_new()),
      m_context(pa_context_new(pa_threaded_mainloop_get_api(m_loop), NAME)) {
    pa_context_set_state_callback(
        m_context, [](pa_context*, void* self) { static_cast<PulseStream*>(self)->onContextChange(); }, this);
    // Starting a server would take its time, and is the desktop's business.
    if (pa_context_connect(m_context, nullptr, PA_CONTEXT_NOAUTOSPAWN, nullptr) >= 0)
        pa_threaded_mainloop_start(m_loop);
}

PulseStream::~PulseStream() {
    pa_threaded_mainloop_stop(m_loop); // its thread has ended: the rest needs no lock
    if (m_stream) {
        pa_stream_set_state_callback(m_stream, nullptr, nullptr);
        pa_stream_unref(m_stream);
    }
    pa_context_set_state_callback(m_context, nullptr, nullptr);
    pa_context_disconnect(m_context);
    pa_context_unref(m_context);
    pa_threaded_mainloop_free(m_loop);
}

void PulseStream::onContextChange() {
    const pa_context_state_t state = pa_context_get_state(m_context);
    if (state == PA_CONTEXT_READY)
        open();
    else if (state == PA_CONTEXT_FAILED)
        fail();
}

void PulseStream::open() {
    const pa_sample_spec samples = {PA_SAMPLE_S16NE, static_cast<std::uint32_t>(m_format.sampleRate),
                                    static_cast<std::uint8_t>(m_format.channels)};
    m_stream = pa_stream_new(m_context, NAME, &samples, nullptr);
    if (!m_stream) {
        fail();
        return;
    }
    pa_stream_set_state_callback(
        m_stream,
        [](pa_stream* stream, void* self) {
            if (pa_stream_get_state(stream) == PA_STREAM_FAILED)
                static_cast<PulseStream*>(self)->fail();
        },
        this);
    m_connect(m_stream);
}

void PulseStream::fail() const {
    engine::log("No sound: %s", pa_strerror(pa_context_errno(m_context)));
    if (m_onFailure)
        m_onFailure();
}
