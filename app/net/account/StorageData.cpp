#include "app/net/account/StorageData.h"

#include "app/foundation/JsonHelpers.h"
#include "app/foundation/SGTime.h"

#include <memory>
#include <utility>

namespace {

auto hasId(int id) {
    return [id](const auto& record) { return record.id == id; };
}

auto hasCameraId(int id) {
    return [id](const auto& record) { return record.cameraId == id; };
}

} // namespace

// ---- Cloud storage

void StorageData::parseCloudPlans(const std::string& text) {
    const MYJson::Value reply = stringToJson(text);
    const MYJson::Value& plans = jsonMember(reply, "list");
    if (jsonInt(reply, "status") == 1 && !plans.empty())
        takeCloudPlans(plans);
}

void StorageData::takeCloudPlans(const MYJson::Value& plans) {
    m_cloudPlans.take(plans);
    // Subscriptions may have come before their plans.
    std::vector<Subscription> subscriptions = m_subscriptions.getAll();
    for (Subscription& subscription : subscriptions)
        for (const CloudPlan& plan : getCloudPlans())
            if (plan.planId == subscription.plan)
                setPlan(subscription, plan);
    m_subscriptions.replace(std::move(subscriptions));
}

bool StorageData::lacksCloudPlan() const {
    return m_subscriptions.contains([](const Subscription& each) { return each.storageLabel.empty(); });
}

Subscription StorageData::makeSubscription(const MYJson::Value& subscription) {
    return readSubscription(subscription, m_cloudPlans.find(jsonText(subscription, "plan")));
}

void StorageData::parseSubscriptions(const std::string& text) {
    const MYJson::Value reply = stringToJson(text);
    setBillingCycle(jsonText(reply, "billingCycle"));
    m_subscriptions.replace(
        readRecords(jsonMember(reply, "list"), [this](const MYJson::Value& each) { return makeSubscription(each); }));
}

void StorageData::upsertSubscription(const MYJson::Value& subscription) {
    if (subscription.isObject())
        m_subscriptions.upsert(makeSubscription(subscription));
}

Subscription StorageData::getSubscriptionByCameraId(int cameraId) const {
    return m_subscriptions.find(hasCameraId(cameraId));
}

Subscription StorageData::getSubscriptionById(int id) const {
    return m_subscriptions.find(hasId(id));
}

bool StorageData::hasSubscriptionForCamera(int cameraId) const {
    return m_subscriptions.contains(hasCameraId(cameraId));
}

int StorageData::countGroupedSubscriptions() const {
    int count = 0;
    for (const Subscription& subscription : m_subscriptions.getAll())
        count += subscription.groupId.empty() ? 0 : 1;
    return count;
}

bool StorageData::isGroupLetterUsed(const std::string& letter) const {
    return m_subscriptions.contains([&](const Subscription& each) { return each.groupId == letter; });
}

std::string StorageData::nextFreeGroupLetter() const {
    for (const char* letter : {"A", "B", "C", "D"})
        if (!isGroupLetterUsed(letter))
            return letter;
    return {};
}

void StorageData::parseConstPlans(const std::string& text) {
    const MYJson::Value reply = stringToJson(text);
    const MYJson::Value& plans = jsonMember(reply, "info");
    if (plans.isArray())
        m_constPlans.replace(readRecords(plans, readConstPlan));
}

void StorageData::addConstPlan(const MYJson::Value& plan) {
    if (!plan.isObject())
        return;
    ConstPlan record = readConstPlan(plan);
    if (!m_constPlans.contains([&](const ConstPlan& each) { return each.did == record.did; }))
        m_constPlans.add(std::move(record));
}

ConstPlan StorageData::getConstPlanByDid(const std::string& did) const {
    return m_constPlans.find([&](const ConstPlan& each) { return each.did == did; });
}

void StorageData::parseRegions(const MYJson::Value& regions) {
    if (!regions.isArray())
        return;
    m_regions = readRecords(regions, [](const MYJson::Value& each) {
        return Region{jsonText(each, "region"), jsonText(each, "name")};
    });
}

// ---- Schedules

void StorageData::parseSchedules(const std::string& text) {
    const MYJson::Value reply = stringToJson(text);
    const MYJson::Value& schedules = jsonMember(reply, "data");
    if (schedules.isArray() && jsonInt(reply, "status") == 1)
        m_schedules.replace(readRecords(schedules, readSchedule));
}

void StorageData::upsertSchedule(const MYJson::Value& schedule) {
    if (!jsonMember(schedule, "schedule_mask").isNull())
        m_schedules.upsert(readSchedule(schedule));
}

Schedule StorageData::getScheduleById(int id) const {
    return m_schedules.find(hasId(id));
}

bool StorageData::hasSchedule(int cameraId) const {
    return m_schedules.contains(hasCameraId(cameraId));
}

bool StorageData::isInSchedule(int cameraId) const {
    if (!hasSchedule(cameraId))
        return true;
    const std::unique_ptr<SGTime> now = SGTime::create();
    return m_schedules.contains([&](const Schedule& each) { return each.cameraId == cameraId && each.covers(*now); });
}

void StorageData::requestMissingPlans() {
    if (m_cloudPlans.getAll().empty())
        m_cloudPlans.request();
}

void StorageData::clearStorage() {
    m_values.reset();
    m_subscriptions.clear();
    m_constPlans.clear();
    m_schedules.clear();
    m_cloudPlans.clear();
}
