#include "app/ui/widgets/EditDateView.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/SGTime.h"
#include "app/ui/widgets/EditCellScrollView.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/EventListenerTouchOneByOne.h"
#include "engine/core/Touch.h"
#include "engine/ui/Text.h"

using namespace engine;

namespace {
constexpr Color3B GREY{166, 166, 166};
constexpr Size WHEEL{100, 300};
} // namespace

EditDateView* EditDateView::create(Moment moment) {
    auto view = makeRef<EditDateView>();
    return view->init(moment) ? view.autorelease() : nullptr;
}

EditDateView::EditDateView() = default;
EditDateView::~EditDateView() = default;

bool EditDateView::init(Moment moment) {
    if (!Layout::init())
        return false;
    m_isEnd = moment == Moment::END;
    m_time = SGTime::create();
    setContentSize(VisibleSize);

    m_box = ui::Layout::create();
    m_box->setContentSize({0.8f * VisibleWidth, 0.4f * VisibleHeight});
    m_box->setPosition(Vec2(0.1f * VisibleWidth, 0.3f * VisibleHeight));
    m_box->setBackgroundColorType(BackgroundColorType::SOLID);
    m_box->setBackgroundColor(GREY);
    addChild(m_box);

    const Vec2 center(VisibleWidth / 2, VisibleHeight / 2);
    m_hourWheel = addWheel(center.x - 150);
    addLabel(*this, ":", 40, center)->setTextColor(Color4B::BLACK);
    m_minuteWheel = addWheel(center.x + 50);
    return true;
}

EditCellScrollView* EditDateView::addWheel(float x) {
    EditCellScrollView* wheel = EditCellScrollView::create(WHEEL);
    wheel->setPosition(Vec2(x, (VisibleHeight - WHEEL.height) / 2));
    addChild(wheel);
    return wheel;
}

void EditDateView::setTime(const SGTime& time) {
    m_time->m_hour = time.m_hour;
    m_time->m_minute = time.m_minute;
}

void EditDateView::refresh() {
    m_hourWheel->setRange(m_isEnd ? 1 : 0, m_isEnd ? 24 : 23, m_time->m_hour);
    m_minuteWheel->setRange(0, 59, m_time->m_minute);
    if (m_isEnd) {
        m_hourWheel->setSelectCallback([this](Ref*) { onHourChanged(); });
        onHourChanged();
    }
}

SGTime* EditDateView::getTime() {
    m_time->m_hour = static_cast<std::uint16_t>(m_hourWheel->getValue());
    m_time->m_minute = static_cast<std::uint16_t>(m_minuteWheel->getValue());
    return m_time.get();
}

void EditDateView::onHourChanged() {
    const bool isMidnight = m_hourWheel->getValue() == 24;
    m_minuteWheel->setTouchEnabled(!isMidnight);
    if (isMidnight)
        m_minuteWheel->resetToValue(0);
}

void EditDateView::confirm() {
    const RefPtr<EditDateView> self(this); // the callback may remove the view
    if (m_callback)
        m_callback(this);
    removeFromParent();
}

void EditDateView::onEnter() {
    Layout::onEnter();
    registerEvent();
}

void EditDateView::onExit() {
    Layout::onExit();
    getEventDispatcher()->removeListenersForNode(this);
}

void EditDateView::registerEvent() {
    EventListenerTouchOneByOne* listener = EventListenerTouchOneByOne::create();
    listener->setConsumesTouches(true);
    listener->onTouchBegan = [](Touch*, Event*) { return true; };
    listener->onTouchEnded = [this](Touch* touch, Event*) {
        if (!m_box->getBoundingBox().containsPoint(convertTouchToNodeSpace(touch)))
            confirm();
    };
    getEventDispatcher()->addListenerWithNodePriority(listener, this);
}
