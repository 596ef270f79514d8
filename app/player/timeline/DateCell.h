#pragma once

#include "engine/ui/Layout.h"

namespace engine::ui {
class ImageView;
class Text;
} // namespace engine::ui

/// One day in the month of a date picker. Main thread only.
class DateCell : public engine::ui::Layout {
public:
    /// Days of the month before or after fill up its first and last week.
    enum class Month { SHOWN, OTHER };

    static DateCell* create(const engine::Size& size);

    void setDay(int day, Month month);
    int getDay() const { return m_day; }
    Month getMonth() const { return m_month; }
    void setSelected(bool selected);

private:
    bool init(const engine::Size& size);
    using Layout::init;

    int m_day = 0;
    Month m_month = Month::SHOWN;

    // Children
    engine::ui::ImageView* m_mark = nullptr;
    engine::ui::Text* m_number = nullptr;
};
