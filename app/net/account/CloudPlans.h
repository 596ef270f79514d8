#pragma once

#include "engine/platform/Clock.h"

#include <optional>
#include <string>
#include <vector>

namespace Json {
class Value;
}

/// A plan for cloud storage that the service offers.
struct CloudPlan {
    std::string planName;
    std::string planId; // what a subscription names as its plan
    std::string billingCircle;
    int planPeriod = 0; // hours
    float price = 0;
    float amount = 0;
    std::string currency;
};

/// The plans that can be subscribed to. Main thread only.
class CloudPlans {
public:
    /// Anything but an array changes nothing.
    void take(const Json::Value& plans);
    void clear() { m_plans.clear(); }

    const std::vector<CloudPlan>& getAll() const { return m_plans; }

    /// An empty plan when there is none with that id. Then also asks the server for the list, which may have grown.
    CloudPlan find(const std::string& planId);

    void request();

private:
    std::vector<CloudPlan> m_plans;
    std::optional<engine::Clock::SteadyPoint> m_requestTime;
};
