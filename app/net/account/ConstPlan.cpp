#include "app/net/account/ConstPlan.h"

#include "app/foundation/JsonHelpers.h"

#include <algorithm>

namespace {

std::uint64_t readTime(const MYJson::Value& plan, const char* member) {
    return static_cast<std::uint64_t>(std::max(0LL, jsonInt64(plan, member)));
}

} // namespace

ConstPlan readConstPlan(const MYJson::Value& plan) {
    ConstPlan record;
    record.accountId = jsonInt(plan, "accountId");
    record.did = jsonText(plan, "DID");
    record.constStart = readTime(plan, "const_start");
    record.constPlanId = jsonText(plan, "const_plan_id");
    record.motionStart = readTime(plan, "motion_start");
    record.motionPlanId = jsonText(plan, "motion_plan_id");
    record.end = readTime(plan, "end");
    return record;
}

const std::string& ConstPlan::getPlanIdAt(std::uint64_t time) const {
    static const std::string NO_PLAN;
    if (constStart < time && time < motionStart)
        return constPlanId;
    return motionStart <= time && time < end ? motionPlanId : NO_PLAN;
}
