#include "app/player/timeline/RecordingNavigation.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/SGTime.h"
#include "app/net/account/ServerRequests.h"
#include "app/player/timeline/CalenderView.h"
#include "app/ui/widgets/SelectTimeView.h"

#include <algorithm>
#include <array>
#include <memory>

using namespace engine;

namespace {

constexpr int Z_ORDER = 11; // over the picture, under the buttons
constexpr float UPRIGHT = -90;
constexpr float PANEL_HEIGHT = 70;

constexpr std::int64_t SECOND = 1000;
/// Cameras begin a new recording with an event: the one before, which is complete first, ends a moment after it.
constexpr std::int64_t OVERLAP = 2 * SECOND;

// In seconds
constexpr float FIRST_PREVIEW = 0.15f; // a short drag needs none
constexpr float PREVIEW_PAUSE = 0.1f;
constexpr float SLIDER_PAUSE = 1;
constexpr float ANSWER_PATIENCE = 20;

void sendRequest(FrameCommand command, const Json::Value& body) {
    queueForServer(command, jsonToString(body));
}

bool isAwaited(const RecordingSegment& segment) {
    using Answer = RecordingSegment::Answer;
    return segment.list.state == Answer::WANTED || segment.list.state == Answer::ASKED;
}

} // namespace

RecordingNavigation::RecordingNavigation(Page& page, RecordingPlayback& playback, int cameraId, Node& parent)
    : m_page(page),
      m_playback(playback),
      m_cameraId(static_cast<unsigned>(cameraId)),
      m_window(cameraId, sendRequest),
      m_controls({[this] { pickDate(); }, [this] { goToPrevious(); }, [this] { chooseSpeed(); }, [this] { goToNext(); },
                  [this] {
                      if (!m_isLive && m_page.useControls())
                          m_page.goLive();
                  },
                  [this](SliderLayout*) { onSliderDragged(); }, [this](SliderLayout*) { onSliderReleased(); }}),
      m_moment(nowMillis()) {
    const Size& size = parent.getContentSize(); // lying on its side
    const float pictureHeight = size.height * size.height / size.width;
    const auto load = [](const RecordingFileData& recording, std::int64_t moment, RecordedPictureCallback onPicture) {
        return NetCameraEventsV3::getInstance()->loadThumbnail(recording, moment, std::move(onPicture));
    };
    m_timeline = RecordingScrollView::create(
        {size.height, size.width - 2 * PANEL_HEIGHT - StatusBarHeight - pictureHeight}, *this, load);
    m_timeline->setRotation(UPRIGHT);
    m_timeline->setPosition(Vec2(size.width - PANEL_HEIGHT, 0));
    parent.addChild(m_timeline, Z_ORDER);
    m_controls.setLive(true);
}

RecordingNavigation::~RecordingNavigation() {
    m_timeline->removeFromParent();
}

void RecordingNavigation::showUpright() {
    m_timeline->setVisible(true);
}

void RecordingNavigation::showFullScreen() {
    m_timeline->setVisible(false);
}

// ---- Playing

void RecordingNavigation::play(std::int64_t moment) {
    leaveLive();
    stop();
    m_window.lookAt(moment);
    showMoment(moment);
    refreshSlider();

    const RecordingSegment* segment = m_window.findSegment(moment);
    const bool isUnknown = !isKnown(moment);
    m_wanted = isUnknown ? std::optional(moment) : std::nullopt;
    m_page.setBusy(isUnknown);
    if (!isUnknown && moment == m_event && isBeingRecorded(moment)) {
        m_recorded = moment;
        m_page.setStatusText(TextId::RECORDING);
        m_page.setBusy(true);
    } else if (isUnknown || (segment && startPlayback(*segment, moment))) {
        m_page.setStatusText(std::nullopt);
    } else if (moment == m_from && !isBeingRecorded(moment)) {
        leaveGap(moment);
    } else {
        showStatus(moment);
    }
}

void RecordingNavigation::playFrom(std::int64_t moment) {
    m_from = moment;
    play(moment);
}

void RecordingNavigation::leaveGap(std::int64_t moment) {
    m_from = 0;
    const RecordingPlayback::FileList files = createPlayList(m_window.getTwoHours(moment), moment);
    const auto next = std::ranges::upper_bound(*files, moment, {}, &RecordingFileData::start);
    if (next != files->end())
        play(next->start);
    else
        playNextAfter(moment, files->empty() ? moment : files->front().start);
}

void RecordingNavigation::playEvent(std::int64_t moment) {
    m_event = moment;
    play(moment);
}

bool RecordingNavigation::isBeingRecorded(std::int64_t event) const {
    constexpr std::int64_t LONGEST_WAIT = 120 * SECOND; // for its end and the upload
    // A picture that a hub's camera sends with an alarm is there long before the film. Some send nothing else.
    const RecordingFileData* recording = m_window.findRecordingAt((event + OVERLAP) / SECOND);
    if (recording && recording->isPicture() && (recording->end > m_lastPlayed.end || !m_window.isRecordedBeyond(0)))
        return false;
    return !m_window.isRecordedBeyond(event + OVERLAP) && event + LONGEST_WAIT > nowMillis() &&
           !m_window.isOfflineAt(event / SECOND);
}

bool RecordingNavigation::isKnown(std::int64_t moment) const {
    constexpr std::int64_t LONGEST_RECORDING = 60 * SECOND; // it may have begun in the segment before
    return std::ranges::none_of(std::array{moment, moment - LONGEST_RECORDING}, [this](std::int64_t time) {
        const RecordingSegment* segment = m_window.findSegment(time);
        return segment && isAwaited(*segment);
    });
}

RecordingPlayback::FileList RecordingNavigation::createPlayList(const RecordingSegment& segment,
                                                                std::int64_t moment) const {
    const auto files = std::make_shared<RecordingList>();
    const auto add = [&files, now = nowMillis()](const RecordingFileData& recording) {
        if (!isExpiring(recording, now))
            addToPlayList(*files, recording);
    };
    const RecordingFileData* recording = m_window.findRecordingAt(moment / SECOND);
    if (recording && recording->start < segment.start && recording->end > moment)
        add(*recording);
    std::ranges::for_each(segment.recordings, add);
    return files;
}

bool RecordingNavigation::startPlayback(const RecordingSegment& segment, std::int64_t moment) {
    const RecordingFileData* recording = m_window.findRecordingAt(moment / SECOND);
    // The buttons lead to the beginning of a segment, wherever its first recording is.
    if (recording && isExpiring(*recording, nowMillis()) && moment != segment.start)
        return false;
    const RecordingPlayback::FileList files = createPlayList(segment, moment);
    if (!files->empty())
        m_lastPlayed = files->back();
    m_filmEnd = moment;
    for (const RecordingFileData& file : *files)
        if (!file.isPicture())
            m_filmEnd = std::max(m_filmEnd, file.end);
    return m_speed > 0 ? m_playback.playFast(files, moment, m_speed) : m_playback.play(files, moment);
}

void RecordingNavigation::leaveLive() {
    if (!m_isLive)
        return;
    m_isLive = false;
    m_controls.setLive(false);
    m_page.leaveLive();
}

void RecordingNavigation::stop() {
    m_playback.stop();
    m_isNothingShown = false;
    m_wanted.reset();
    m_after.reset();
    m_instead.reset();
    m_recorded.reset();
    m_isFilmAwaited = false;
    m_drag = Drag::NONE;
}

void RecordingNavigation::onLive() {
    stop();
    m_isLive = true;
    setSpeed(0);
    m_controls.setLive(true);
    m_timeline->scrollToNow();
}

void RecordingNavigation::onRecordingsEnded() {
    m_isFilmAwaited = m_lastPlayed.isPicture() && isBeingRecorded(m_filmEnd);
    if (m_isFilmAwaited) { // and the picture stays until then
        m_page.setBusy(true);
        return;
    }
    const RecordingFileData* last = m_window.findRecordingAt(m_lastPlayed.start / SECOND);
    if (last && last->eventTime > 0 && isBeingRecorded(last->eventTime)) {
        playEvent(std::min(last->eventTime, last->end - SECOND)); // it may have happened a moment later
        return;
    }
    // The last one may reach into the next segment, and more may have been recorded meanwhile.
    const RecordingSegment* segment = m_window.findSegment(m_lastPlayed.end);
    if (segment && !isAwaited(*segment)) {
        const std::int64_t now = nowMillis();
        const auto next = std::ranges::find_if(segment->recordings, [this, now](const RecordingFileData& recording) {
            if (isExpiring(recording, now)) // it mustn't lead back to a picture that is kept for longer
                return recording.start > m_lastPlayed.start && recording.end > m_lastPlayed.getShownEnd();
            return recording.end > (recording.isPicture() ? m_lastPlayed.end : m_filmEnd);
        });
        if (next != segment->recordings.end()) {
            play(std::max(next->start, isExpiring(*next, now) ? m_lastPlayed.getShownEnd() : m_filmEnd));
            return;
        }
    }
    playNextAfter(m_lastPlayed.end - OVERLAP);
}

void RecordingNavigation::playNextAfter(std::int64_t moment, std::optional<std::int64_t> otherwise) {
    if (moment >= nowMillis()) {
        m_page.goLive();
        return;
    }
    stop();
    m_page.setStatusText(std::nullopt);
    m_page.setBusy(true);
    m_after = moment;
    m_instead = otherwise;
    m_patience = ANSWER_PATIENCE;
    m_window.askForNext(moment);
}

void RecordingNavigation::takeNext(const RecordingListReply& reply) {
    const auto next = std::ranges::find_if(reply.recordings, [this](const RecordingFileData& recording) {
        return recording.start > *m_after && recording.end > *m_after + OVERLAP;
    });
    if (next == reply.recordings.end()) {
        onNothingNext();
        return;
    }
    m_window.lookAt(next->start);
    m_window.take(reply); // it may be newer than its list
    if (m_window.findSegment(next->start))
        play(next->start);
    else
        m_page.goLive(); // it has only just begun
}

void RecordingNavigation::onNothingNext() {
    if (m_instead)
        play(*m_instead);
    else
        m_page.goLive();
}

void RecordingNavigation::setSpeed(int speed) {
    m_speed = speed;
    m_controls.setFast(speed > 0);
}

void RecordingNavigation::showStatus(std::int64_t moment) {
    m_isNothingShown = true;
    const std::int64_t second = moment / SECOND;
    const RecordingFileData* recording = m_window.findRecordingAt(second);
    if (recording && isExpiring(*recording, nowMillis()))
        m_page.setStatusText(TextId::RECORDING_EXPIRED);
    else
        m_page.setStatusText(m_window.isOfflineAt(second) ? TextId::OFFLINE : TextId::STANDBY);
}

void RecordingNavigation::showMoment(std::int64_t moment) {
    m_moment = moment;
    m_page.showMoment(moment);
    m_timeline->scrollToTime(moment / SECOND);
    if (m_drag != Drag::SLIDER)
        m_controls.setMoment(moment);
}

void RecordingNavigation::refreshSlider() {
    m_sliderPause = SLIDER_PAUSE;
    m_controls.showSegment(m_window.getTwoHours(m_moment));
    m_controls.setMoment(m_moment);
}

void RecordingNavigation::update(float seconds) {
    if (m_isLive)
        m_moment = nowMillis();
    m_window.lookAt(m_moment); // as time passes, it comes to reach to moments that were too late for it
    m_window.update(seconds);
    if (m_recorded && isBeingRecorded(*m_recorded))
        m_window.hurry();
    else if (m_recorded)
        play(*m_recorded);
    if (m_isFilmAwaited) {
        m_window.hurry();
        onRecordingsEnded();
    }
    if (m_after && (m_patience -= seconds) < 0)
        onNothingNext();
    m_playback.update(seconds);
    if (m_window.getEarliest() > 0)
        m_timeline->setEarliestTime(m_window.getEarliest() / SECOND);

    if (m_drag != Drag::NONE) {
        if ((m_previewPause -= seconds) < 0)
            showPreview(m_drag == Drag::SLIDER ? m_controls.getMoment() : m_timeline->getMoment() * SECOND);
        return;
    }
    if (m_playback.isPlaying())
        showMoment(m_playback.getMoment());
    if ((m_sliderPause -= seconds) < 0)
        refreshSlider();
}

// ---- Answers

void RecordingNavigation::take(const RecordingListReply& reply) {
    if (reply.cameraId != m_cameraId)
        return;
    if (reply.isWithoutStatus) {
        if (!m_isLive)
            m_page.goLive();
    } else if (reply.tag == SegmentWindow::NEXT_TAG) {
        if (m_after == reply.start)
            takeNext(reply);
    } else if (m_window.take(reply)) {
        const RecordingFileData* recording = m_window.findRecordingAt(m_moment / SECOND);
        if (m_wanted)
            play(*m_wanted);
        else if (m_isNothingShown && m_drag == Drag::NONE && recording && recording->end > m_moment)
            play(m_moment); // which was still being recorded when the user looked for it
    }
}

void RecordingNavigation::take(const EventListReply& reply) {
    if (reply.cameraId == m_cameraId && m_window.take(reply) && m_isNothingShown)
        showStatus(m_moment); // the camera may have been offline
}

// ---- Looking for a moment

void RecordingNavigation::startDrag(Drag drag) {
    leaveLive();
    stop();
    setSpeed(0);
    m_page.setBusy(false);
    m_drag = drag;
    m_previewPause = FIRST_PREVIEW;
}

void RecordingNavigation::showPreview(std::int64_t moment) {
    m_previewPause = PREVIEW_PAUSE;
    m_isNothingShown = false;
    m_window.lookAt(moment);
    showMoment(moment);
    const RecordingSegment* segment = m_window.findSegment(moment);
    if (segment && isAwaited(*segment))
        return;
    const RecordingFileData* recording = m_window.findRecordingAt(moment / SECOND);
    if (recording && !recording->isExpired && m_playback.showPreview(createPlayList(*segment, moment), moment))
        m_page.setStatusText(std::nullopt);
    else
        showStatus(moment);
}

const RecordingFileData* RecordingNavigation::findRecordingAt(std::int64_t second) {
    return m_window.findRecordingAt(second);
}

bool RecordingNavigation::isOfflineAt(std::int64_t second) {
    return m_window.isOfflineAt(second);
}

bool RecordingNavigation::onTimelineDragStarted() {
    if (!m_page.useControls())
        return false;
    startDrag(Drag::TIME_LINE);
    return true;
}

void RecordingNavigation::onTimelineDragEnded() {
    if (m_timeline->isAtLiveEnd())
        m_page.goLive();
    else
        play(m_timeline->getMoment() * SECOND);
}

void RecordingNavigation::seekRecordingTo(std::int64_t second) {
    if (!m_page.useControls())
        return;
    // What led to the event is worth seeing too.
    constexpr std::int64_t LEAD = 10;
    constexpr std::int64_t CLOSE = 4; // to the beginning of the recording
    const std::int64_t moment = second * SECOND;
    const RecordingSegment* segment = m_window.findSegment(moment);
    const RecordingFileData* recording = m_window.findRecordingAt(second);
    if (!segment || !recording)
        return;
    const std::int64_t start = recording->start / SECOND;
    setSpeed(0);
    if (second - start > LEAD)
        play((second - LEAD) * SECOND);
    else if (second - start < CLOSE && start - segment->start / SECOND > LEAD)
        play((start - LEAD) * SECOND);
    else
        play(start * SECOND);
}

void RecordingNavigation::onSliderDragged() {
    if (m_drag != Drag::SLIDER && m_page.useControls())
        startDrag(Drag::SLIDER);
}

void RecordingNavigation::onSliderReleased() {
    if (!m_page.useControls())
        return;
    const std::int64_t moment = m_controls.getMoment();
    if (!m_controls.isAtEnd())
        play(moment);
    else if (!m_isLive)
        m_page.goLive();
}

// ---- Buttons

void RecordingNavigation::pickDate() {
    if (!m_page.useControls())
        return;
    const Size& page = m_timeline->getParent()->getContentSize();
    CalenderView* view = CalenderView::create({page.width / 2, page.height * 0.7f});
    const auto time = SGTime::create();
    time->setFromEpoch(m_moment);
    view->setTime(*time);
    view->setConfirmCallback([this, view](Ref*) {
        const std::int64_t moment = view->getTime().toEpochMillis();
        view->removeFromParent();
        onDatePicked(moment);
    });
    m_page.showPopup(view);
}

void RecordingNavigation::onDatePicked(std::int64_t moment) {
    if (m_window.getEarliest() < moment && moment < nowMillis())
        playFrom(moment);
    else
        m_page.showMessage(TextId::NO_RECORDING);
}

void RecordingNavigation::goToPrevious() {
    if (!m_page.useControls())
        return;
    if (m_isLive) {
        playFrom(m_window.getTwoHours(m_moment).start);
        return;
    }
    const RecordingSegment* segment = m_window.findSegment(m_moment);
    if (!segment)
        segment = &m_window.getNewestSegment();
    play(segment->start - RecordingSegment::LENGTH);
}

void RecordingNavigation::goToNext() {
    if (m_isLive || !m_page.useControls())
        return;
    const RecordingSegment* segment = m_window.findSegment(m_moment);
    const RecordingSegment* next = segment ? m_window.findSegment(segment->end + SECOND) : nullptr;
    if (next && !next->recordings.empty())
        play(next->start);
    else
        playNextAfter(segment ? segment->end : m_moment);
}

void RecordingNavigation::chooseSpeed() {
    if (m_isLive || !m_page.useControls())
        return;
    if (m_speed > 0) {
        setSpeed(0);
        play(m_moment);
        return;
    }
    SelectTimeView* view = SelectTimeView::create();
    view->setSelectCallback([this, view](Ref*) {
        const int speed = view->getSelectedTag();
        view->removeFromParent();
        if (m_isLive) // since the recordings have ended
            return;
        setSpeed(speed);
        play(m_moment);
    });
    m_page.showPopup(view);
}
