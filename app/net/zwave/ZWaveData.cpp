#include "app/net/zwave/ZWaveData.h"

#include "app/foundation/JsonHelpers.h"
#include "app/net/AccountData.h"
#include "app/net/ClientDelegate.h"
#include "app/net/account/ServerRequests.h"
#include "engine/platform/FileUtils.h"

#include <algorithm>
#include <sstream>
#include <tinyxml2.h>
#include <tuple>
#include <utility>

namespace {

constexpr char DEVICE_CLASSES_FILE[] = "zwave_device/config/device_classes.xml";

std::vector<unsigned> readModels(const MYJson::Value& models) {
    std::vector<unsigned> numbers;
    for (unsigned i = 0; models.isArray() && i < models.size(); ++i)
        numbers.push_back(jsonUint(models[i]));
    return numbers;
}

void setCustomConfig(ZWaveData::t_ZWaveDevice& device, const MYJson::Value& config) {
    device.customConfig = config;
    device.icon = jsonUint(config, "icon");
    device.models = readModels(jsonMember(config, "models"));
    device.sensorType = jsonUint(config, "sensor_type");
}

/// Of a value: an object with "type" and "value".
const MYJson::Value& findEntry(const MYJson::Value& parameters, const ZWaveAddress& address) {
    const MYJson::Value* entry = &jsonMember(parameters, "classes");
    for (const int key : {address.instance, address.classId, address.index})
        entry = &jsonMember(*entry, std::to_string(key).c_str());
    return *entry;
}

/// Sees to it that the member is an object.
MYJson::Value& openMember(MYJson::Value& object, const std::string& name) {
    MYJson::Value& member = object[name];
    if (!member.isObject())
        member = MYJson::Value(MYJson::objectValue);
    return member;
}

void showChangedDevices() {
    AccountData::getInstance()->setDeviceListChanged(true);
    ClientDelegate::getInstance()->onDevicesChanged();
}

bool isFrom(const ZWaveData::t_ZWaveDevice& device, const ZWaveReport& report) {
    return device.nodeId == report.nodeId && device.addrId == report.addrId && device.homeId == report.homeId;
}

std::optional<ZWaveReport> readReport(const MYJson::Value& notice) {
    if (jsonInt(notice, "type") != VALUE_REPORTED)
        return std::nullopt;
    const MYJson::Value& data = jsonMember(notice, "data");
    return ZWaveReport{jsonUint(notice, "addrId"),
                       jsonUint(data, "homeId"),
                       jsonInt(data, "nodeId"),
                       {jsonInt(data, "instance"), jsonInt(data, "classId"), jsonInt(data, "index")},
                       jsonMember(data, "value")};
}

} // namespace

ZWaveData* ZWaveData::getInstance() {
    static ZWaveData* const instance = [] {
        auto* data = new ZWaveData;
        ovq::EventCustonListenerManager::getInstance()->addListener(data);
        return data;
    }();
    return instance;
}

void ZWaveData::clear() {
    m_controllers.clear();
    m_devices.clear();
    m_latestReports.clear();
}

// ---- Looking up

ZWaveData::t_ZWaveDevice ZWaveData::getDevice(unsigned id) const {
    const auto device = std::find_if(m_devices.begin(), m_devices.end(), [id](const auto& each) { //
        return each.id == id;
    });
    return device == m_devices.end() ? t_ZWaveDevice() : *device;
}

ZWaveData::t_ZWaveController ZWaveData::getController(unsigned homeId, unsigned addrId) const {
    const auto controller = std::find_if(m_controllers.begin(), m_controllers.end(), [&](const auto& each) {
        return each.homeId == homeId && each.addrId == addrId;
    });
    return controller == m_controllers.end() ? t_ZWaveController() : *controller;
}

bool ZWaveData::hasClassValue(const MYJson::Value& parameters, const ZWaveAddress& address) {
    return !findEntry(parameters, address).isNull();
}

MYJson::Value ZWaveData::getClassValue(const MYJson::Value& parameters, const ZWaveAddress& address) {
    const MYJson::Value& entry = findEntry(parameters, address);
    return jsonMember(entry, "type").isNull() ? MYJson::Value() : jsonMember(entry, "value");
}

std::vector<t_ZWaveDeviceTypeGroup> ZWaveData::getDeviceTypeGroups(unsigned deviceClass) {
    const std::string xml = engine::FileUtils::getInstance()->readTextFile(DEVICE_CLASSES_FILE);
    tinyxml2::XMLDocument document;
    document.Parse(xml.c_str(), xml.size());

    std::vector<t_ZWaveDeviceTypeGroup> groups;
    const tinyxml2::XMLElement* root = document.RootElement();
    const auto* each = root ? root->FirstChildElement("class") : nullptr;
    for (; each; each = each->NextSiblingElement("class")) {
        if (each->UnsignedAttribute("id") != deviceClass)
            continue;
        for (auto* entry = each->FirstChildElement("group"); entry; entry = entry->NextSiblingElement("group")) {
            const char* name = entry->Attribute("name");
            const char* models = entry->Attribute("models");
            t_ZWaveDeviceTypeGroup& group = groups.emplace_back();
            group.icon = entry->UnsignedAttribute("icon");
            group.name = name ? name : "";
            group.deviceClass = deviceClass;
            std::istringstream numbers(models ? models : "");
            for (unsigned model = 0; numbers >> model;)
                group.models.push_back(model);
        }
    }
    return groups;
}

// ---- Changing

void ZWaveData::removeDevice(unsigned id) {
    forgetReports(getDevice(id));
    std::erase_if(m_devices, [id](const t_ZWaveDevice& device) { return device.id == id; });
}

void ZWaveData::changeDevice(unsigned id, const std::string& name, const MYJson::Value& customConfig) {
    for (t_ZWaveDevice& device : m_devices) {
        if (device.id != id)
            continue;
        device.name = name;
        setCustomConfig(device, customConfig);
    }
}

void ZWaveData::takeControllers(const MYJson::Value& list) {
    m_controllers.clear();
    for (unsigned i = 0; list.isArray() && i < list.size(); ++i) {
        const MYJson::Value& entry = list[i];
        m_controllers.push_back({jsonUint(entry, "id"), jsonUint(entry, "account_id"), jsonUint(entry, "addr_id"),
                                 jsonUint(entry, "home_id"), jsonUint(entry, "hub_id"), jsonText(entry, "hub_name"),
                                 stringToObject(jsonText(entry, "parameters"))});
    }
}

void ZWaveData::takeDevices(const MYJson::Value& list) {
    m_hasNewDevices = true;
    const std::vector<t_ZWaveDevice> before = std::exchange(m_devices, {});
    for (unsigned i = 0; list.isArray() && i < list.size(); ++i) {
        const MYJson::Value& entry = list[i];
        t_ZWaveDevice& device = m_devices.emplace_back();
        device.id = jsonUint(entry, "id");
        device.addrId = jsonUint(entry, "addr_id");
        device.homeId = jsonUint(entry, "home_id");
        device.nodeId = jsonInt(entry, "node_id");
        device.name = jsonText(entry, "name");
        device.parameters = stringToObject(jsonText(entry, "parameters"));
        setCustomConfig(device, stringToObject(jsonText(entry, "custom_config")));
    }
    for (const t_ZWaveDevice& device : before)
        if (std::ranges::find(m_devices, device.id, &t_ZWaveDevice::id) == m_devices.end())
            forgetReports(device);
    for (const ZWaveReport& report : m_latestReports)
        storeValue(report);
    if (m_devices != before)
        showChangedDevices();
}

// ---- The server's frames

void ZWaveData::onServerFrameEvent(EventCustonServerFrame* frame) {
    m_notice = MYJson::Value();
    m_report.reset();
    m_hasNewDevices = false;
    const FrameCommand command = frame->getCommand();
    if (command == FrameCommand::ZWAVE_NOTICE && frame->getType() == FRAME_REQUEST) {
        m_notice = stringToJson(frame->getBody());
        m_report = readReport(m_notice);
        takeNotice();
        return;
    }
    if (isSignIn(command))
        m_latestReports.clear(); // some may have been missed since
    const bool isList = command == FrameCommand::ZWAVE_CONTROLLER_LIST || command == FrameCommand::ZWAVE_DEVICE_LIST;
    if (!isList || frame->getType() != FRAME_REPLY)
        return;
    const MYJson::Value reply = stringToJson(frame->getBody());
    if (jsonInt(reply, "status") != 1)
        return;
    if (command == FrameCommand::ZWAVE_DEVICE_LIST)
        takeDevices(jsonMember(reply, "list"));
    else
        takeControllers(jsonMember(reply, "list"));
}

void ZWaveData::takeNotice() {
    switch (jsonInt(m_notice, "type")) {
    case VALUE_REPORTED:
        keepReport();
        break;
    case DEVICE_INCLUDED:
        requestFromServer(FrameCommand::ZWAVE_DEVICE_LIST);
        break;
    case DEVICE_DELETED:
        removeDevice(jsonUint(m_notice, "deviceId"));
        showChangedDevices();
        break;
    default:
        break;
    }
}

void ZWaveData::keepReport() {
    const auto getOrigin = [](const ZWaveReport& report) {
        const ZWaveAddress& address = report.address;
        return std::tuple(report.nodeId, address.classId, address.index, address.instance, report.addrId,
                          report.homeId);
    };
    const auto former = std::ranges::find(m_latestReports, getOrigin(*m_report), getOrigin);
    if (former == m_latestReports.end())
        m_latestReports.push_back(*m_report);
    else
        former->value = m_report->value;
    storeValue(*m_report);
}

void ZWaveData::forgetReports(const t_ZWaveDevice& removed) {
    std::erase_if(m_latestReports, [&removed](const ZWaveReport& report) { return isFrom(removed, report); });
}

void ZWaveData::storeValue(const ZWaveReport& report) {
    const auto device = std::find_if(m_devices.begin(), m_devices.end(), [&report](const t_ZWaveDevice& each) { //
        return isFrom(each, report);
    });
    if (device == m_devices.end())
        return;
    const ZWaveAddress& address = report.address;
    MYJson::Value* entry = &openMember(device->parameters, "classes");
    for (const int key : {address.instance, address.classId, address.index})
        entry = &openMember(*entry, std::to_string(key));
    if (!entry->isMember("type"))
        (*entry)["type"] = "reported";
    (*entry)["value"] = report.value;
}
