#pragma once

#include "app/player/timeline/SliderLayout.h"
#include "engine/core/RefPtr.h"

#include <cstdint>
#include <functional>

class SelectItem;
struct RecordingSegment;

/// The buttons and the slider that lead through a camera's recordings. They stand among the other controls of the video
/// page, which has a panel for them upright and a bar in full screen. Main thread only.
class RecordingControls {
public:
    struct Actions {
        std::function<void()> pickDate;
        std::function<void()> goToPrevious;
        std::function<void()> chooseSpeed;
        std::function<void()> goToNext;
        std::function<void()> goLive;
        SliderLayout::Callback onSliderDragged;
        SliderLayout::Callback onSliderReleased;
    };

    explicit RecordingControls(const Actions& actions);
    ~RecordingControls();

    void showUpright(engine::ui::Layout& panel);
    void showFullScreen(engine::ui::Layout& bar);

    /// What leads on from the present is grey.
    void setLive(bool live);
    void setFast(bool fast);

    // The slider. Moments are in milliseconds since 1970.

    void showSegment(const RecordingSegment& segment);
    void setMoment(std::int64_t moment);
    std::int64_t getMoment() const;
    bool isAtEnd() const { return m_slider->getValue() == m_slider->getMaxValue(); }

private:
    std::int64_t m_start = 0; // of the slider, in seconds

    engine::RefPtr<SelectItem> m_calendarButton;
    engine::RefPtr<SelectItem> m_previousButton;
    engine::RefPtr<SelectItem> m_speedButton;
    engine::RefPtr<SelectItem> m_nextButton;
    engine::RefPtr<SelectItem> m_liveButton;
    engine::RefPtr<SliderLayout> m_slider;
};
