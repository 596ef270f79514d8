#include "app/zwave/ZWaveSwitchModel.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "engine/ui/Button.h"
#include "engine/ui/ImageView.h"

using namespace engine;

namespace {
constexpr char ACTIVE_IMAGE[] = "zwave_device/zwave_device_bt_on.png";
constexpr char INACTIVE_IMAGE[] = "zwave_device/zwave_device_bt_off.png";
constexpr float INSET = 150; // of what stands at either side
} // namespace

bool ZWaveSwitchModel::init(const Look& look, const std::string& picture, const std::string& onTitle,
                            const std::string& offTitle) {
    if (!ZWaveDeviceModel::init(look.height))
        return false;
    m_picture = ui::ImageView::create(picture);
    m_picture->setPosition(Vec2(INSET, look.pictureY));
    addChild(m_picture);
    m_onButton = addButton(onTitle, look.upperButtonY, true);
    m_offButton = addButton(offTitle, look.lowerButtonY, false);
    showButtons(false);
    return true;
}

ui::Button* ZWaveSwitchModel::addButton(const std::string& title, float y, bool on) {
    auto* button = ui::Button::create(INACTIVE_IMAGE);
    button->setTitleFontName(AppFontFile);
    button->setTitleFontSize(LargeFontSize);
    button->setTitleText(title);
    button->setPosition(Vec2(getContentSize().width - INSET, y));
    button->setClickCallback([this, on](Ref*) { onSwitched(on); });
    addChild(button);
    return button;
}

void ZWaveSwitchModel::showButtons(bool isOn) {
    m_onButton->loadNormalImage(isOn ? ACTIVE_IMAGE : INACTIVE_IMAGE);
    m_offButton->loadNormalImage(isOn ? INACTIVE_IMAGE : ACTIVE_IMAGE);
}

void ZWaveBinarySwitchModel::loadDevice(const ZWaveData::t_ZWaveDevice& device) {
    updateView(ZWaveData::getClassValue(device.parameters, ADDRESS));
}

void ZWaveBinarySwitchModel::onReport(const ZWaveReport& report) {
    if (report.address == ADDRESS)
        updateView(report.value);
}

void ZWaveBinarySwitchModel::updateView(const MYJson::Value& value) {
    const bool isOn = jsonInt(value) != 0;
    showButtons(isOn);
    showState(isOn);
}
