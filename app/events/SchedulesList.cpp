#include "app/events/SchedulesList.h"
#include "app/ui/Pages.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/foundation/Weekdays.h"
#include "app/net/AccountData.h"
#include "app/ui/GlobalMethod.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/UITemplateLayout.h"
#include "engine/core/Director.h"
#include "engine/core/Scene.h"
#include "engine/ui/ListView.h"
#include "engine/ui/Text.h"

using namespace engine;

namespace {

constexpr float ITEM_HEIGHT = 120;
constexpr float NAME_Y = 80;

/// "0830" as "08:30".
std::string clockTime(std::string time) {
    if (time.size() > 2)
        time.insert(time.size() - 2, 1, ':');
    return time;
}

std::string weekdays(const Schedule& schedule) {
    static constexpr TextId NAMES[] = {TextId::MONDAY_SHORT,   TextId::TUESDAY_SHORT, TextId::WEDNESDAY_SHORT,
                                       TextId::THURSDAY_SHORT, TextId::FRIDAY_SHORT,  TextId::SATURDAY_SHORT,
                                       TextId::SUNDAY_SHORT};
    std::string days;
    for (int day = 1; day <= 7; ++day)
        if (hasWeekdayBit(&schedule.weekdayMask, day))
            days += getLangText(NAMES[day - 1]) + ' ';
    return days;
}

void addText(ui::Layout& row, const std::string& string, float fontSize, float y, float width) {
    const std::string fitting = ellipsizeText(string, fontSize, width);
    addLabel(row, fitting, fontSize, {PAGE_MARGIN, y}, {0, 0.5f});
}

ui::Layout* createRow(const Schedule& schedule, float width) {
    ui::Layout* row = createLayoutWithSize({width, ITEM_HEIGHT});
    auto* time = addLabel(*row, clockTime(schedule.from) + " - " + clockTime(schedule.to), LargeFontSize,
                          {width - PAGE_MARGIN, NAME_Y}, {1, 0.5f});
    time->setColor(LIGHT_GREY);
    addText(*row, schedule.name, LargeFontSize, NAME_Y, time->getLeftEdge() - 2 * PAGE_MARGIN);
    addText(*row, weekdays(schedule), SmallFontSize, 36, width - 2 * PAGE_MARGIN);
    row->addChild(UITemplateLayout::createSeparator(width));
    return row;
}

} // namespace

SchedulesList* SchedulesList::create(const Size& size, unsigned cameraId) {
    auto page = makeRef<SchedulesList>();
    return page->init(size, cameraId) ? page.autorelease() : nullptr;
}

bool SchedulesList::init(const Size& size, unsigned cameraId) {
    if (!BaseLayout::init())
        return false;
    m_cameraId = static_cast<int>(cameraId);
    setContentSize(size);
    addBackground();
    addTopBar(getLangText(TextId::SCHEDULE_TITLE));

    m_listView = ui::ListView::create();
    m_listView->setContentSize({size.width, size.height - TOP_BAR_HEIGHT - StatusBarHeight});
    addChild(m_listView);
    refresh();
    return true;
}

void SchedulesList::setBackLayout(Ref* layout) {
    m_backLayout = dynamic_cast<Node*>(layout);
}

void SchedulesList::refresh() {
    const float width = m_contentSize.width;
    m_listView->removeAllItems();
    for (const Schedule& schedule : AccountData::getInstance()->getSchedules())
        if (schedule.cameraId == m_cameraId)
            m_listView->appendItem(createRow(schedule, width));
    if (m_listView->getItems().empty()) {
        UITemplateLayout* none = UITemplateLayout::create();
        none->loadTitle({width, ITEM_HEIGHT}, getLangText(TextId::NO_ITEM));
        m_listView->appendItem(none);
    }
    m_listView->refreshItems();
}

void SchedulesList::onBack() {
    if (m_backLayout)
        returnToSettings(*m_backLayout);
    else
        goHome();
}
