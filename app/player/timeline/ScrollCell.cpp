#include "app/player/timeline/ScrollCell.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/SGTime.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "engine/renderer/Sprite.h"
#include "engine/renderer/Texture2D.h"
#include "engine/ui/Text.h"

#include <algorithm>

using namespace engine;

namespace {

constexpr Vec2 LEFT_MIDDLE{0, 0.5f};
constexpr char WIDEST_TIME[] = "12:00 PM";
constexpr float LINE_GAP = 10;       // between time and marks
constexpr float PICTURE_RIGHT = 150; // from its middle to the row's end
constexpr float PICTURE_HEIGHT = 100;
constexpr float UPSIDE_DOWN = 180;
constexpr float MARK_DISTANCE = ScrollCell::HEIGHT / ScrollCell::MINUTES;
constexpr float MARK_HEIGHT = 8;
constexpr Color3B PAGE_COLOR{18, 25, 32}; // behind the marks

struct Look {
    float width;
    float middleWidth; // of the mark beside the time
    Color3B color;
};

Look lookOf(ScrollCell::Minute minute) {
    switch (minute) {
    case ScrollCell::Minute::RECORDED:
        return {50, 60, Color3B::GRAY};
    case ScrollCell::Minute::EVENT:
        return {150, 150, Color3B::GRAY};
    case ScrollCell::Minute::OFFLINE:
        return {8, 18, Color3B::BLACK};
    case ScrollCell::Minute::EXPIRED:
        return {50, 60, {100, 100, 100}};
    case ScrollCell::Minute::EMPTY:
        break;
    }
    return {8, 18, Color3B::GRAY};
}

} // namespace

ScrollCell* ScrollCell::create(float width) {
    auto cell = makeRef<ScrollCell>();
    return cell->init(width) ? cell.autorelease() : nullptr;
}

bool ScrollCell::init(float width) {
    if (!Node::init())
        return false;
    setContentSize({width, HEIGHT});
    setAnchorPoint({0.5f, 0.5f});

    m_label = addLabel(*this, WIDEST_TIME, SmallFontSize, {PAGE_MARGIN, HEIGHT / 2}, LEFT_MIDDLE);

    const float marksLeft = PAGE_MARGIN + m_label->getContentSize().width + LINE_GAP;
    const auto addMarkBar = [&](float index) { return addBar({marksLeft, HEIGHT - MARK_DISTANCE * index}); };
    for (int i = 0; i < MINUTES; ++i)
        m_marks[i] = addMarkBar(static_cast<float>(i));
    for (int i = 0; i <= MINUTES; ++i) {
        m_gaps[i] = addMarkBar(static_cast<float>(i) - 0.5F);
        m_gaps[i]->setColor(PAGE_COLOR);
    }
    for (int i = 0; i < MINUTES; ++i) {
        m_minutes[i] = Minute::EXPIRED; // any other, so that the next takes effect
        setMinute(i, Minute::EMPTY);
    }
    Sprite* spine = addBar({marksLeft, HEIGHT / 2});
    spine->setTextureRect({0, 0, 1, HEIGHT});
    spine->setColor(Color3B::GRAY);

    m_picture = Sprite::create("video-motion-bg-iocn.png");
    m_placeholder = m_picture->getTexture();
    m_picture->setPosition(Vec2(width - PICTURE_RIGHT, HEIGHT / 2));
    m_picture->setVisible(false);
    addChild(m_picture);
    return true;
}

Sprite* ScrollCell::addBar(const Vec2& position) {
    Sprite* bar = Sprite::create(); // white; many of them are one draw call
    bar->setAnchorPoint(LEFT_MIDDLE);
    bar->setPosition(position);
    addChild(bar);
    return bar;
}

void ScrollCell::setTime(std::int64_t second) {
    m_time = second;
    const auto time = SGTime::create();
    time->setFromEpoch(second);
    m_label->setString(time->formatTime12());
    clearEvent();
}

void ScrollCell::setMinute(int index, Minute minute) {
    if (m_minutes[index] == minute)
        return;
    m_minutes[index] = minute;
    const Look look = lookOf(minute);
    m_marks[index]->setTextureRect({0, 0, index == MINUTES / 2 ? look.middleWidth : look.width, MARK_HEIGHT});
    m_marks[index]->setColor(look.color);
    fitGap(index);
    fitGap(index + 1);
}

void ScrollCell::fitGap(int index) {
    const float above = index > 0 ? m_marks[index - 1]->getContentSize().width : 0;
    const float below = index < MINUTES ? m_marks[index]->getContentSize().width : 0;
    m_gaps[index]->setTextureRect({0, 0, std::max(above, below), MARK_DISTANCE - MARK_HEIGHT});
}

// ---- The event

void ScrollCell::setEvent(const RecordingFileData& recording, int minute) {
    m_eventMinute = minute;
    if (!m_event || m_event->eventTime != recording.eventTime || m_event->filePath != recording.filePath)
        m_event = recording;
}

void ScrollCell::clearEvent() {
    m_event.reset();
    m_isPictureShown = false;
    m_picture->setVisible(false);
}

void ScrollCell::showPicture() {
    m_isPictureShown = true;
    m_picture->setVisible(true);
    setPicture(nullptr);
}

void ScrollCell::setPicture(Texture2D* picture, bool isOverturned) {
    Texture2D* const texture = picture ? picture : m_placeholder.get();
    m_picture->setRotation(picture && isOverturned ? UPSIDE_DOWN : 0);
    if (m_picture->getTexture() == texture)
        return;
    m_picture->setTexture(texture); // which keeps the placeholder's size
    m_picture->setScale(picture ? PICTURE_HEIGHT / m_picture->getContentSize().height : 1);
}

bool ScrollCell::isOnPicture(const Vec2& worldPoint) const {
    return m_isPictureShown &&
           Rect(Vec2(), m_picture->getContentSize()).containsPoint(m_picture->convertToNodeSpace(worldPoint));
}
