#include "app/home/DetectionRow.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/ui/widgets/ItemSwitchButtonStd.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/SelectItem.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"

using namespace engine;

namespace {
constexpr float HEIGHT = 150;
constexpr float SWITCH_Y = 50;
constexpr float SLIDER_Y = 25;
constexpr int MOST_SENSITIVE = 10;
} // namespace

DetectionRow* DetectionRow::create(float width, const std::string& title, const std::string& icon, bool on,
                                   int sensitivity) {
    auto row = makeRef<DetectionRow>();
    if (!row->init())
        return nullptr;
    row->setContentSize({width, HEIGHT});

    row->m_switch = ItemSwitchButtonStd::create(title, on);
    row->m_switch->setPosition(Vec2(0, SWITCH_Y));
    row->addChild(row->m_switch);

    auto* picture = ui::ImageView::create(icon);
    picture->setAnchorPoint({0, 0.5f});
    picture->setPosition(Vec2(PAGE_MARGIN, SLIDER_Y));
    row->addChild(picture);

    row->addSlider(sensitivity);
    return row.autorelease();
}

void DetectionRow::addSlider(int sensitivity) {
    const float width = m_contentSize.width;
    m_slider = ui::Slider::create();
    m_slider->loadBarImage("video-slider-track-icon.png");
    m_slider->loadThumbImages("video-setting-potentiometer-icon.png", "video-setting-potentiometer-icon.png", "");
    m_slider->loadProgressImage("pub_bu_white.png");
    m_slider->setNineSliceEnabled(true);
    m_slider->setProgressInsets({0, 0, 48, 48}); // its edges would keep it thicker than the track
    m_slider->setContentSize({width - 200, 4});
    m_slider->setMaxPercent(MOST_SENSITIVE);
    m_slider->setPercent(sensitivity);
    m_slider->setPosition(Vec2(width / 2, SLIDER_Y));
    m_slider->setEventCallback([this](Ref*, ui::Slider::EventType) { showSensitivity(); });
    addChild(m_slider);

    m_number = addLabel(*this, "", LargeFontSize, {width - 60, SLIDER_Y}, {0, 0.5f});
    showSensitivity();
}

void DetectionRow::showSensitivity() {
    m_number->setString(std::to_string(getSensitivity()));
}

bool DetectionRow::isOn() const {
    return m_switch->getSwitch()->isSelected();
}

int DetectionRow::getSensitivity() const {
    return m_slider->getPercent();
}
