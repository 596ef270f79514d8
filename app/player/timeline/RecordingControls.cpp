#include "app/player/timeline/RecordingControls.h"

#include "app/foundation/SGTime.h"
#include "app/player/timeline/SegmentWindow.h"
#include "app/ui/widgets/SelectItem.h"

#include <algorithm>
#include <string>
#include <vector>

using namespace engine;

namespace {

constexpr Vec2 CENTER{0.5f, 0.5f};
constexpr Size BUTTON{80, 64};
constexpr float SLIDER_HEIGHT = 8;
constexpr float SLIDER_GAP = 19; // above the bar

SelectItem* createButton(const std::function<void()>& action, const std::string& image,
                         const std::string& selectedImage = "") {
    SelectItem* button = SelectItem::create(BUTTON, image, selectedImage.empty() ? image : selectedImage);
    button->setShowUnselectedImage(true);
    button->setAnchorPoint(CENTER);
    button->addClickEventListener([action](Ref*) { action(); });
    return button;
}

/// In a share of the width.
void place(SelectItem* button, ui::Layout& bar, float share) {
    button->removeFromParent();
    bar.addChild(button);
    button->setPosition(Vec2(share * bar.getContentSize().width, bar.getContentSize().height / 2));
}

} // namespace

RecordingControls::RecordingControls(const Actions& actions)
    : m_calendarButton(createButton(actions.pickDate, "video-next-left-icon.png")),
      m_previousButton(createButton(actions.goToPrevious, "video-speed-left-icon.png")),
      m_speedButton(createButton(actions.chooseSpeed, "video-speedx2-icon.png", "video-nomal-play-icon.png")),
      m_nextButton(createButton(actions.goToNext, "video-speed-right-icon.png")),
      m_liveButton(createButton(actions.goLive, "video-next-right-icon.png")),
      m_slider(SliderLayout::create({1, SLIDER_HEIGHT}, "video-slider-track-icon.png", "pub_bu_white.png")) {
    m_slider->setDragCallback(actions.onSliderDragged);
    m_slider->setReleaseCallback(actions.onSliderReleased);
}

RecordingControls::~RecordingControls() = default;

void RecordingControls::showUpright(ui::Layout& panel) {
    for (SelectItem* button : {m_previousButton.get(), m_nextButton.get(), m_liveButton.get()})
        button->removeFromParent();
    m_slider->removeFromParent();
    place(m_calendarButton, panel, 0.35f);
    place(m_speedButton, panel, 0.5f);
}

void RecordingControls::showFullScreen(ui::Layout& bar) {
    place(m_calendarButton, bar, 0.2f);
    place(m_previousButton, bar, 0.35f);
    place(m_speedButton, bar, 0.5f);
    place(m_nextButton, bar, 0.65f);
    place(m_liveButton, bar, 0.8f);
    m_slider->removeFromParent();
    m_slider->resize({bar.getContentSize().width, SLIDER_HEIGHT});
    m_slider->setPosition(Vec2(0, bar.getContentSize().height + SLIDER_GAP));
    bar.addChild(m_slider);
}

void RecordingControls::setLive(bool live) {
    for (SelectItem* button : {m_speedButton.get(), m_nextButton.get(), m_liveButton.get()})
        if (live)
            button->setNormalTextColor();
        else
            button->setHighlightTextColor();
}

void RecordingControls::setFast(bool fast) {
    m_speedButton->setSelected(fast);
}

// ---- The slider

void RecordingControls::showSegment(const RecordingSegment& segment) {
    const std::int64_t end = std::min<std::int64_t>(segment.end, nowMillis());
    m_start = segment.start / 1000;
    m_slider->setMaxValue(static_cast<int>(end / 1000 - m_start));
    m_slider->setLeftTime(segment.start);
    m_slider->setRightTime(end);
    std::vector<int> events;
    for (const RecordingFileData& recording : segment.recordings)
        if (recording.eventTime >= segment.start)
            events.push_back(static_cast<int>(recording.eventTime / 1000 - m_start));
    m_slider->setEventMarkers(events);
}

void RecordingControls::setMoment(std::int64_t moment) {
    m_slider->setValue(static_cast<int>(std::clamp<std::int64_t>(moment / 1000 - m_start, 0, m_slider->getMaxValue())));
}

std::int64_t RecordingControls::getMoment() const {
    return (m_start + m_slider->getValue()) * 1000;
}
