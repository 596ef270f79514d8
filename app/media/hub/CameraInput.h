#pragma once

#include "app/media/format/StreamFrame.h"
#include "app/media/format/StreamHeader.h"
#include "app/media/hub/AdtsFraming.h"
#include "app/media/hub/CameraClock.h"
#include "app/media/player/MediaPointers.h"

#include <chrono>
#include <string>

class FeedThread;
struct AVBSFContext;
struct AVFormatContext;
struct CameraRecord;

/// Whether this device can read the camera as its hub. Others send their stream by themselves.
bool hasHubStream(const CameraRecord& camera);
/// Where a camera of this hub sends its stream. Holds the camera's password: never to be logged.
std::string hubCameraUrl(const CameraRecord& camera);

/// Reads an IP camera, or a clip that one has made, in the form in which this device's own camera gives its stream.
/// Used by the work of one thread, and ends with it.
class CameraInput {
public:
    enum class Source { NETWORK, CLIP };
    enum class Result { OPEN, UNREADABLE, NO_PICTURES };

    explicit CameraInput(const FeedThread& thread) : m_thread(thread) {}
    ~CameraInput();
    CameraInput(const CameraInput&) = delete;
    CameraInput& operator=(const CameraInput&) = delete;

    /// Once. What a clip names beyond itself is never read.
    Result open(const std::string& place, Source source);
    const StreamHeader& getHeader() const { return m_header; }
    /// Waits for the next picture or block of sound. False when no more will come, or a camera has sent no picture for
    /// too long: its reports and its sound may keep the connection alive for ever.
    bool read(StreamFrame& frame);

private:
    using Clock = std::chrono::steady_clock;

    bool mayGoOn() const;
    int connect(const std::string& place, Source source);
    void openVideo(const AVCodecParameters& video);
    void openAudio(const AVCodecParameters& audio);
    int readPacket();
    /// False when there is nothing in it for a viewer.
    bool convert(AVPacket& packet, StreamFrame& frame);

    const FeedThread& m_thread;
    bool m_isCamera = false;
    Clock::time_point m_deadline;   // for a camera's next picture
    Clock::time_point m_lastReturn; // to the caller, whose own time doesn't count against the camera
    CameraClock m_clock;
    AVFormatContext* m_context = nullptr;
    int m_video = -1; // the streams' numbers
    int m_audio = -1;
    StreamHeader m_header;
    AVBSFContext* m_startCodes = nullptr; // gives H.264 and H.265 the form that cameras send; null for other pictures
    AdtsFraming m_adts;
    PacketPointer m_packet{av_packet_alloc()};
    PacketPointer m_held{av_packet_alloc()}; // a picture that waits for its time, or then for its turn
    std::int64_t m_end = 0;                  // of a clip's last picture, in its stream's unit
};
