#pragma once

#include "app/media/format/StreamHeader.h"
#include "app/media/upload/ClipBuffer.h"
#include "app/media/upload/ClipUploader.h"
#include "app/media/upload/PreRoll.h"

#include <atomic>
#include <cstdint>
#include <string>
#include <string_view>

struct Subscription;

/// Makes a camera's cloud recordings out of its encrypted stream: a minute each for a camera that records all the time;
/// for the others what happened around a movement, as one recording of the seconds before and one of the event.
///
/// The stream's thread calls it, and never waits for the network: a recording is lost when it still waits for the one
/// before it and the next is complete. What other threads may do says so.
class LocalStorageB2Cache {
public:
    void setCameraId(int cameraId);

    /// For each new stream. What is complete of the one before goes on its way.
    void start(const StreamHeader& header);
    /// What the stream leaves becomes a recording too, unless it is small. Whoever ends the stream may be its last
    /// picture.
    void endStream();
    /// Breaks off an upload.
    void stop();

    /// The next unit as it travels: a key frame alone, or a piece of what lies between two. `time` counts for key
    /// frames only, in milliseconds. `isMoving` is the client's own flag; the cache lowers it when an event has ended.
    void pushFrame(bool isKeyFrame, std::uint32_t time, std::string_view unit, bool& isMoving);

    // Any thread

    /// Access to the storage, from the service's reply with that number.
    void setUploadUrl(int sequence, const std::string& uploadUrl, const std::string& token) {
        m_uploader.setUploadUrl(sequence, uploadUrl, token);
    }
    /// Whether a recording waits or is on its way.
    bool isUploading() const { return !m_uploader.isFree(); }
    /// Whether the camera has a storage, and records at this time of the week.
    bool haveSchedule() const { return m_haveSchedule; }
    /// Which part of its usual bit rate this device's own camera should have, in percent: less while uploads can't
    /// follow.
    int getBitrateRatio() const { return m_bitrateRatio; }
    void resetBitrateRatio() { m_bitrateRatio = 100; }

private:
    enum class Motion { NONE, BEGAN, COLLECTING, ENDED };

    void reset();
    void followMotion(bool isMoving);
    void pushScheduleFrame(bool isKeyFrame, std::uint32_t time, std::string_view unit);
    void pushMotionFrame(bool isKeyFrame, std::uint32_t time, std::string_view unit);
    /// Whether the clip ends before this unit. At a key frame it does when `isLongEnough`.
    bool isClipOver(bool isKeyFrame, std::uint32_t time, std::string_view unit, bool isLongEnough) const;

    // Both empty the clip.
    void saveCacheToLocalStorageB2(std::int64_t end);
    void saveCacheToB2ByMotion(std::int64_t end);
    /// Whether recordings of this camera are wanted now, by the last that the service said.
    bool isRecording(const Subscription& storage) const;
    /// `retention` is in hours. False when the one before is lost because the line is too slow.
    bool save(const Subscription& storage, std::int64_t end, int retention, std::int64_t eventTime);
    void adaptBitrate(bool isClipLost);

    int m_cameraId = 0;
    StreamHeader m_header;
    ClipBuffer m_clip;
    PreRoll m_preRoll;
    Motion m_motion = Motion::NONE;
    std::int64_t m_eventStart = 0; // milliseconds since 1970; 0 without an event
    bool m_isContinuous = false;   // as the clip was begun
    int m_session = 0;             // see SessionData::getSessionNumber

    int m_lostClips = 0;  // since the last one that wasn't
    int m_savedClips = 0; // toward a higher bit rate
    std::atomic<int> m_bitrateRatio = 100;
    std::atomic<bool> m_haveSchedule = false;

    ClipUploader m_uploader;
};
