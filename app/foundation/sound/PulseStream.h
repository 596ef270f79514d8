#pragma once

#include "app/foundation/sound/AudioOutput.h"

#include <functional>
#include <string>

struct pa_context;
struct pa_stream;
struct pa_threaded_mainloop;
struct pa_time_event;

/// One stream to or from the desktop's sound server: PulseAudio, or PipeWire in its place. Whenever it ends, as with a
/// server that starts anew, another one takes its place. It has a thread of its own, on which the functions run; none
/// of them runs any more once this has gone.
class PulseStream {
public:
    /// Gives the new stream its callbacks and connects it.
    using Connect = std::function<void(pa_stream* stream)>;

    /// Returns at once. The name is for the desktop's list of what plays and records. `onFailure` may run at any time,
    /// when there is no server or when it goes.
    PulseStream(const std::string& name, const AudioOutput::Format& format, const Connect& connect,
                const std::function<void()>& onFailure);
    ~PulseStream();
    PulseStream(const PulseStream&) = delete;
    PulseStream& operator=(const PulseStream&) = delete;

private:
    void connectToServer();
    void leaveServer();

    // On the stream's thread
    void onContextChange();
    void open();
    void onStreamChange();
    void fail();
    void tryLater();
    void reconnect();

    const std::string m_name;
    const AudioOutput::Format m_format;
    const Connect m_connect;
    const std::function<void()> m_onFailure;
    pa_threaded_mainloop* m_loop = nullptr;
    pa_context* m_context = nullptr;
    pa_stream* m_stream = nullptr;    // once the server has answered
    pa_time_event* m_retry = nullptr; // while it waits for the next try
    bool m_hasFailed = false;         // since it last played or recorded
};
