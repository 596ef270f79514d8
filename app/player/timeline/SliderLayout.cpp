#include "app/player/timeline/SliderLayout.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/SGTime.h"
#include "app/ui/widgets/CustomText.h"
#include "app/ui/widgets/UITemplateLayout.h"
#include "engine/core/Touch.h"
#include "engine/ui/ImageView.h"

#include <algorithm>
#include <cmath>

using namespace engine;

namespace {

constexpr Vec2 CENTER{0.5f, 0.5f};
constexpr char LONGEST_TIME[] = "mm/dd/yyyy\nHH:MM:SS";
constexpr float LABEL_MARGIN = 5;
constexpr float TRACK_GAP = 30; // between a label and the track
constexpr Size MARKER{40, 5};   // lying

// How far beside the track a finger may be
constexpr float SLACK_BELOW = 10;
constexpr float SLACK_ABOVE = 20;
constexpr float LONGEST_DRIFT = 2; // of a tap

CustomText* createLabel() {
    CustomText* label = CustomText::create(LONGEST_TIME, AppFontFile, static_cast<int>(SmallFontSize) - 2);
    label->setHorizontalAlignment(TextHAlignment::CENTER);
    label->setVerticalAlignment(TextVAlignment::CENTER);
    return label;
}

std::string formatOnTwoLines(long long epoch) {
    const auto time = SGTime::create();
    time->setFromEpoch(epoch);
    std::string text = time->formatDateTime();
    std::replace(text.begin(), text.end(), ' ', '\n');
    return text;
}

} // namespace

SliderLayout* SliderLayout::create(const Size& size, const std::string& trackImage, const std::string& progressImage) {
    auto slider = makeRef<SliderLayout>();
    return slider->init(size, trackImage, progressImage) ? slider.autorelease() : nullptr;
}

bool SliderLayout::init(const Size& size, const std::string& trackImage, const std::string& progressImage) {
    if (!Layout::init())
        return false;
    const auto createStrip = [this](const std::string& image) {
        ui::ImageView* strip = ui::ImageView::create(image);
        strip->setAnchorPoint({0, 0});
        strip->setNineSliceEnabled(true);
        addChild(strip);
        return strip;
    };
    m_track = createStrip(trackImage);
    m_progress = createStrip(progressImage);
    m_progress->setInsets({Vec2(), m_progress->getContentSize()}); // its edges would keep it thicker than the track
    m_ball = ui::ImageView::create("video-slider-ball-icon.png");
    m_ball->setAnchorPoint(CENTER);
    addChild(m_ball);

    m_leftLabel = createLabel();
    m_leftLabel->setAnchorPoint({0, 0.5f});
    m_rightLabel = createLabel();
    m_rightLabel->setAnchorPoint({1, 0.5f});
    m_labelWidth = m_leftLabel->getContentSize().width;
    for (CustomText* label : {m_leftLabel, m_rightLabel}) {
        label->setString("");
        addChild(label);
    }
    resize(size);
    setTouchEnabled(true);
    return true;
}

void SliderLayout::resize(const Size& size) {
    setContentSize(size);
    m_leftLabel->setPosition(Vec2(LABEL_MARGIN, size.height / 2));
    m_rightLabel->setPosition(Vec2(size.width - LABEL_MARGIN, size.height / 2));
    const float left = m_labelWidth + TRACK_GAP;
    m_track->setContentSize({size.width - 2 * left, size.height});
    m_track->setPosition(Vec2(left, 0));
    m_progress->setPosition(Vec2(left, 0));
    setValue(m_value);
    placeMarkers();
}

// ---- Values

void SliderLayout::setMaxValue(int maximum) {
    if (m_maximum == maximum)
        return;
    m_maximum = maximum;
    setValue(m_value);
    placeMarkers();
}

void SliderLayout::setValue(int value) {
    m_value = std::clamp(value, 0, std::max(m_maximum, 0));
    const float way = toX(m_value);
    m_progress->setContentSize({way, m_contentSize.height});
    m_ball->setPosition(Vec2(m_track->getPositionX() + way, m_contentSize.height / 2));
}

float SliderLayout::toX(int value) const {
    if (m_maximum <= 0)
        return 0;
    return m_track->getContentSize().width * static_cast<float>(value) / static_cast<float>(m_maximum);
}

void SliderLayout::setEventMarkers(const std::vector<int>& values) {
    if (m_markers == values)
        return;
    m_markers = values;
    placeMarkers();
}

void SliderLayout::placeMarkers() {
    m_track->removeAllChildren();
    for (const int value : m_markers) {
        UITemplateLayout* marker = UITemplateLayout::createLine(MARKER, Color3B::WHITE, 255, 0);
        marker->setAnchorPoint({0, 0.5f});
        marker->setPosition(Vec2(toX(value), m_contentSize.height));
        marker->setRotation(-90);
        m_track->addChild(marker);
    }
}

void SliderLayout::setLeftTime(long long epoch) {
    m_leftLabel->setString(formatOnTwoLines(epoch));
}

void SliderLayout::setRightTime(long long epoch) {
    m_rightLabel->setString(formatOnTwoLines(epoch));
}

// ---- Touches

bool SliderLayout::hitTest(const Vec2& point, const Camera*, Vec3*) const {
    const Vec2 place = convertToNodeSpace(point);
    return m_ball->getBoundingBox().containsPoint(place) ||
           Rect(0, -SLACK_BELOW, m_contentSize.width, m_contentSize.height + SLACK_BELOW + SLACK_ABOVE)
               .containsPoint(place);
}

void SliderLayout::onTouchMoved(Touch* touch, Event*) {
    const float step = convertToNodeSpace(touch->getLocation()).x - convertToNodeSpace(touch->getPreviousLocation()).x;
    m_isDragged |= std::abs(step) >= LONGEST_DRIFT;
    if (!m_isDragged)
        return;
    follow(*touch);
    if (m_dragCallback)
        m_dragCallback(this);
}

void SliderLayout::onTouchEnded(Touch* touch, Event*) {
    setPressed(false);
    follow(*touch);
    if (m_releaseCallback)
        m_releaseCallback(this);
}

void SliderLayout::onTouchCancelled(Touch* touch, Event* event) {
    onTouchEnded(touch, event);
}

void SliderLayout::follow(const Touch& touch) {
    const float width = m_track->getContentSize().width;
    const float x = convertToNodeSpace(touch.getLocation()).x - m_track->getPositionX();
    setValue(width > 0 ? static_cast<int>(x / width * static_cast<float>(m_maximum)) : 0);
}
