#include "app/player/timeline/DateRangeCell.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/foundation/SGTime.h"
#include "app/player/timeline/DateCell.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "engine/ui/Button.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Text.h"

#include <algorithm>

using namespace engine;

namespace {

constexpr float ROWS = 8.5f; // title bar, weekdays and weeks, with some air
constexpr Color3B BAR_COLOR{202, 203, 204};
constexpr float TITLE_SIZE = 26;
constexpr float WEEKDAY_SIZE = 20;
constexpr float ARROW_WIDTH = 100;

bool isSameMonth(const SGTime& a, const SGTime& b) {
    return a.compareDate(&b) == 0;
}

} // namespace

DateRangeCell* DateRangeCell::create(const Size& size) {
    auto month = makeRef<DateRangeCell>();
    return month->init(size) ? month.autorelease() : nullptr;
}

DateRangeCell::DateRangeCell() : m_date(SGTime::create()), m_today(SGTime::create()) {}

DateRangeCell::~DateRangeCell() = default;

bool DateRangeCell::init(const Size& size) {
    if (!Layout::init())
        return false;
    setContentSize(size);
    const Size cell(size.width / DAYS, size.height / ROWS);
    createTitleBar(cell);
    createWeekdays(cell);
    createDays(cell);
    return true;
}

void DateRangeCell::createTitleBar(const Size& cell) {
    ui::Layout* bar = createLayoutWithSize({m_contentSize.width, cell.height});
    bar->setBackgroundColorType(BackgroundColorType::SOLID);
    bar->setBackgroundColor(BAR_COLOR);
    bar->setBackgroundOpacity(100);
    bar->setPosition(Vec2(0, m_contentSize.height - cell.height));
    addChild(bar);

    m_title = addLabel(*bar, "", TITLE_SIZE, {m_contentSize.width / 2, cell.height / 2});
    createArrow(*bar, cell.width / 2, 180)->setClickCallback([this](Ref*) { turnPage(Step::PREVIOUS); });
    m_nextArrow = createArrow(*bar, m_contentSize.width - cell.width / 2, 0);
    m_nextArrow->setClickCallback([this](Ref*) { turnPage(Step::NEXT); });
}

ui::Button* DateRangeCell::createArrow(ui::Layout& bar, float x, float rotation) {
    const float height = bar.getContentSize().height;
    ui::Button* button = ui::Button::create();
    button->setNineSliceEnabled(true);
    button->setContentSize({ARROW_WIDTH, height});
    button->setPosition(Vec2(x, height / 2));
    ui::ImageView* arrow = ui::ImageView::create("video-setting-arrow-icon.png");
    arrow->setPosition(Vec2(ARROW_WIDTH / 2, height / 2));
    arrow->setRotation(rotation);
    button->addChild(arrow);
    bar.addChild(button);
    return button;
}

void DateRangeCell::createWeekdays(const Size& cell) {
    constexpr std::array<TextId, DAYS> NAMES{TextId::SUNDAY_SHORT,    TextId::MONDAY_SHORT,   TextId::TUESDAY_SHORT,
                                             TextId::WEDNESDAY_SHORT, TextId::THURSDAY_SHORT, TextId::FRIDAY_SHORT,
                                             TextId::SATURDAY_SHORT};
    float x = cell.width / 2;
    for (const TextId name : NAMES) {
        addLabel(*this, getLangText(name), WEEKDAY_SIZE, {x, (WEEKS + 0.5f) * cell.height})
            ->setTextColor(Color4B(BAR_COLOR));
        x += cell.width;
    }
}

void DateRangeCell::createDays(const Size& cell) {
    for (int i = 0; i < WEEKS * DAYS; ++i) {
        DateCell* day = DateCell::create(cell);
        day->setPosition(Vec2(cell.width * static_cast<float>(i % DAYS), //
                              cell.height * static_cast<float>(WEEKS - 1 - i / DAYS)));
        day->setClickCallback([this, day](Ref*) { onDayTapped(day); });
        addChild(day);
        m_days[i] = day;
    }
}

// ---- The shown month

void DateRangeCell::setDate(const SGTime& date) {
    m_date->copyFrom(&date);
    m_date->m_minute = 0;
    fillMonth();
}

void DateRangeCell::setHour(int hour) {
    m_date->m_hour = static_cast<std::uint16_t>(hour);
}

void DateRangeCell::turnPage(Step step) {
    if (step == Step::PREVIOUS)
        m_date->subMonths(1, true);
    else if (!isSameMonth(*m_date, *m_today))
        m_date->addMonths(1, true);
    // The new month may be shorter, or not have come so far yet.
    const int lastDay = isSameMonth(*m_date, *m_today) ? m_today->m_day : m_date->daysInMonth();
    m_date->m_day = static_cast<std::uint16_t>(std::min<int>(m_date->m_day, lastDay));
    fillMonth();
}

void DateRangeCell::fillMonth() {
    m_title->setString(m_date->monthName() + " / " + m_date->formatYear());
    m_nextArrow->setVisible(!isSameMonth(*m_date, *m_today));

    const int leading = (dayOfWeek(m_date->m_year, m_date->m_month, 1) + 1) % DAYS;
    const int length = m_date->daysInMonth();
    const int lengthBefore = m_date->m_month == 1 ? 31 : daysInMonth(m_date->m_month - 1, m_date->m_year);
    for (int i = 0; i < WEEKS * DAYS; ++i) {
        const int day = i - leading + 1;
        if (day < 1)
            m_days[i]->setDay(day + lengthBefore, DateCell::Month::OTHER);
        else if (day > length)
            m_days[i]->setDay(day - length, DateCell::Month::OTHER);
        else
            m_days[i]->setDay(day, DateCell::Month::SHOWN);
    }
    select(m_days[leading + m_date->m_day - 1]);
}

void DateRangeCell::select(DateCell* cell) {
    if (m_selected)
        m_selected->setSelected(false);
    m_selected = cell;
    cell->setSelected(true);
}

void DateRangeCell::onDayTapped(DateCell* cell) {
    const bool isFuture = isSameMonth(*m_date, *m_today) && cell->getDay() > m_today->m_day;
    if (cell->getMonth() == DateCell::Month::OTHER || isFuture)
        return;
    m_date->m_day = static_cast<std::uint16_t>(cell->getDay());
    select(cell);
}
