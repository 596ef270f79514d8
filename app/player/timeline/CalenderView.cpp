#include "app/player/timeline/CalenderView.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/foundation/SGTime.h"
#include "app/player/timeline/DateRangeCell.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "engine/core/EventDispatcher.h"
#include "engine/ui/Button.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"

using namespace engine;

namespace {
constexpr Color3B COLOR{38, 48, 62}; // stands out from the page
constexpr float FOOT_HEIGHT = 70;
constexpr float FONT_SIZE = 20;
constexpr int LAST_HOUR = 23;
constexpr Size DONE_BUTTON{80, 80};
constexpr float SLACK = 5; // on each side, still inside
} // namespace

CalenderView* CalenderView::create(const Size& size) {
    auto view = makeRef<CalenderView>();
    return view->init(size) ? view.autorelease() : nullptr;
}

bool CalenderView::init(const Size& size) {
    if (!Layout::init())
        return false;
    setContentSize(size);
    setBackgroundColorType(BackgroundColorType::SOLID);
    setBackgroundColor(COLOR);
    setClippingEnabled(true);
    setTouchEnabled(true);

    m_month = DateRangeCell::create({size.width, size.height - FOOT_HEIGHT});
    m_month->setPosition(Vec2(0, FOOT_HEIGHT));
    addChild(m_month);
    m_hourLabel = addLabel(*this, "", FONT_SIZE, {0.45f * size.width, 60});
    createHourSlider();
    createDoneButton();
    setTime(*SGTime::create());
    return true;
}

void CalenderView::createHourSlider() {
    m_hourSlider = ui::Slider::create();
    m_hourSlider->loadBarImage("video-slider-track-icon.png");
    m_hourSlider->loadThumbImages("slider-ball-icon.png", "slider-ball-icon.png", "");
    m_hourSlider->loadProgressImage("pub_bu_white.png");
    m_hourSlider->setNineSliceEnabled(true);
    m_hourSlider->setProgressInsets({0, 0, 48, 48}); // its edges would keep it thicker than the track
    m_hourSlider->setAnchorPoint({0, 0.5f});
    m_hourSlider->setContentSize({0.75f * m_contentSize.width, m_hourSlider->getContentSize().height});
    m_hourSlider->setPosition(Vec2(0.05f * m_contentSize.width, 25));
    m_hourSlider->setMaxPercent(LAST_HOUR);
    m_hourSlider->setEventCallback([this](Ref*, ui::Slider::EventType) { onHourChanged(); });
    addChild(m_hourSlider);
}

void CalenderView::createDoneButton() {
    ui::Button* done = ui::Button::create();
    done->setNineSliceEnabled(true);
    done->setContentSize(DONE_BUTTON);
    done->setTitleText(getLangText(TextId::DONE_CAPITALS));
    done->setTitleFontName(AppFontFile);
    done->setTitleFontSize(FONT_SIZE);
    done->setPosition(Vec2(m_contentSize.width * 13 / 14, 35));
    done->setClickCallback([this](Ref*) {
        const RefPtr<CalenderView> self(this); // the callback may remove the view
        if (m_confirmCallback)
            m_confirmCallback(this);
    });
    addChild(done);
}

void CalenderView::setTime(const SGTime& time) {
    m_month->setDate(time);
    m_month->setHour(time.m_hour);
    m_hourSlider->setPercent(time.m_hour);
    showHour();
}

const SGTime& CalenderView::getTime() const {
    return m_month->getDate();
}

void CalenderView::onHourChanged() {
    m_month->setHour(m_hourSlider->getPercent());
    showHour();
}

void CalenderView::showHour() {
    m_hourLabel->setString(getTime().formatHourMinute());
}

// ---- Touches beside it

void CalenderView::onEnter() {
    Layout::onEnter();
    closeOnTouchBeside(*this, {-SLACK, -SLACK, m_contentSize.width + 2 * SLACK, m_contentSize.height + 2 * SLACK});
}

void CalenderView::onExit() {
    Layout::onExit();
    getEventDispatcher()->removeListenersForNode(this);
}
