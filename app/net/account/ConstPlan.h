#pragma once

#include <cstdint>
#include <string>

namespace Json {
class Value;
}

/// A device's plans for storage that is encrypted from end to end: one for continuous recording, one for motion. Times
/// are seconds since 1970.
struct ConstPlan {
    int accountId = 0;
    std::string did; // the device's id
    std::uint64_t constStart = 0;
    std::string constPlanId;
    std::uint64_t motionStart = 0;
    std::string motionPlanId;
    std::uint64_t end = 0;

    /// The id of the one in force; empty when there is none.
    const std::string& getPlanIdAt(std::uint64_t time) const;
};

ConstPlan readConstPlan(const Json::Value& plan);
