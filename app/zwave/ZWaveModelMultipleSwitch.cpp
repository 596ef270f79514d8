#include "app/zwave/ZWaveModelMultipleSwitch.h"

#include "app/foundation/JsonHelpers.h"
#include "engine/ui/ImageView.h"

#include <algorithm>

using namespace engine;

namespace {

constexpr ZWaveAddress ADDRESS{1, MULTILEVEL_SWITCH, 0};
constexpr int HIGHEST_LEVEL = 99;
constexpr int OFF_PERCENT = HIGHEST_LEVEL; // where a slider stands at level 0
constexpr char WALK[] = "falseMove";
constexpr float STEP_SECONDS = 0.03f;

} // namespace

bool ZWaveModelMultipleSwitch::init() {
    constexpr Look LOOK{250, 150, 200, 100};
    if (!ZWaveSwitchModel::init(LOOK, "zwave_device/zwave_device_light.png", "ON", "OFF"))
        return false;
    m_controlSlider = addSlider("zwave_device/zwave_device_dimmer_line.png", //
                                "zwave_device/zwave_device_dimmer_line_bt.png");
    m_controlSlider->setEventCallback([this](Ref*, ui::Slider::EventType type) { onControlMoved(type); });
    m_displaySlider = addSlider("zwave_device/zwave_device_dimmer_line_display.png",
                                "zwave_device/zwave_device_dimmer_line_display_bt.png");
    m_displaySlider->setTouchEnabled(false);
    return true;
}

ui::Slider* ZWaveModelMultipleSwitch::addSlider(const std::string& track, const std::string& thumb) {
    auto* slider = ui::Slider::create();
    slider->loadBarImage(track);
    slider->loadThumbImages(thumb, "", "");
    slider->setMaxPercent(HIGHEST_LEVEL);
    slider->setPosition(Vec2(getContentSize().width / 2, 25));
    addChild(slider);
    return slider;
}

// ---- What the device reports

void ZWaveModelMultipleSwitch::loadDevice(const ZWaveData::t_ZWaveDevice& device) {
    updateView(ZWaveData::getClassValue(device.parameters, ADDRESS));
}

void ZWaveModelMultipleSwitch::onReport(const ZWaveReport& report) {
    if (report.address == ADDRESS)
        updateView(report.value);
}

void ZWaveModelMultipleSwitch::updateView(const MYJson::Value& value) {
    m_level = std::min(static_cast<int>(jsonUint(value) & 0xFF), HIGHEST_LEVEL); // 255: on, as bright as last time
    unschedule(WALK);
    if (!m_isControlHeld)
        m_controlSlider->setPercent(HIGHEST_LEVEL - m_level);
    m_displaySlider->setPercent(HIGHEST_LEVEL - m_level);
    const int blue = (HIGHEST_LEVEL - m_level) * 255 / HIGHEST_LEVEL;
    m_picture->setColor({255, 255, static_cast<std::uint8_t>(blue)});
    showButtons(m_level > 0);
}

// ---- What the user wants

void ZWaveModelMultipleSwitch::onControlMoved(ui::Slider::EventType type) {
    using EventType = ui::Slider::EventType;
    m_isControlHeld = type == EventType::THUMB_DOWN || type == EventType::VALUE_CHANGED;
    if (type == EventType::THUMB_UP)
        sendLevel(HIGHEST_LEVEL - m_controlSlider->getPercent());
    else if (type == EventType::THUMB_CANCELLED)
        m_controlSlider->setPercent(HIGHEST_LEVEL - m_level);
}

void ZWaveModelMultipleSwitch::onSwitched(bool on) {
    if (on)
        switchOn();
    else
        switchOff();
}

void ZWaveModelMultipleSwitch::switchOn() {
    const int level = m_savedPercent == OFF_PERCENT ? HIGHEST_LEVEL : HIGHEST_LEVEL - m_savedPercent;
    const bool isThere = m_controlSlider->getPercent() == m_savedPercent && m_level == level;
    if (!isThere)
        sendLevel(level);
}

void ZWaveModelMultipleSwitch::switchOff() {
    const int percent = m_controlSlider->getPercent();
    if (percent != OFF_PERCENT)
        m_savedPercent = percent;
    // The slider also stands there after a command that got lost.
    if (percent != OFF_PERCENT || m_level != 0)
        sendLevel(0);
}

void ZWaveModelMultipleSwitch::sendLevel(int level) {
    m_controlSlider->setPercent(HIGHEST_LEVEL - level);
    falseMove();
    sendValue(ADDRESS, level, getNode().addrId);
}

void ZWaveModelMultipleSwitch::falseMove() {
    unschedule(WALK);
    const auto step = [this](float) {
        const int way = m_controlSlider->getPercent() - m_displaySlider->getPercent();
        m_displaySlider->setPercent(m_displaySlider->getPercent() + std::clamp(way, -1, 1));
        if (std::abs(way) <= 1)
            unschedule(WALK);
    };
    schedule(step, STEP_SECONDS, WALK);
}
