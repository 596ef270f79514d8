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
/// After it, a moment's recording is complete, uploaded and listed.
constexpr std::int64_t LONGEST_WAIT = 120 * SECOND;

// In seconds
constexpr float FIRST_PREVIEW = 0.15f; // a short drag needs none
constexpr float PREVIEW_PAUSE = 0.1f;
constexpr float SLIDER_PAUSE = 1;
constexpr float ANSWER_PATIENCE = 20;
constexpr float LIST_PATIENCE = 30; // it's asked for again meanwhile

void sendRequest(FrameCommand command, const Json::Value& body) {
    queueForServer(command, jsonToString(body));
}

bool isExpired(const RecordingFileData& recording) {
    return isExpiring(recording, nowMillis());
}

} // namespace

RecordingNavigation::RecordingNavigation(Page& page, RecordingPlayback& playback, int cameraId, Node& parent)
    : m_page(page),
      m_playback(playback),
      m_cameraId(static_cast<unsigned>(cameraId)),
      m_window(cameraId, sendRequest),
      m_controls({[this] { pickDate(); }, [this] { goToPrevious(); }, [this] { chooseSpeed(); }, [this] { goToNext(); },
                  [this] {
                      if (!isLive() && m_page.useControls())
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
    lookFor(Search::MOMENT, moment);
}

void RecordingNavigation::playEvent(std::int64_t moment) {
    lookFor(Search::MOMENT, moment, moment);
}

void RecordingNavigation::lookFor(Search search, std::int64_t moment, std::int64_t event) {
    stop();
    m_search = search;
    m_event = event;
    m_filmEnd = moment;
    m_pictureTime = 0;
    m_endsWithPicture = false;
    m_window.lookAt(moment);
    showMoment(moment);
    refreshSlider();
    proceed();
}

void RecordingNavigation::proceed() {
    if (!isKnown()) {
        enter(State::AWAITS_LIST);
    } else if (startPlayback()) {
        m_search = Search::NEXT;
        enter(State::PLAYING);
    } else if (isFilmAwaited()) {
        enter(State::AWAITS_FILM, m_endsWithPicture ? std::nullopt : std::optional(TextId::RECORDING));
    } else if (m_search == Search::MOMENT) {
        enter(State::NOTHING, findReason());
    } else {
        askForNext();
    }
}

void RecordingNavigation::enter(State state, std::optional<TextId> text) {
    if (std::exchange(m_state, state) != state) {
        m_patience = state == State::AWAITS_LIST ? LIST_PATIENCE : ANSWER_PATIENCE;
        m_page.setBusy(false); // it has another place beside a text
    }
    m_page.setStatusText(text);
    m_page.setBusy(state != State::NOTHING);
}

bool RecordingNavigation::isKnown() const {
    constexpr std::int64_t LONGEST_RECORDING = 60 * SECOND; // it may have begun in the segment before
    return std::ranges::none_of(std::array{m_moment, m_moment - LONGEST_RECORDING}, [this](std::int64_t time) {
        const RecordingSegment* segment = m_window.findSegment(time);
        return segment && segment->isAwaited();
    });
}

bool RecordingNavigation::startPlayback() {
    const RecordingPlayback::FileList files = createPlayList();
    if (files->empty())
        return false;
    const bool isChosen = m_search == Search::MOMENT;
    const bool isGap = hasExpired() || (files->front().start - m_moment) / SECOND > static_cast<int>(Reach::PLAYING);
    // The buttons lead to the beginning of a segment, wherever its first recording is.
    if (isChosen && isGap && m_moment != m_window.findSegment(m_moment)->start)
        return false;
    const std::int64_t moment = isChosen ? m_moment : std::max(files->front().start, m_filmEnd);
    if (!(m_speed > 0 ? m_playback.playFast(files, moment, m_speed) : m_playback.play(files, moment)))
        return false;
    m_endsWithPicture = files->back().isPicture();
    for (const RecordingFileData& file : *files) {
        std::int64_t& end = file.isPicture() ? m_pictureTime : m_filmEnd;
        end = std::max(end, file.end);
    }
    return true;
}

RecordingPlayback::FileList RecordingNavigation::createPlayList() const {
    constexpr std::int64_t ALARM_TIME = 10 * SECOND; // in which its pictures are taken
    const bool hasOnlyPictures = isFilmAwaited();    // the films that are there show only what led to the event
    const auto files = std::make_shared<RecordingList>();
    for (const RecordingFileData& recording : m_window.getTwoHours(m_moment).recordings)
        if (isNew(recording) && !isExpired(recording) &&
            (!hasOnlyPictures || (recording.isPicture() && recording.start < m_event + ALARM_TIME)))
            addToPlayList(*files, recording);
    return files;
}

bool RecordingNavigation::isNew(const RecordingFileData& recording) const {
    return m_search == Search::MOMENT ||
           (recording.end > m_filmEnd && (!recording.isPicture() || recording.end > m_pictureTime));
}

bool RecordingNavigation::isFilmAwaited() const {
    const bool sendsOnlyPictures = m_pictureTime > 0 && !m_window.hasFilms();
    return m_event + LONGEST_WAIT > nowMillis() && !m_window.isFilmed(m_event) && !sendsOnlyPictures &&
           !m_window.isOfflineAt(m_event / SECOND);
}

void RecordingNavigation::onRecordingsEnded() {
    showMoment(getShownEnd());
    const std::int64_t event = m_window.getLastEvent(m_moment); // which may go on in the next recording
    if (event > m_event + SegmentWindow::INACCURACY && !isFilmAwaited())
        m_event = event;
    proceed();
}

std::int64_t RecordingNavigation::getShownEnd() const {
    return std::max(m_filmEnd, m_pictureTime);
}

void RecordingNavigation::askForNext() {
    if (getNextStart() >= nowMillis()) {
        m_page.goLive();
        return;
    }
    enter(State::AWAITS_NEXT);
    m_window.askForNext(getNextStart());
}

std::int64_t RecordingNavigation::getNextStart() const {
    return getShownEnd() - SegmentWindow::INACCURACY;
}

void RecordingNavigation::takeNext(const RecordingListReply& reply) {
    const auto isNext = [this](const RecordingFileData& recording) { return isNew(recording); };
    const auto next = std::ranges::find_if(reply.recordings, [&](const RecordingFileData& recording) {
        return isNext(recording) && !isExpired(recording);
    });
    if (next != reply.recordings.end()) {
        m_window.lookAt(next->start);
        m_window.take(reply); // it may be newer than its list
        showMoment(next->start);
        if (m_window.findSegment(next->start))
            proceed();
        else
            m_page.goLive(); // it has only just begun
    } else if (std::ranges::any_of(reply.recordings, isNext)) {
        enter(State::NOTHING, TextId::RECORDING_EXPIRED);
    } else {
        onNothingNext();
    }
}

void RecordingNavigation::onNothingNext() {
    if (m_search != Search::NEAREST) {
        m_page.goLive();
        return;
    }
    const RecordingList recordings = m_window.getTwoHours(m_moment).recordings;
    const auto first = std::ranges::find_if_not(recordings, isExpired);
    play(first == recordings.end() ? m_moment : first->start);
}

void RecordingNavigation::stop() {
    m_playback.stop();
    if (std::exchange(m_state, State::NOTHING) == State::LIVE) {
        m_controls.setLive(false);
        m_page.leaveLive();
    }
}

void RecordingNavigation::onLive() {
    m_playback.stop();
    m_state = State::LIVE;
    setSpeed(0);
    m_controls.setLive(true);
    m_timeline->scrollToNow();
}

void RecordingNavigation::setSpeed(int speed) {
    m_speed = speed;
    m_controls.setFast(speed > 0);
}

bool RecordingNavigation::hasExpired() const {
    const RecordingFileData* recording = m_window.findRecordingAt(m_moment / SECOND);
    return recording && isExpired(*recording);
}

TextId RecordingNavigation::findReason() const {
    if (hasExpired())
        return TextId::RECORDING_EXPIRED;
    return m_window.isOfflineAt(m_moment / SECOND) ? TextId::OFFLINE : TextId::STANDBY;
}

void RecordingNavigation::showMoment(std::int64_t moment) {
    m_moment = moment;
    m_page.showMoment(moment);
    m_timeline->scrollToTime(moment / SECOND);
    if (m_state != State::SLIDER)
        m_controls.setMoment(moment);
}

void RecordingNavigation::refreshSlider() {
    m_sliderPause = SLIDER_PAUSE;
    m_controls.showSegment(m_window.getTwoHours(m_moment));
    m_controls.setMoment(m_moment);
}

void RecordingNavigation::update(float seconds) {
    if (isLive())
        m_moment = nowMillis();
    m_window.lookAt(m_moment); // as time passes, it comes to reach to moments that were too late for it
    m_window.update(seconds);
    if (m_state == State::AWAITS_FILM || m_state == State::AWAITS_NEXT)
        m_window.hurry();
    const bool isNextAsked =
        m_state == State::AWAITS_NEXT || (m_state == State::AWAITS_LIST && m_search == Search::NEXT);
    if (m_state == State::AWAITS_FILM && !isFilmAwaited())
        proceed();
    else if (isNextAsked && (m_patience -= seconds) < 0)
        onNothingNext();
    m_playback.update(seconds);
    if (m_window.getEarliest() > 0)
        m_timeline->setEarliestTime(m_window.getEarliest() / SECOND);

    if (m_state == State::TIME_LINE || m_state == State::SLIDER) {
        if ((m_previewPause -= seconds) < 0)
            showPreview(m_state == State::SLIDER ? m_controls.getMoment() : m_timeline->getMoment() * SECOND);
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
        if (!isLive())
            m_page.goLive();
    } else if (reply.tag == SegmentWindow::NEXT_TAG) {
        if (m_state == State::AWAITS_NEXT && reply.start == getNextStart())
            takeNext(reply);
    } else if (m_window.take(reply)) {
        const RecordingFileData* recording = m_window.findRecordingAt(m_moment / SECOND);
        // It may have been under way when the user looked for it.
        const bool isThereNow = isNothingThere() && recording && recording->end > m_moment;
        if (isThereNow || m_state == State::AWAITS_LIST || m_state == State::AWAITS_FILM)
            proceed();
    }
}

void RecordingNavigation::take(const EventListReply& reply) {
    if (reply.cameraId == m_cameraId && m_window.take(reply) && isNothingThere())
        m_page.setStatusText(findReason()); // the camera may have been offline
}

// ---- Looking for a moment

void RecordingNavigation::startDrag(State drag) {
    stop();
    setSpeed(0);
    m_page.setBusy(false);
    m_state = drag;
    m_previewPause = FIRST_PREVIEW;
}

void RecordingNavigation::showPreview(std::int64_t moment) {
    m_previewPause = PREVIEW_PAUSE;
    m_window.lookAt(moment);
    showMoment(moment);
    const RecordingSegment* segment = m_window.findSegment(moment);
    if (segment && segment->isAwaited())
        return;
    const RecordingFileData* recording = m_window.findRecordingAt(moment / SECOND);
    if (recording && !isExpired(*recording) &&
        m_playback.showPreview(std::make_shared<RecordingList>(1, *recording), moment))
        m_page.setStatusText(std::nullopt);
    else
        m_page.setStatusText(findReason());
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
    startDrag(State::TIME_LINE);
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
    if (m_state != State::SLIDER && m_page.useControls())
        startDrag(State::SLIDER);
}

void RecordingNavigation::onSliderReleased() {
    if (!m_page.useControls())
        return;
    const std::int64_t moment = m_controls.getMoment();
    if (!m_controls.isAtEnd())
        play(moment);
    else if (!isLive())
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
    const bool isListed = moment + LONGEST_WAIT < nowMillis();
    if (m_window.getEarliest() < moment && moment < nowMillis())
        lookFor(isListed ? Search::NEAREST : Search::MOMENT, moment);
    else
        m_page.showMessage(TextId::NO_RECORDING);
}

void RecordingNavigation::goToPrevious() {
    if (!m_page.useControls())
        return;
    if (isLive()) {
        lookFor(Search::NEAREST, m_window.getTwoHours(m_moment).start);
        return;
    }
    const RecordingSegment* segment = m_window.findSegment(m_moment);
    if (!segment)
        segment = &m_window.getNewestSegment();
    play(segment->start - RecordingSegment::LENGTH);
}

void RecordingNavigation::goToNext() {
    if (isLive() || !m_page.useControls())
        return;
    const RecordingSegment* segment = m_window.findSegment(m_moment);
    if (segment && m_window.findSegment(segment->end + SECOND))
        lookFor(Search::NEXT, segment->end + SECOND);
    else
        m_page.goLive();
}

void RecordingNavigation::chooseSpeed() {
    if (isLive() || !m_page.useControls())
        return;
    if (m_speed > 0) {
        setSpeed(0);
        lookFor(Search::MOMENT, m_moment, m_event);
        return;
    }
    SelectTimeView* view = SelectTimeView::create();
    view->setSelectCallback([this, view](Ref*) {
        const int speed = view->getSelectedTag();
        view->removeFromParent();
        if (isLive()) // since the recordings have ended
            return;
        setSpeed(speed);
        lookFor(Search::MOMENT, m_moment, m_event);
    });
    m_page.showPopup(view);
}
