#pragma once

#include "engine/ui/Layout.h"

#include <functional>

namespace engine::ui {
class Slider;
class Text;
} // namespace engine::ui

class DateRangeCell;
class SGTime;

/// Picks the day and hour from which recordings are to be played. A touch beside it closes it. Main thread only.
class CalenderView : public engine::ui::Layout {
public:
    static constexpr char NAME[] = "CalenderView";

    static CalenderView* create(const engine::Size& size);

    /// Its day and hour.
    void setTime(const SGTime& time);
    const SGTime& getTime() const;

    /// Runs with the view, whose owner then removes it.
    void setConfirmCallback(const std::function<void(engine::Ref*)>& callback) { m_confirmCallback = callback; }

    void onEnter() override;
    void onExit() override;

private:
    bool init(const engine::Size& size);
    using Layout::init;
    void createHourSlider();
    void createDoneButton();
    void onHourChanged();
    void showHour();

    // Children
    DateRangeCell* m_month = nullptr;
    engine::ui::Text* m_hourLabel = nullptr;
    engine::ui::Slider* m_hourSlider = nullptr;

    std::function<void(engine::Ref*)> m_confirmCallback;
};
