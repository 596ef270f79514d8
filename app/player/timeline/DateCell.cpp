#include "app/player/timeline/DateCell.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/StringHelpers.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Text.h"

using namespace engine;

namespace {
constexpr float FONT_SIZE = 18;
} // namespace

DateCell* DateCell::create(const Size& size) {
    auto cell = makeRef<DateCell>();
    return cell->init(size) ? cell.autorelease() : nullptr;
}

bool DateCell::init(const Size& size) {
    if (!Layout::init())
        return false;
    setContentSize(size);
    setTouchEnabled(true);
    const Vec2 middle(size.width / 2, size.height / 2);
    m_mark = ui::ImageView::create("calendar-select-icon.png");
    m_mark->setPosition(middle);
    addChild(m_mark);
    m_number = addLabel(*this, "", FONT_SIZE, middle);
    setSelected(false);
    return true;
}

void DateCell::setDay(int day, Month month) {
    m_day = day;
    m_month = month;
    m_number->setString(zeroPad2(day));
    m_number->setTextColor(month == Month::SHOWN ? Color4B::WHITE : Color4B::GRAY);
}

void DateCell::setSelected(bool selected) {
    m_mark->setVisible(selected);
}
