#include "app/zwave/ZWaveAddDevice.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/net/account/ServerRequests.h"
#include "app/ui/GlobalMethod.h"
#include "app/ui/widgets/ChoiceList.h"
#include "app/ui/widgets/PopListView.h"
#include "app/zwave/ZWaveAddDeviceSetting.h"
#include "engine/core/Director.h"
#include "engine/core/Scene.h"

#include <algorithm>
#include <iterator>
#include <utility>

using namespace engine;

namespace {

constexpr char RECORD[] = "record";
constexpr unsigned ANY_CLASS[] = {16, 17, 64, 32}; // one for each kind of device

} // namespace

ZWaveAddDevice* ZWaveAddDevice::create(Size size, unsigned addrId, unsigned homeId) {
    constexpr Way INCLUSION{FrameCommand::ZWAVE_START_INCLUSION, 3, TextId::PRESS_BIND_TO_ADD, TextId::ADDING_DEVICE,
                            TextId::DEVICE_ADDING_TIMEOUT};
    auto page = makeRef<ZWaveAddDevice>();
    return page->init(size, addrId, homeId, INCLUSION) ? page.autorelease() : nullptr;
}

void ZWaveAddDevice::onEnter() {
    ZWavePairingPage::onEnter();
    for (const ZWaveData::t_ZWaveDevice& device : ZWaveData::getInstance()->getDevices())
        m_knownDevices.insert(device.id);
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
    if (!isOurs || m_device)
        return;
    std::vector<unsigned> classes;
    for (const MYJson::Value& each : jsonMember(notice, "deviceClasses"))
        classes.push_back(jsonUint(each));
    takeDevice(jsonUint(notice, "deviceId"), std::move(classes));
}

/// A notice about the device itself may come too, or not.
void ZWaveAddDevice::onFinished() {
    constexpr float PAUSE = 3; // seconds
    constexpr unsigned REPETITIONS = 8;
    if (m_device)
        return;
    m_isAdded = true;
    showState(State::WORKING);
    schedule([](float) { requestFromServer(FrameCommand::ZWAVE_DEVICE_LIST); }, PAUSE, REPETITIONS, 0, RECORD);
}

/// Nothing but a notice tells its class: without one, the user chooses among all kinds.
void ZWaveAddDevice::lookForDevice() {
    unsigned id = 0;
    for (const ZWaveData::t_ZWaveDevice& device : ZWaveData::getInstance()->getDevices())
        if (device.addrId == getAddrId() && device.homeId == getHomeId() && !m_knownDevices.contains(device.id))
            id = std::max(id, device.id);
    if (m_isAdded && !m_device && id != 0)
        takeDevice(id, {});
}

void ZWaveAddDevice::takeDevice(unsigned id, std::vector<unsigned> classes) {
    unschedule(RECORD);
    showLine(getLangText(TextId::WAIT_PATIENTLY)); // for the device's record
    NewDevice& device = m_device.emplace(NewDevice{id, std::move(classes), {}});
    for (const unsigned each : device.classes)
        if (device.groups.empty())
            device.groups = ZWaveData::getDeviceTypeGroups(each);
    if (device.classes.empty())
        for (const unsigned each : ANY_CLASS)
            std::ranges::move(ZWaveData::getDeviceTypeGroups(each), std::back_inserter(device.groups));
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
    if (m_device->groups.size() > 1) {
        m_device->groups = {m_device->groups[static_cast<std::size_t>(index)]};
        m_device->classes = {m_device->groups.front().deviceClass};
    }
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
    if (frame->getCommand() != FrameCommand::ZWAVE_DEVICE_LIST)
        return;
    lookForDevice();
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
