#include "app/net/account/CloudPlans.h"

#include "app/foundation/JsonHelpers.h"
#include "app/net/account/RecordList.h"
#include "app/net/account/ServerRequests.h"

#include <algorithm>
#include <chrono>

namespace {

/// A plan that the service doesn't know either would otherwise be asked about at each look.
constexpr std::chrono::seconds REQUEST_PAUSE(5);

CloudPlan readCloudPlan(const MYJson::Value& plan) {
    CloudPlan record;
    record.planName = jsonText(plan, "plan_name");
    record.planId = jsonText(plan, "plan_id");
    record.billingCircle = jsonText(plan, "billing_circle");
    record.planPeriod = jsonInt(plan, "plan_period");
    record.price = jsonFloat(plan, "price");
    record.amount = jsonFloat(plan, "amount");
    record.currency = jsonText(plan, "currency");
    return record;
}

} // namespace

void CloudPlans::take(const MYJson::Value& plans) {
    if (plans.isArray())
        m_plans = readRecords(plans, readCloudPlan);
}

CloudPlan CloudPlans::find(const std::string& planId) {
    const auto plan =
        std::find_if(m_plans.begin(), m_plans.end(), [&](const CloudPlan& each) { return each.planId == planId; });
    if (plan != m_plans.end())
        return *plan;
    const auto now = engine::Clock::getInstance().steadyNow();
    if (!m_requestTime || now - *m_requestTime >= REQUEST_PAUSE)
        request();
    return {};
}

void CloudPlans::request() {
    m_requestTime = engine::Clock::getInstance().steadyNow();
    requestFromServer(FrameCommand::CLOUD_PLAN_LIST);
}
