#include "app/zwave/ZWaveAddDevice.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/ui/GlobalMethod.h"
#include "app/ui/widgets/ChoiceList.h"
#include "app/ui/widgets/PopListView.h"
#include "app/zwave/ZWaveAddDeviceSetting.h"
#include "engine/core/Director.h"
#include "engine/core/Scene.h"

using namespace engine;

ZWaveAddDevice* ZWaveAddDevice::create(Size size, unsigned addrId, unsigned homeId) {
    constexpr Way INCLUSION{FrameCommand::ZWAVE_START_INCLUSION, 3, TextId::PRESS_BIND_TO_ADD, TextId::ADDING_DEVICE,
                            TextId::DEVICE_ADDING_TIMEOUT};
    auto page = makeRef<ZWaveAddDevice>();
    return page->init(size, addrId, homeId, INCLUSION) ? page.autorelease() : nullptr;
}

void ZWaveAddDevice::onProgress(const MYJson::Value& progress) {
    if (jsonInt(progress, "commandError") != 0)
        showFailure(TextId::DEVICE_ADDING_FAILED);
    else
        ZWavePairingPage::onProgress(progress);
}

void ZWaveAddDevice::onNotice(const MYJson::Value& notice) {
    ZWavePairingPage::onNotice(notice);
    const bool isOurs = jsonInt(notice, "type") == DEVICE_INCLUDED && jsonUint(notice, "addrId") == getAddrId();
    if (isOurs && !m_device)
        takeDevice(notice);
}

void ZWaveAddDevice::takeDevice(const MYJson::Value& notice) {
    showLine(getLangText(TextId::WAIT_PATIENTLY)); // for the device's record
    NewDevice& device = m_device.emplace();
    device.id = jsonUint(notice, "deviceId");
    const MYJson::Value& classes = jsonMember(notice, "deviceClasses");
    for (unsigned i = 0; classes.isArray() && i < classes.size(); ++i) {
        device.classes.push_back(jsonUint(classes[i]));
        if (device.groups.empty())
            device.groups = ZWaveData::getDeviceTypeGroups(device.classes.back());
    }
    if (device.groups.size() > 1)
        chooseGroup();
}

void ZWaveAddDevice::chooseGroup() {
    std::vector<std::string> names;
    for (const t_ZWaveDeviceTypeGroup& group : m_device->groups)
        names.push_back(group.name);
    showChoices(*this, names, 0, [this](const PopListView& list) { useGroup(list.getSelectedIndex()); });
}

void ZWaveAddDevice::useGroup(std::ptrdiff_t index) {
    if (m_device->groups.size() > 1)
        m_device->groups = {m_device->groups[static_cast<std::size_t>(index)]};
    openSetupWhenReady();
}

void ZWaveAddDevice::onBack() {
    if (m_device)
        useGroup(0);
    if (!m_isOver)
        ZWavePairingPage::onBack();
}

void ZWaveAddDevice::backView() {
    ZWavePairingPage::backView();
    // The key closes the list of groups without a word.
    const Scene* scene = Director::getInstance()->getRunningScene();
    if (m_device && !scene->getChildByName(PopListView::LIST_NAME))
        useGroup(0);
}

void ZWaveAddDevice::onServerFrameEvent(EventCustonServerFrame* frame) {
    ZWavePairingPage::onServerFrameEvent(frame);
    if (frame->getCommand() == FrameCommand::ZWAVE_DEVICE_LIST)
        openSetupWhenReady();
}

void ZWaveAddDevice::openSetupWhenReady() {
    const bool isReady =
        m_device && m_device->groups.size() <= 1 && ZWaveData::getInstance()->getDevice(m_device->id).id != 0;
    if (!isReady || m_isOver)
        return;
    m_isOver = true;
    GlobalMethod::loadMainPart(ZWaveAddDeviceSetting::create(VisibleSize, m_device->id, getAddrId(), getHomeId(),
                                                             m_device->classes, m_device->groups),
                               PageId::ZWAVE_NEW_DEVICE);
}
