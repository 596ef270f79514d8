#pragma once

#include "app/media/clip/Mp4Writer.h"
#include "app/media/player/MediaPointers.h"
#include "app/media/player/PlayerPage.h"

#include <memory>
#include <mutex>

/// Saves a piece of what plays among the user's videos.
class ClipRecorder {
public:
    ClipRecorder();
    /// Saves what has been recorded.
    ~ClipRecorder();

    // Main thread

    /// A recording that is played fast is saved as fast as it's seen. False when nothing plays, or the file can't be
    /// written.
    bool start(Mp4Writer::Clock clock = Mp4Writer::Clock::OF_PACKETS, bool isOverturned = false);
    bool isRunning() const { return m_isRunning; }
    /// False when there is nothing to save, or no room for it.
    bool stop();
    /// Why the last start or stop failed.
    bool hasFilledDisk() const { return m_hasFilledDisk; }
    /// Another stream begins.
    void forgetStreams();

    // The player's thread

    void takeStreams(const PlayedStream& video, const PlayedStream* audio);
    void takePacket(const AVPacket& packet);

private:
    /// Keeps the codec's parameters alive.
    struct KnownStream {
        PlayedStream stream;
        CodecParametersPointer codec;
    };

    static void remember(KnownStream& known, const PlayedStream* stream);

    bool m_isRunning = false;
    bool m_hasFilledDisk = false;

    // The player waits while a recording is begun or ended.
    std::mutex m_mutex;
    KnownStream m_video; // without a codec when there is none
    KnownStream m_audio;
    std::unique_ptr<Mp4Writer> m_writer;
};
