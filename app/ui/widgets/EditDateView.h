#pragma once

#include "engine/ui/Layout.h"

#include <functional>
#include <memory>

class EditCellScrollView;
class SGTime;

/// Asks for a time of day on two wheels. A tap beside the box confirms it and closes the view. Main thread only.
///
/// For the end of a period it offers 24:00 in place of 00:00.
class EditDateView : public engine::ui::Layout {
public:
    enum class Moment { START, END };

    static EditDateView* create(Moment moment);

    EditDateView();
    ~EditDateView() override;

    using Layout::init;
    virtual bool init(Moment moment);

    /// Takes the hour and the minute; the wheels show them after `refresh`.
    void setTime(const SGTime& time);
    void refresh();
    /// The hour and the minute on the wheels.
    SGTime* getTime();

    /// Runs with the view when the user has confirmed.
    void setSelectCallback(const std::function<void(engine::Ref*)>& callback) { m_callback = callback; }

    void onEnter() override;
    void onExit() override;

private:
    EditCellScrollView* addWheel(float x);
    void onHourChanged();
    void confirm();
    void registerEvent();

    std::function<void(engine::Ref*)> m_callback;
    bool m_isEnd = false;
    std::unique_ptr<SGTime> m_time;

    // Children
    engine::ui::Layout* m_box = nullptr;
    EditCellScrollView* m_hourWheel = nullptr;
    EditCellScrollView* m_minuteWheel = nullptr;
};
