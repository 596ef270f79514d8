#pragma once

#include "app/media/recordings/OfflineEvents.h"
#include "app/media/recordings/RecordingFileData.h"
#include "app/media/recordings/RecordingReplies.h"
#include "app/net/FrameCommands.h"

#include <json/forwards.h>

#include <cstddef>
#include <cstdint>
#include <deque>
#include <functional>
#include <utility>

/// Two hours of what a camera recorded. Times are in milliseconds since 1970.
struct RecordingSegment {
    static constexpr std::int64_t LENGTH = 7'200'000;

    /// Of the service.
    struct Answer {
        enum State { WANTED, ASKED, HERE, REFUSED };
        State state = WANTED;
        float patience = 0; // seconds until it is asked for again
    };

    std::int64_t start = 0;
    std::int64_t end = 0; // a second before the next one's start
    Answer list;
    Answer events{Answer::HERE}; // wanted once there are recordings
    RecordingList recordings;

    /// Whether the service will still tell what was recorded.
    bool isAwaited() const { return list.state == Answer::WANTED || list.state == Answer::ASKED; }
};

/// What is known of a camera's recordings for a day round the moment that the user looks at. It asks the service for
/// what is missing, the nearest first, and goes with the clock. Main thread only.
class SegmentWindow {
public:
    static constexpr std::size_t SIZE = 12;
    /// Of clocks, and of one recording with the next.
    static constexpr std::int64_t INACCURACY = 2000;

    using Request = std::function<void(FrameCommand command, const Json::Value& body)>;

    SegmentWindow(int cameraId, Request request) : m_cameraId(cameraId), m_request(std::move(request)) {}

    /// Moves the window when the moment isn't well within it.
    void lookAt(std::int64_t moment);
    void update(float seconds);
    /// For each frame in which somebody waits for a new recording. The window then reaches up to now.
    void hurry();
    /// Asks for what was recorded next after a moment, however much later that was. The reply has NEXT_TAG, begins with
    /// the moment, and may begin with recordings that were under way then.
    void askForNext(std::int64_t moment);
    static constexpr char NEXT_TAG[] = "getNextRecording";

    /// False when the reply has changed nothing.
    bool take(const RecordingListReply& reply);
    bool take(const EventListReply& reply);

    /// Null outside the window.
    const RecordingSegment* findSegment(std::int64_t moment) const;
    /// Those up to now, if the moment is among them: the newest segment may have only just begun. Else its segment.
    /// Also what was under way at the moment, though it began before them.
    RecordingSegment getTwoHours(std::int64_t moment) const;

    /// With the present end of the recordings, or the last before it.
    const RecordingSegment& getNewestSegment() const { return m_segments.front(); }
    /// Whether there are other recordings than single pictures.
    bool hasFilms() const;
    /// Whether a film shows what happened then, and not only what led to it.
    bool isFilmed(std::int64_t event) const;
    /// In the recordings that end by the moment; 0 for none.
    std::int64_t getLastEvent(std::int64_t moment) const;
    /// When the camera's first recording begins; 0 until it's known.
    std::int64_t getEarliest() const { return m_earliest; }

    // In seconds since 1970

    /// Null where nothing is recorded.
    const RecordingFileData* findRecordingAt(std::int64_t second) const;
    bool isOfflineAt(std::int64_t second) const { return m_offlineEvents.isOffline(second); }

private:
    /// Counted in segments from the newest one, which is 0; a later moment's is negative.
    std::int64_t getIndex(std::int64_t moment) const;
    void rebuild(std::int64_t moment);
    void askForLists(float seconds);
    void askForEvents(RecordingSegment& segment, float seconds);
    void askForNews();
    void askForOfflineEvents();
    void requestList(std::int64_t start, std::int64_t end, int limit, const char* tag);
    void addNews(const RecordingList& recordings);

    int m_cameraId;
    Request m_request;
    std::int64_t m_moment = 0;
    std::deque<RecordingSegment> m_segments; // the newest first; none before the first look
    OfflineEvents m_offlineEvents;
    RecordingSegment::Answer m_earliestAnswer;
    std::int64_t m_earliest = 0;
    bool m_isHurried = false;

    // Seconds until the next request
    float m_listPause = 0;
    float m_newsPause = 0;
    float m_offlinePause = 0;
};
