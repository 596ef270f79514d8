#include "app/ui/widgets/EditCellScrollView.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/StringHelpers.h"
#include "engine/core/EventScroll.h"
#include "engine/core/LayerColor.h"
#include "engine/core/Touch.h"
#include "engine/core/actions/MoveBy.h"
#include "engine/ui/Text.h"

#include <cmath>

using namespace engine;

namespace {

constexpr int MIDDLE_ROW = 2;
/// Middles of the rows, top to bottom, as fractions of the wheel's height.
constexpr float ROW_PLACES[] = {1.17f, 0.84f, 0.5f, 0.17f, -0.17f};
constexpr float LINE_PLACES[] = {0.66f, 0.33f};

constexpr float DRAG_THRESHOLD = 6; // points of one move
constexpr float LONGEST_FLICK = 0.5f;
constexpr float FLICK_DURATION = 0.5f;
constexpr char SETTLE_KEY[] = "EditCellScrollView::settle";

} // namespace

EditCellScrollView* EditCellScrollView::create(const Size& size) {
    auto wheel = makeRef<EditCellScrollView>();
    if (!wheel->init())
        return nullptr;
    wheel->setup(size);
    return wheel.autorelease();
}

void EditCellScrollView::setup(const Size& size) {
    setContentSize(size);
    setClippingEnabled(true);
    setClippingType(ClippingType::SCISSOR);
    setTouchEnabled(true);
    scheduleUpdate();
    m_rowHeight = static_cast<int>(size.height) / 3;

    for (const float place : LINE_PLACES) {
        const auto line = makeRef<LayerColor>();
        line->initWithColor(Color4B::BLACK, 0.94f * size.width, 3);
        line->setPosition(0.03f * size.width, place * size.height);
        addChild(line);
    }

    m_content = Node::create();
    addChild(m_content);
    for (Row& row : m_rows) {
        row.label = ui::Text::create({}, AppFontFile, std::floor(size.height / 6));
        row.label->setTextColor(Color4B::BLACK);
        m_content->addChild(row.label);
    }
    placeRows();
}

void EditCellScrollView::placeRows() {
    m_content->setPosition(Vec2());
    for (std::size_t i = 0; i < m_rows.size(); ++i)
        m_rows[i].label->setPosition(Vec2(getContentSize().width / 2, ROW_PLACES[i] * getContentSize().height));
}

// Values

void EditCellScrollView::setRange(int min, int max, int value) {
    m_min = min;
    m_max = max;
    resetToValue(value);
}

void EditCellScrollView::resetToValue(int value) {
    m_content->stopAllActions();
    unschedule(SETTLE_KEY);
    m_dragging = false;
    m_value = stepValue(value, 0);
    placeRows();
    for (int i = 0; i < LABEL_COUNT; ++i)
        showValue(m_rows[static_cast<std::size_t>(i)], stepValue(value, i - MIDDLE_ROW));
}

void EditCellScrollView::showValue(Row& row, int value) {
    row.value = value;
    row.label->setString(zeroPad2(value));
}

int EditCellScrollView::stepValue(int value, int steps) const {
    const int count = m_max - m_min + 1;
    return m_min + ((value - m_min + steps) % count + count) % count;
}

void EditCellScrollView::wrapLabels() {
    if (m_max < m_min)
        return;
    const auto rowHeight = static_cast<float>(m_rowHeight);
    const float height = getContentSize().height;
    for (Row& row : m_rows) {
        const float labelHeight = row.label->getContentSize().height;
        const float bottom = m_content->getPositionY() + row.label->getPositionY() - labelHeight / 2;
        // Half a row further out when the wheel turns the other way: the label may be on its way back.
        const float lowest = -labelHeight - (m_direction == Direction::DOWN ? 0 : rowHeight / 2);
        const float highest = height + (m_direction == Direction::UP ? 0 : rowHeight / 2);
        if (bottom < lowest || bottom > highest) {
            const int steps = bottom < lowest ? -LABEL_COUNT : LABEL_COUNT;
            showValue(row, stepValue(row.value, steps));
            row.label->setPositionY(row.label->getPositionY() - static_cast<float>(steps) * rowHeight);
        } else if (bottom > height / 3 && bottom < 2 * height / 3) {
            m_value = row.value;
        }
    }
}

// Turning

void EditCellScrollView::update(float seconds) {
    wrapLabels();
    if (m_dragging)
        m_dragTime += seconds;
}

bool EditCellScrollView::onTouchBegan(Touch* touch, Event* /*event*/) {
    if (!isEnabled() || !Rect(Vec2(), getContentSize()).containsPoint(convertTouchToNodeSpace(touch)))
        return false;
    m_content->stopAllActions();
    return true;
}

void EditCellScrollView::onTouchMoved(Touch* touch, Event* /*event*/) {
    const float way = convertToNodeSpace(touch->getLocation()).y - convertToNodeSpace(touch->getPreviousLocation()).y;
    if (!m_dragging) {
        if (std::abs(way) < DRAG_THRESHOLD)
            return;
        m_dragging = true;
        m_dragTime = 0;
    }
    m_direction = way > 0 ? Direction::UP : Direction::DOWN;
    m_content->setPositionY(m_content->getPositionY() + way);
}

void EditCellScrollView::onTouchEnded(Touch* /*touch*/, Event* /*event*/) {
    if (!m_dragging)
        return;
    m_dragging = false;
    if (m_dragTime >= LONGEST_FLICK) {
        settle();
        return;
    }
    const auto way = static_cast<float>(LABEL_COUNT * m_rowHeight);
    m_content->runAction(MoveBy::create(FLICK_DURATION, Vec2(0, m_direction == Direction::UP ? way : -way)));
    scheduleOnce([this](float) { settle(); }, FLICK_DURATION, SETTLE_KEY);
}

void EditCellScrollView::onTouchCancelled(Touch* touch, Event* event) {
    onTouchEnded(touch, event);
}

void EditCellScrollView::settle() {
    if (m_dragging) // another drag, which will settle
        return;
    m_content->stopAllActions();
    const auto rowHeight = static_cast<float>(m_rowHeight);
    m_content->setPositionY(std::round(m_content->getPositionY() / rowHeight) * rowHeight);
    wrapLabels();
    reportTurn();
}

bool EditCellScrollView::followScroll(const EventScroll& event) {
    if (!isEnabled() || !isTouchEnabled() || m_max < m_min)
        return false;
    if (event.getKind() == EventScroll::Kind::RELEASED)
        return true;
    m_notches += event.getWay().y;
    const int steps = static_cast<int>(m_notches);
    if (steps != 0) {
        m_notches -= static_cast<float>(steps);
        resetToValue(stepValue(m_value, steps));
        reportTurn();
    }
    return true;
}

void EditCellScrollView::reportTurn() {
    const RefPtr<EditCellScrollView> self(this); // the callback may remove the wheel
    if (m_callback)
        m_callback(this);
}
