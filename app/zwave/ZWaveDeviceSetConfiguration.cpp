#include "app/zwave/ZWaveDeviceSetConfiguration.h"

#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/foundation/StringHelpers.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "app/ui/widgets/PopListView.h"
#include "app/ui/widgets/TopBar.h"
#include "app/zwave/ZWaveButtonRelease.h"
#include "app/zwave/ZWaveConfigRow.h"
#include "app/zwave/ZWavePages.h"
#include "engine/ui/Button.h"

using namespace engine;

namespace {

constexpr int INSTANCE = 1;

} // namespace

ZWaveDeviceSetConfiguration* ZWaveDeviceSetConfiguration::create(Size size, unsigned deviceId) {
    auto page = makeRef<ZWaveDeviceSetConfiguration>();
    if (!page->init(size, getLangText(TextId::CONFIGURATION)))
        return nullptr;
    page->loadDevice(deviceId);
    return page.autorelease();
}

void ZWaveDeviceSetConfiguration::loadDevice(unsigned deviceId) {
    const ZWaveData::t_ZWaveDevice device = ZWaveData::getInstance()->getDevice(deviceId);
    m_node = ZWaveNode(device);
    auto* back = ui::Button::create("zwave_device/zwave_device_bt_back.png");
    back->setClickCallback([deviceId](Ref*) { openZWaveDeviceSettings(deviceId); });
    m_topBar->setLeftButton(back);

    const auto parameters =
        readZWaveConfigValues(jsonUint(device.parameters, "manufacturerId"), jsonUint(device.parameters, "productType"),
                              jsonUint(device.parameters, "productId"));
    if (!parameters)
        return;
    for (const ZWaveConfigValue& parameter : *parameters)
        if (parameter.readOnly != "true")
            addParameter(parameter);
    if (parameters->empty())
        PopListView::showMessage(this, getLangText(TextId::CONFIGURATION_NOT_SETTABLE),
                                 [deviceId] { openZWaveDeviceSettings(deviceId); });
    showValues();
}

void ZWaveDeviceSetConfiguration::addParameter(const ZWaveConfigValue& parameter) {
    const ZWaveAddress address{INSTANCE, CONFIGURATION, textToInt(parameter.index)};
    const auto change = [this, address](const MYJson::Value& value) {
        if (!request(FrameCommand::ZWAVE_SET_VALUE, m_node.addrId, m_node.createRequest(address, value)))
            m_areValuesOutdated = true;
    };
    const auto press = [this, address] {
        requestQuietly(FrameCommand::ZWAVE_SET_VALUE, m_node.addrId, m_node.createRequest(address, true));
    };
    const auto release = [this, address] {
        const std::string body = jsonToString(m_node.createRequest(address, false));
        ZWaveButtonRelease::getInstance()->send(m_node.addrId, body);
    };
    auto* row = addRow(ZWaveConfigRow::create(getContentSize().width, parameter, {change, press, release}));
    m_parameters.push_back({address, row});
}

void ZWaveDeviceSetConfiguration::showValues() {
    m_areValuesOutdated = false;
    const MYJson::Value parameters = ZWaveData::getInstance()->getDevice(m_node.deviceId).parameters;
    for (const auto& [address, row] : m_parameters) {
        // Devices report the number's low byte only.
        const ZWaveAddress reported{INSTANCE, CONFIGURATION, address.index % 256};
        row->showValue(jsonText(ZWaveData::getClassValue(parameters, reported)));
    }
}

void ZWaveDeviceSetConfiguration::onEnter() {
    ZWavePage::onEnter();
    scheduleUpdate();
}

void ZWaveDeviceSetConfiguration::update(float /*seconds*/) {
    if (m_areValuesOutdated)
        showValues();
}

void ZWaveDeviceSetConfiguration::onServerFrameEvent(EventCustonServerFrame* frame) {
    ZWavePage::onServerFrameEvent(frame);
    if (ZWaveData::getInstance()->hasNewDevices())
        m_areValuesOutdated = true;
}

void ZWaveDeviceSetConfiguration::onNotice(const MYJson::Value& /*notice*/) {
    const auto& report = ZWaveData::getInstance()->getReport();
    if (report && m_node.hasSent(*report) && report->address.instance == INSTANCE &&
        report->address.classId == CONFIGURATION)
        m_areValuesOutdated = true; // shown with the next frame, once for a burst
}

void ZWaveDeviceSetConfiguration::onAnswer(FrameCommand /*command*/, bool isSuccess, const MYJson::Value& /*reply*/) {
    if (isSuccess)
        return;
    showText(TextId::CONTROLLER_OFFLINE);
    m_areValuesOutdated = true; // the rows show what was asked for
}

void ZWaveDeviceSetConfiguration::stopWaiting() {
    m_areValuesOutdated = true; // likewise
    ZWavePage::stopWaiting();
}

void ZWaveDeviceSetConfiguration::onBack() {
    openZWaveDevice(m_node.deviceId);
}
