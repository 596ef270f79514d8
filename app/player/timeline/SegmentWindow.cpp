#include "app/player/timeline/SegmentWindow.h"

#include "app/foundation/SGTime.h"

#include <json/value.h>

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <utility>

namespace {

using Answer = RecordingSegment::Answer;

constexpr std::int64_t SECOND = 1000;
constexpr std::int64_t MINUTE = 60 * SECOND;

// Where the moment may stand in the window
constexpr std::int64_t FIRST_PLACE = 3;
constexpr std::int64_t LAST_PLACE = 6;

// In seconds
constexpr float ANSWER_PATIENCE = 20;
constexpr float LIST_PAUSE = 0.5f;
constexpr float NEWS_PAUSE = 30;
constexpr float HURRIED_NEWS_PAUSE = 5;
constexpr float OFFLINE_PAUSE = 5;
constexpr float REFUSED_OFFLINE_PAUSE = 600;

// The service repeats them in its answers.
constexpr char EARLIEST_TAG[] = "getRecordingStartTime";
constexpr char LIST_TAG[] = "updateRecording";
constexpr char NEWS_TAG[] = "updateAdd";
constexpr char EVENTS_TAG[] = "CurVideoData";
constexpr char OFFLINE_TAG[] = "OfflineEvents";
constexpr char NEWER_OFFLINE_TAG[] = "LastOfflineEvents";
constexpr char OLDER_OFFLINE_TAG[] = "BackOfflineEvents";

constexpr int MOST_RECORDINGS = 1200;
constexpr int NEXT_RECORDINGS = 50;      // the first ones may have expired
constexpr int MOST_OFFLINE_EVENTS = 120; // in the first answer
constexpr std::size_t MOST_OFFLINE_SPANS = 120;

RecordingSegment endingAt(std::int64_t end) {
    RecordingSegment segment;
    segment.end = end;
    segment.start = end + SECOND - RecordingSegment::LENGTH;
    return segment;
}

/// Whether to ask for it now.
bool isDue(Answer& answer, float seconds) {
    if (answer.state != Answer::WANTED && (answer.state != Answer::ASKED || (answer.patience -= seconds) >= 0))
        return false;
    answer = {Answer::ASKED, ANSWER_PATIENCE};
    return true;
}

/// Whether a film ends too soon after an event to show it. At an event, cameras that record only movement end their
/// film with the next key frame and begin another; the first is listed long before the second. If it follows another
/// film it is short; otherwise most of it lies before the event.
bool isLead(const RecordingFileData& film, std::int64_t event, bool followsAnother) {
    constexpr std::int64_t LONGEST_GROUP = 11 * SECOND; // from key frame to key frame, of the usual cameras
    constexpr std::int64_t SHORTEST_FILM = 16 * SECOND; // of an event
    const std::int64_t first =
        film.eventTime > 0 ? std::min(film.eventTime, event) : event; // later ones change nothing
    const std::int64_t before = first - film.start;
    const std::int64_t after = film.end - first;
    return before > 0 && after < LONGEST_GROUP && (followsAnother ? before + after < SHORTEST_FILM : after < before);
}

Json::Value createEventRequest(int cameraId, std::int64_t from, std::int64_t to, const char* tag) {
    Json::Value body;
    body["cameraId"] = static_cast<unsigned>(cameraId);
    body["from"] = static_cast<Json::Int64>(from);
    body["to"] = static_cast<Json::Int64>(to);
    body["tag"] = tag;
    return body;
}

} // namespace

// ---- The window

std::int64_t SegmentWindow::getIndex(std::int64_t moment) const {
    const std::int64_t beforeEnd = m_segments.front().end + SECOND - 1 - moment;
    return beforeEnd < 0 ? beforeEnd / RecordingSegment::LENGTH - 1 : beforeEnd / RecordingSegment::LENGTH;
}

void SegmentWindow::lookAt(std::int64_t moment) {
    constexpr std::int64_t FARTHEST = SIZE + SIZE / 2;
    m_moment = moment;
    if (m_segments.empty() || getIndex(moment) >= FARTHEST || getIndex(moment) < -static_cast<std::int64_t>(SIZE / 2)) {
        rebuild(moment);
        return;
    }
    while (getIndex(moment) > LAST_PLACE) {
        m_segments.pop_front();
        m_segments.push_back(endingAt(m_segments.back().start - SECOND));
    }
    // A segment's list is asked for once, so it had better be complete. Who waits for a new recording can't wait for
    // it.
    constexpr std::int64_t LAG = 2 * MINUTE;
    const std::int64_t lag = m_isHurried ? 0 : LAG;
    while (getIndex(moment) < FIRST_PLACE && m_segments.front().end + lag < nowMillis()) {
        if (m_segments.front().end + LAG + 5 * SECOND < nowMillis()) // its last recordings were listed unseen
            m_segments.front().list.state = Answer::WANTED;
        m_segments.pop_back();
        m_segments.push_front(endingAt(m_segments.front().end + RecordingSegment::LENGTH));
        // Its list would come before the news, which also tell what was still being recorded when it began.
        if (m_segments.front().start + LAG > nowMillis())
            m_segments.front().list.state = Answer::HERE;
    }
}

void SegmentWindow::rebuild(std::int64_t moment) {
    const std::int64_t latestEnd = moment + (LAST_PLACE * RecordingSegment::LENGTH) - SECOND;
    m_segments.assign(1, endingAt(std::min<std::int64_t>(nowMillis(), latestEnd)));
    while (m_segments.size() < SIZE)
        m_segments.push_back(endingAt(m_segments.back().start - SECOND));
}

const RecordingSegment* SegmentWindow::findSegment(std::int64_t moment) const {
    if (m_segments.empty())
        return nullptr;
    const std::int64_t index = getIndex(moment);
    return index >= 0 && index < static_cast<std::int64_t>(SIZE) ? &m_segments[static_cast<std::size_t>(index)]
                                                                 : nullptr;
}

RecordingSegment SegmentWindow::getTwoHours(std::int64_t moment) const {
    constexpr std::int64_t LAG = 2 * MINUTE; // of what has played since their beginning
    RecordingSegment hours = endingAt(nowMillis());
    const RecordingSegment* segment = findSegment(moment);
    if (segment && moment < hours.start - LAG) {
        hours.start = segment->start;
        hours.end = segment->end;
    }
    const auto isWithin = [&hours, moment](const RecordingFileData& recording) {
        return (recording.start >= std::min(hours.start, moment) || recording.end > moment) &&
               recording.start < hours.end + SECOND;
    };
    for (auto part = m_segments.rbegin(); part != m_segments.rend(); ++part)
        std::ranges::copy_if(part->recordings, std::back_inserter(hours.recordings), isWithin);
    return hours;
}

const RecordingFileData* SegmentWindow::findRecordingAt(std::int64_t second) const {
    const std::int64_t moment = second * SECOND;
    const RecordingSegment* segment = findSegment(moment);
    if (!segment)
        return nullptr;
    const RecordingFileData* recording = findRecording(segment->recordings, second, Reach::TIME_LINE);
    const RecordingSegment* older = moment - segment->start < MINUTE ? findSegment(segment->start - SECOND) : nullptr;
    if (!older)
        return recording;
    // One that began before the segment belongs to the one before.
    const RecordingFileData* earlier = findRecording(older->recordings, second, Reach::TIME_LINE);
    return !recording || (earlier && !earlier->isExpired && earlier->end > recording->end) ? earlier : recording;
}

bool SegmentWindow::hasFilms() const {
    return std::ranges::any_of(m_segments, [](const RecordingSegment& segment) {
        return !std::ranges::all_of(segment.recordings, &RecordingFileData::isPicture);
    });
}

bool SegmentWindow::isFilmed(std::int64_t event) const {
    constexpr std::int64_t LATEST_START = 30 * SECOND; // with the next key frame; and the camera's clock may be fast
    std::int64_t lastEnd = 0;
    for (auto segment = m_segments.rbegin(); segment != m_segments.rend(); ++segment)
        for (const RecordingFileData& film : segment->recordings) {
            if (film.isPicture())
                continue;
            const bool isOfThen = film.start <= event + LATEST_START && film.end > event + INACCURACY;
            if (isOfThen && !isLead(film, event, film.start <= lastEnd + INACCURACY))
                return true;
            lastEnd = std::max(lastEnd, film.end);
        }
    return false;
}

std::int64_t SegmentWindow::getLastEvent(std::int64_t moment) const {
    std::int64_t last = 0;
    for (const RecordingSegment& segment : m_segments)
        for (const RecordingFileData& recording : segment.recordings)
            if (recording.end <= moment) // a picture comes with an alarm, whether the service tells of that or not
                last = std::max(last, recording.isPicture() && recording.eventTime == 0 ? recording.start
                                                                                        : recording.eventTime);
    return last;
}

// ---- Requests

void SegmentWindow::update(float seconds) {
    if (m_segments.empty())
        return;
    if (isDue(m_earliestAnswer, seconds))
        requestList(0, nowMillis(), 1, EARLIEST_TAG);
    askForLists(seconds);
    for (RecordingSegment& segment : m_segments)
        askForEvents(segment, seconds);
    if ((m_newsPause -= seconds) < 0)
        askForNews();
    if ((m_offlinePause -= seconds) < 0)
        askForOfflineEvents();
}

void SegmentWindow::hurry() {
    m_isHurried = true;
    m_newsPause = std::min(m_newsPause, HURRIED_NEWS_PAUSE);
}

void SegmentWindow::askForNext(std::int64_t moment) {
    requestList(moment, nowMillis(), NEXT_RECORDINGS, NEXT_TAG);
}

void SegmentWindow::askForLists(float seconds) {
    m_listPause -= seconds;
    RecordingSegment* nearest = nullptr;
    const auto getDistance = [this](const RecordingSegment& segment) {
        return std::abs(segment.start + RecordingSegment::LENGTH / 2 - m_moment);
    };
    for (RecordingSegment& segment : m_segments) {
        if (segment.list.state == Answer::ASKED && (segment.list.patience -= seconds) < 0)
            segment.list.state = Answer::WANTED;
        if (segment.list.state == Answer::WANTED && (!nearest || getDistance(segment) < getDistance(*nearest)))
            nearest = &segment;
    }
    if (!nearest || (m_listPause > 0 && nearest != findSegment(m_moment)))
        return;
    m_listPause = LIST_PAUSE;
    nearest->list = {Answer::ASKED, ANSWER_PATIENCE};
    requestList(nearest->start, nearest->end, MOST_RECORDINGS, LIST_TAG);
}

void SegmentWindow::requestList(std::int64_t start, std::int64_t end, int limit, const char* tag) {
    Json::Value body;
    body["cameraId"] = static_cast<unsigned>(m_cameraId);
    body["start"] = static_cast<Json::Int64>(start);
    body["end"] = static_cast<Json::Int64>(end);
    body["Limit"] = limit;
    body["ScanIndexForward"] = true;
    body["tag"] = tag;
    m_request(FrameCommand::RECORDING_LIST, body);
}

void SegmentWindow::askForEvents(RecordingSegment& segment, float seconds) {
    if (!isDue(segment.events, seconds))
        return;
    Json::Value body = createEventRequest(m_cameraId, segment.start / SECOND, segment.end / SECOND, EVENTS_TAG);
    body["dir"] = true;
    body["type"].append("motion");
    body["type"].append("sound");
    m_request(FrameCommand::EVENT_GET_LIST, body);
}

void SegmentWindow::askForNews() {
    const RecordingSegment& newest = m_segments.front();
    const std::int64_t now = nowMillis();
    // What has begun before its end is listed later.
    if (newest.isAwaited() || newest.end + 2 * MINUTE < now)
        return;
    // The last recording may have begun in the segment before.
    std::int64_t lastEnd = newest.start - MINUTE;
    for (const RecordingSegment* segment : {&std::as_const(m_segments)[1], &newest})
        if (!segment->recordings.empty())
            lastEnd = std::max(lastEnd, segment->recordings.back().end);
    // Usually they last a minute; those of an event are shorter.
    if (!std::exchange(m_isHurried, false) && lastEnd + MINUTE >= now)
        return;
    m_newsPause = NEWS_PAUSE;
    // The clip of an alarm may be longer on its way than what was recorded after it.
    constexpr std::int64_t LATEST = 5 * MINUTE;
    requestList(lastEnd - LATEST, newest.end, MOST_RECORDINGS, NEWS_TAG);
}

void SegmentWindow::askForOfflineEvents() {
    const std::int64_t oldest = m_segments.back().start / SECOND;
    const std::int64_t newest = std::min<std::int64_t>(m_segments.front().end, nowMillis()) / SECOND;
    const std::int64_t coveredFrom = m_offlineEvents.getCoveredFrom();
    const std::int64_t coveredTo = m_offlineEvents.getCoveredTo();
    Json::Value body;
    if (coveredTo == 0) {
        body = createEventRequest(m_cameraId, 0, newest, OFFLINE_TAG);
        body["Limit"] = MOST_OFFLINE_EVENTS;
    } else if (newest > coveredTo + static_cast<std::int64_t>(NEWS_PAUSE)) {
        body = createEventRequest(m_cameraId, coveredTo + 1, newest, NEWER_OFFLINE_TAG);
    } else if (oldest < coveredFrom - 1) {
        body = createEventRequest(m_cameraId, oldest, coveredFrom - 1, OLDER_OFFLINE_TAG);
    } else {
        return;
    }
    m_offlinePause = OFFLINE_PAUSE; // then again, unless there was an answer
    body["dir"] = false;
    body["type"].append("camera offline");
    body["type"].append("camera online");
    m_request(FrameCommand::EVENT_GET_LIST, body);
}

// ---- Answers

bool SegmentWindow::take(const RecordingListReply& reply) {
    if (reply.tag == EARLIEST_TAG) {
        m_earliestAnswer.state = Answer::HERE;
        if (!reply.isRefused && reply.recordings.size() == 1)
            m_earliest = reply.recordings.front().start;
        return true;
    }
    if ((reply.tag == NEWS_TAG || reply.tag == NEXT_TAG) && !reply.isRefused) {
        addNews(reply.recordings);
        return true;
    }
    const auto segment = std::ranges::find_if(m_segments, [&reply](const RecordingSegment& candidate) {
        return candidate.start == reply.start && candidate.end == reply.end && candidate.list.state == Answer::ASKED;
    });
    if (reply.tag != LIST_TAG || segment == m_segments.end())
        return false;
    segment->list.state = reply.isRefused ? Answer::REFUSED : Answer::HERE;
    if (!reply.isRefused && reply.isAscending && !reply.recordings.empty()) {
        segment->recordings = reply.recordings;
        segment->events.state = Answer::WANTED;
    }
    return true;
}

void SegmentWindow::addNews(const RecordingList& recordings) {
    for (const RecordingFileData& recording : recordings) {
        if (!findSegment(recording.start))
            continue;
        RecordingSegment& segment = m_segments[static_cast<std::size_t>(getIndex(recording.start))];
        const auto isSame = [&recording](const RecordingFileData& known) {
            return known.start == recording.start && known.filePath == recording.filePath;
        };
        if (std::ranges::any_of(segment.recordings, isSame))
            continue;
        const auto next = std::ranges::upper_bound(segment.recordings, recording.start, {}, &RecordingFileData::start);
        segment.recordings.insert(next, recording);
        segment.events.state = Answer::WANTED;
    }
}

bool SegmentWindow::take(const EventListReply& reply) {
    if (reply.tag != EVENTS_TAG) {
        if (reply.isRefused)
            m_offlinePause = REFUSED_OFFLINE_PAUSE;
        if (!m_offlineEvents.add(reply))
            return false;
        m_offlinePause = 0;
        if (m_offlineEvents.getSpans().size() > MOST_OFFLINE_SPANS)
            m_offlineEvents.trim(m_segments.back().start / SECOND, m_segments.front().end / SECOND);
        return true;
    }
    const auto segment = std::ranges::find_if(m_segments, [&reply](const RecordingSegment& candidate) {
        return candidate.start / SECOND == reply.from && candidate.end / SECOND == reply.to &&
               candidate.events.state == Answer::ASKED;
    });
    if (segment == m_segments.end())
        return false;
    segment->events.state = reply.isRefused ? Answer::REFUSED : Answer::HERE;
    markEvents(segment->recordings, reply.events);
    return true;
}
