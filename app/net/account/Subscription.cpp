#include "app/net/account/Subscription.h"

#include "app/foundation/JsonHelpers.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/account/CloudPlans.h"
#include "app/net/account/ServerRequests.h"

namespace {

std::string storageLabel(int hours) {
    return hours < 24 ? "4h/" : int32ToString(hours / 24) + "d/";
}

} // namespace

Subscription readSubscription(const MYJson::Value& subscription, const CloudPlan& plan) {
    Subscription record;
    record.id = jsonInt(subscription, "id");
    record.accountId = jsonInt(subscription, "account_id");
    record.cameraId = jsonInt(subscription, "camera_id");
    record.plan = jsonText(subscription, "plan");
    record.billingStarted = jsonText(subscription, "billing_started");
    record.billingExpired = jsonText(subscription, "billing_expired");
    record.type = jsonText(subscription, "type");
    record.subType = jsonText(subscription, "sub_type");
    record.groupId = jsonText(subscription, "group_id");
    record.productId = jsonText(subscription, record.groupId.empty() ? "subscription_id" : "product_id");
    record.active = jsonInt(subscription, "active");
    record.continuous = record.plan.find("_const") != std::string::npos;
    if (!plan.planId.empty())
        setPlan(record, plan);
    return record;
}

void setPlan(Subscription& subscription, const CloudPlan& plan) {
    subscription.planName = plan.planName;
    subscription.storageLabel = storageLabel(plan.planPeriod);
    subscription.planPeriod = plan.planPeriod;
    subscription.billingCircle = plan.billingCircle;
    subscription.priceLabel = plan.currency + floatToString(2, plan.price) + "/Camera/Month";
    subscription.amountLabel = plan.currency + floatToString(2, plan.amount);
}

void bindSubscription(int id, int cameraId) {
    MYJson::Value request;
    request["billingId"] = id;
    request["cameraId"] = cameraId;
    queueForServer(FrameCommand::SUBSCRIPTION_BIND, jsonToString(request));
}
