#pragma once

#include "engine/ui/Layout.h"

#include <array>
#include <memory>

namespace engine::ui {
class Button;
class Text;
} // namespace engine::ui

class DateCell;
class SGTime;

/// The days of a month in weeks from Sunday on, with the ways to the months before and after. No day of the future can
/// be picked. Main thread only.
class DateRangeCell : public engine::ui::Layout {
public:
    static DateRangeCell* create(const engine::Size& size);

    DateRangeCell();
    ~DateRangeCell() override;

    /// Shows its month and picks its day.
    void setDate(const SGTime& date);
    /// The picked day, at a whole hour.
    const SGTime& getDate() const { return *m_date; }
    void setHour(int hour);

private:
    static constexpr int WEEKS = 6;
    static constexpr int DAYS = 7;

    bool init(const engine::Size& size);
    using Layout::init;
    void createTitleBar(const engine::Size& cell);
    engine::ui::Button* createArrow(engine::ui::Layout& bar, float x, float rotation);
    void createWeekdays(const engine::Size& cell);
    void createDays(const engine::Size& cell);

    enum class Step { PREVIOUS, NEXT };
    void turnPage(Step step);
    void fillMonth();
    void select(DateCell* cell);
    void onDayTapped(DateCell* cell);

    const std::unique_ptr<SGTime> m_date;
    const std::unique_ptr<SGTime> m_today;
    DateCell* m_selected = nullptr;

    // Children
    std::array<DateCell*, WEEKS * DAYS> m_days{};
    engine::ui::Text* m_title = nullptr;
    engine::ui::Button* m_nextArrow = nullptr;
};
