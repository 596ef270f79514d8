#include "app/foundation/sound/PulseStream.h"

#include "engine/core/Log.h"

#include <pulse/pulseaudio.h>

#include <utility>

PulseStream::PulseStream(const std::string& name, const AudioOutput::Format& format, const Connect& connect,
                         const std::function<void()>& onFailure)
    : m_name(name),
      m_format(format),
      m_connect(connect),
      m_onFailure(onFailure),
      m_loop(pa_threaded_mainloop_new()) {
    connectToServer();
    pa_threaded_mainloop_start(m_loop);
}

PulseStream::~PulseStream() {
    pa_threaded_mainloop_stop(m_loop); // its thread has ended: the rest needs no lock
    leaveServer();
    pa_threaded_mainloop_free(m_loop);
}

void PulseStream::connectToServer() {
    m_context = pa_context_new(pa_threaded_mainloop_get_api(m_loop), m_name.c_str());
    pa_context_set_state_callback(
        m_context, [](pa_context*, void* self) { static_cast<PulseStream*>(self)->onContextChange(); }, this);
    // Starting a server would take its time, and is the desktop's business.
    pa_context_connect(m_context, nullptr, PA_CONTEXT_NOAUTOSPAWN, nullptr);
}

void PulseStream::leaveServer() {
    if (m_stream) {
        pa_stream_set_state_callback(m_stream, nullptr, nullptr);
        pa_stream_unref(m_stream);
        m_stream = nullptr;
    }
    pa_context_set_state_callback(m_context, nullptr, nullptr);
    pa_context_disconnect(m_context);
    pa_context_unref(m_context);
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
    m_stream = pa_stream_new(m_context, m_name.c_str(), &samples, nullptr);
    if (!m_stream) {
        fail();
        return;
    }
    pa_stream_set_state_callback(
        m_stream, [](pa_stream*, void* self) { static_cast<PulseStream*>(self)->onStreamChange(); }, this);
    m_connect(m_stream);
}

void PulseStream::onStreamChange() {
    const pa_stream_state_t state = pa_stream_get_state(m_stream);
    if (state == PA_STREAM_READY)
        m_hasFailed = false;
    else if (state == PA_STREAM_FAILED)
        fail();
    else if (state == PA_STREAM_TERMINATED) // by whoever uses it
        tryLater();
}

void PulseStream::fail() {
    if (!std::exchange(m_hasFailed, true))
        engine::log("No sound: %s", pa_strerror(pa_context_errno(m_context)));
    if (m_onFailure)
        m_onFailure();
    tryLater();
}

void PulseStream::tryLater() {
    if (m_retry) // the stream ends with its server
        return;
    constexpr pa_usec_t PAUSE = 3 * PA_USEC_PER_SEC;
    m_retry = pa_context_rttime_new(
        m_context, pa_rtclock_now() + PAUSE,
        [](pa_mainloop_api*, pa_time_event*, const timeval*, void* self) {
            static_cast<PulseStream*>(self)->reconnect();
        },
        this);
}

void PulseStream::reconnect() {
    pa_threaded_mainloop_get_api(m_loop)->time_free(m_retry);
    m_retry = nullptr;
    leaveServer();
    connectToServer();
}
