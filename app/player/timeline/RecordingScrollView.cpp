#include "app/player/timeline/RecordingScrollView.h"

#include "app/foundation/SGTime.h"
#include "app/media/recordings/RecordingFileData.h"
#include "app/player/timeline/ScrollCell.h"
#include "app/ui/widgets/UITemplateLayout.h"
#include "engine/core/Director.h"
#include "engine/core/EventScroll.h"
#include "engine/core/Touch.h"
#include "engine/core/Utils.h"
#include "engine/platform/Device.h"
#include "engine/platform/GLView.h"

#include <algorithm>
#include <cmath>
#include <utility>

using namespace engine;

namespace {

constexpr double POINTS_PER_SECOND = static_cast<double>(ScrollCell::HEIGHT) / ScrollCell::SECONDS;
constexpr int SPARE_ROWS = 5;               // their pictures have time to come
constexpr float LONGEST_DRIFT = 7.0f / 160; // of a tap, in inches as in other lists
constexpr float GLIDE_TIME = 0.4f;          // seconds in which it loses most of its speed
constexpr float SHORTEST_GLIDE = 1;         // points
constexpr float WHEEL_PAUSE = 0.3f;         // seconds between two turns of the wheel
constexpr int SHORTEST_RANGE = 3600;        // seconds that can be scrolled at least
constexpr int EMPTY_ROWS_BEFORE = 10;       // the first recording
constexpr int MINUTES_BETWEEN_PICTURES = 15;
constexpr Color3B MARK_COLOR = Color3B::GREEN;

std::int64_t nowSeconds() {
    return nowMillis() / 1000;
}

} // namespace

RecordingScrollView* RecordingScrollView::create(const Size& size, Page& page, EventPictures::Load loadPicture) {
    auto view = makeRef<RecordingScrollView>(page, std::move(loadPicture));
    return view->init(size) ? view.autorelease() : nullptr;
}

RecordingScrollView::RecordingScrollView(Page& page, EventPictures::Load loadPicture)
    : m_page(page),
      m_pictures(std::move(loadPicture)) {}

bool RecordingScrollView::init(const Size& size) {
    if (!Layout::init())
        return false;
    setContentSize(size);
    setClippingEnabled(true);
    setClippingType(ClippingType::SCISSOR);
    setTouchEnabled(true);
    const int rowCount = static_cast<int>(size.height / ScrollCell::HEIGHT) + SPARE_ROWS;
    for (int i = 0; i < rowCount; ++i) {
        m_rows.push_back(ScrollCell::create(size.width));
        addChild(m_rows.back());
    }
    UITemplateLayout* mark = UITemplateLayout::createLine({size.width, 1}, MARK_COLOR, 255, 0);
    mark->setPosition(Vec2(0, size.height - 4)); // in a small window, closer to the edge would be behind it
    addChild(mark, 1);
    m_moment = static_cast<double>(nowSeconds());
    placeRows();
    return true;
}

void RecordingScrollView::onEnter() {
    Layout::onEnter();
    scheduleUpdate();
}

void RecordingScrollView::onExit() {
    Layout::onExit();
    unscheduleUpdate();
}

// ---- The moment

std::int64_t RecordingScrollView::getMoment() const {
    return std::llround(m_moment);
}

void RecordingScrollView::scrollToTime(std::int64_t second) {
    if (m_isMoved || second < m_earliest || second > nowSeconds())
        return;
    m_isAtLiveEnd = false;
    m_moment = static_cast<double>(second);
}

void RecordingScrollView::setEarliestTime(std::int64_t second) {
    m_earliest = std::min(second, nowSeconds() - SHORTEST_RANGE);
}

void RecordingScrollView::moveBy(float points) {
    const auto now = static_cast<double>(nowSeconds());
    const double start = m_isAtLiveEnd ? now : m_moment; // that end has gone on since the last frame
    m_moment = std::clamp(start - points / POINTS_PER_SECOND, static_cast<double>(m_earliest), now);
    m_isAtLiveEnd = m_moment >= now;
}

bool RecordingScrollView::startMoving() {
    if (!m_isMoved)
        m_isMoved = m_page.onTimelineDragStarted();
    return m_isMoved;
}

void RecordingScrollView::glide(float seconds) {
    const float way = m_glide * (1 - std::exp(-seconds / GLIDE_TIME));
    m_glide = std::abs(m_glide) < SHORTEST_GLIDE ? 0 : m_glide - way;
    const std::int64_t before = getMoment();
    moveBy(way);
    if (m_glide != 0 && (getMoment() != before || std::abs(way) < 1))
        return;
    m_glide = 0; // the way is over, or an end is reached
    if ((m_pause -= seconds) > 0)
        return;
    m_isMoved = false;
    m_page.onTimelineDragEnded();
}

void RecordingScrollView::update(float seconds) {
    if (m_isMoved && !m_isHeld)
        glide(seconds);
    if (m_isAtLiveEnd)
        m_moment = static_cast<double>(nowSeconds());
    placeRows();
    for (ScrollCell* row : m_rows)
        markMinutes(*row);
    choosePictures();
    for (ScrollCell* row : m_rows)
        if (row->isPictureShown())
            row->setPicture(m_pictures.find(row->getEvent()), m_isOverturned);
    m_pictures.update(seconds);
}

// ---- Rows

ScrollCell* RecordingScrollView::getRow(std::size_t index) const {
    return m_rows[static_cast<std::size_t>(m_topSlot - static_cast<std::int64_t>(index)) % m_rows.size()];
}

void RecordingScrollView::placeRows() {
    m_topSlot = std::llround(m_moment / ScrollCell::SECONDS) + 1;
    for (std::size_t i = 0; i < m_rows.size(); ++i) {
        ScrollCell* row = getRow(i);
        const std::int64_t time = (m_topSlot - static_cast<std::int64_t>(i)) * ScrollCell::SECONDS;
        if (row->getTime() != time)
            row->setTime(time);
        const double y = m_contentSize.height + (static_cast<double>(time) - m_moment) * POINTS_PER_SECOND;
        row->setPosition(Vec2(m_contentSize.width / 2, static_cast<float>(y)));
        row->setVisible(time >= m_earliest - EMPTY_ROWS_BEFORE * ScrollCell::SECONDS);
    }
}

void RecordingScrollView::markMinutes(ScrollCell& row) const {
    using Minute = ScrollCell::Minute;
    bool hasEvent = false;
    for (int i = 0; i < ScrollCell::MINUTES; ++i) {
        const std::int64_t second = row.getTimeOf(i);
        const RecordingFileData* recording = m_page.findRecordingAt(second);
        if (!recording) {
            row.setMinute(i, m_page.isOfflineAt(second) ? Minute::OFFLINE : Minute::EMPTY);
        } else if (recording->isExpired) {
            row.setMinute(i, Minute::EXPIRED);
        } else if (recording->eventTime == 0) {
            row.setMinute(i, Minute::RECORDED);
        } else {
            row.setMinute(i, Minute::EVENT);
            if (!std::exchange(hasEvent, true))
                row.setEvent(*recording, i);
        }
    }
    if (!hasEvent)
        row.clearEvent();
}

void RecordingScrollView::choosePictures() const {
    // A picture is higher than its row, so those of neighbours would cover each other. One that is shown stays.
    const auto isShown = [this](std::size_t index) { return index < m_rows.size() && getRow(index)->isPictureShown(); };
    int lastMinute = -MINUTES_BETWEEN_PICTURES;
    for (std::size_t i = 0; i < m_rows.size(); ++i) {
        ScrollCell* row = getRow(i);
        const int minute = static_cast<int>(i) * ScrollCell::MINUTES + row->getEventMinute();
        if (!row->hasEvent() || isShown(i) || isShown(i + 1) || (i > 0 && isShown(i - 1)) ||
            minute - lastMinute < MINUTES_BETWEEN_PICTURES)
            continue;
        row->showPicture();
        lastMinute = minute;
    }
}

// ---- Touches

bool RecordingScrollView::onTouchBegan(Touch* touch, Event* event) {
    m_isHeld = Layout::onTouchBegan(touch, event);
    if (m_isHeld) {
        m_isRefused = false;
        m_glide = 0;
        m_dragHistory.begin(utils::getTimeInMilliseconds());
    }
    return m_isHeld;
}

void RecordingScrollView::onTouchMoved(Touch* touch, Event*) {
    const auto toY = [this](const Vec2& point) { return convertToNodeSpace(point).y; };
    const float y = toY(touch->getLocation());
    const float pixels = std::abs(y - toY(getTouchStartPoint())) * m_director->getOpenGLView()->getScaleY();
    if (!m_isMoved && pixels <= LONGEST_DRIFT * static_cast<float>(Device::getDotsPerInch()))
        return;
    m_isRefused = m_isRefused || !startMoving();
    if (m_isRefused)
        return;
    const float step = y - toY(touch->getPreviousLocation());
    m_dragHistory.add({0, step}, utils::getTimeInMilliseconds());
    moveBy(step);
}

void RecordingScrollView::onTouchEnded(Touch* touch, Event*) {
    setPressed(false);
    m_isHeld = false;
    m_pause = 0;
    if (m_isMoved)
        m_glide = m_dragHistory.computeVelocity(utils::getTimeInMilliseconds()).y * GLIDE_TIME;
    else if (!m_isRefused)
        tapAt(touch->getLocation());
}

void RecordingScrollView::onTouchCancelled(Touch* touch, Event* event) {
    onTouchEnded(touch, event);
}

bool RecordingScrollView::followScroll(const EventScroll& event) {
    if (!startMoving())
        return true;
    m_pause = WHEEL_PAUSE;
    const float way = event.getWay().y * std::pow(m_contentSize.height, 2.0F / 3); // as far as other lists
    switch (event.getKind()) {
    case EventScroll::Kind::WHEEL:
        m_glide += way;
        break;
    case EventScroll::Kind::FINGERS:
        m_glide = 0;
        moveBy(way);
        break;
    case EventScroll::Kind::RELEASED:
        m_glide = way * GLIDE_TIME;
        break;
    }
    return true;
}

void RecordingScrollView::tapAt(const Vec2& worldPoint) {
    for (std::size_t i = 0; i < m_rows.size(); ++i) {
        const ScrollCell* row = getRow(i);
        if (!row->isOnPicture(worldPoint))
            continue;
        const std::int64_t eventSecond = row->getEvent().eventTime / 1000;
        m_page.seekRecordingTo(std::min(eventSecond, row->getTimeOf(row->getEventMinute())));
        return;
    }
}
