#include "app/net/HubData.h"

#include "app/foundation/JsonHelpers.h"

#include <mutex>

HubRecord HubData::unknownHub() {
    HubRecord hub;
    hub.id = 0;
    hub.siren = true;
    return hub;
}

void HubData::clear() {
    const std::lock_guard lock(m_lock);
    m_record = unknownHub();
}

void HubData::parseHubInfo(const std::string& text) {
    updateFromMember(text, "hubInfo");
}

void HubData::updateFromInfo(const std::string& reply) {
    updateFromMember(reply, "info");
}

void HubData::updateFromMember(const std::string& text, const char* member) {
    const MYJson::Value root = stringToJson(text);
    const MYJson::Value& hub = jsonMember(root, member);
    if (!hub.isObject())
        return;
    const std::lock_guard lock(m_lock);
    m_record.id = jsonInt(hub, "id");
    m_record.addrId = jsonInt(hub, "addr_id");
    m_record.type = jsonInt(hub, "type");
    m_record.accountId = jsonInt(hub, "account_id");
    takeSettings(hub);
}

void HubData::updateFromHubJson(const std::string& text) {
    const MYJson::Value hub = stringToJson(text);
    if (!hub.isObject())
        return;
    const std::lock_guard lock(m_lock);
    takeSettings(hub);
}

void HubData::takeSettings(const MYJson::Value& hub) {
    m_record.name = jsonText(hub, "name");
    m_record.parameters = jsonText(hub, "parameters");
    const MYJson::Value parameters = stringToObject(m_record.parameters);
    if (parameters.isMember("siren"))
        m_record.siren = jsonInt(parameters, "siren") == 1;
}

std::string HubData::getName() const {
    return getRecord().name;
}

bool HubData::isSirenOn() const {
    return getRecord().siren;
}

HubRecord HubData::getRecord() const {
    const std::lock_guard lock(m_lock);
    return m_record;
}
