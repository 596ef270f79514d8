#include "app/ui/widgets/SlidingBars.h"

#include "app/ui/widgets/LayoutHelpers.h"
#include "engine/core/actions/CallFuncN.h"
#include "engine/core/actions/MoveTo.h"
#include "engine/core/actions/Sequence.h"
#include "engine/ui/Layout.h"

using namespace engine;

namespace {

constexpr int Z_ORDER = 50;

// In seconds
constexpr float SLIDE_TIME = 0.5f;
constexpr float TIME_TO_HIDE = 5;

ui::Layout* createBar(Node& page, float height, std::uint8_t opacity) {
    ui::Layout* bar = createColoredLayout({page.getContentSize().width, height}, Color3B::BLACK, opacity);
    bar->setVisible(false);
    page.addChild(bar, Z_ORDER);
    return bar;
}

} // namespace

SlidingBars::SlidingBars(Node& page, float height, std::uint8_t opacity)
    : m_top{createBar(page, height, opacity), {}},
      m_bottom{createBar(page, height, opacity), {}} {}

void SlidingBars::place(const Place& top, const Place& bottom) {
    show(m_top, top);
    show(m_bottom, bottom);
    m_state = State::SHOWN;
    keepShown();
}

void SlidingBars::show(Bar& bar, const Place& place) {
    bar.place = place;
    bar.layout->stopAllActions();
    bar.layout->setPosition(place.shown);
    bar.layout->setVisible(true);
}

void SlidingBars::setAside() {
    for (const Bar& bar : {m_top, m_bottom}) {
        bar.layout->stopAllActions();
        bar.layout->setVisible(false);
    }
    m_state = State::ASIDE;
}

void SlidingBars::toggle() {
    if (m_state == State::HIDDEN)
        slideTo(State::SHOWN);
    else
        hide();
}

void SlidingBars::hide() {
    if (m_state == State::SHOWN)
        slideTo(State::HIDDEN);
}

void SlidingBars::keepShown() {
    m_timeToHide = TIME_TO_HIDE;
}

void SlidingBars::update(float seconds) {
    if (m_state == State::SHOWN && (m_timeToHide -= seconds) < 0)
        hide();
}

void SlidingBars::slideTo(State end) {
    const auto slide = [end](const Bar& bar) {
        const Vec2& shown = bar.place.shown;
        return MoveTo::create(SLIDE_TIME, end == State::SHOWN ? shown : shown + bar.place.wayOut);
    };
    const auto onEnd = [this, end](Node*) {
        m_state = end;
        keepShown();
    };
    m_state = State::SLIDING;
    m_top.layout->runAction(Sequence::create(slide(m_top), CallFuncN::create(onEnd), nullptr));
    m_bottom.layout->runAction(slide(m_bottom));
}
