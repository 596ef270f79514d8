#pragma once

#include <string>

namespace Json {
class Value;
}

struct CloudPlan;

/// Plan of the storage that is the user's own Google Drive.
inline constexpr char DRIVE_PLAN[] = "brindlemar_camera_googledrive";

/// A camera's subscription to a cloud plan. As constructed it stands for one that doesn't exist.
struct Subscription {
    int id = -1;
    int accountId = 0;
    int cameraId = 0; // 0 when no camera uses it
    std::string plan; // id of the plan
    std::string billingStarted;
    std::string billingExpired;
    std::string productId;
    std::string planName;
    std::string type;
    std::string subType;
    std::string groupId; // "A" to "D", or empty
    int active = 0;
    bool continuous = false;

    // From the plan; empty when the service no longer offers it

    std::string storageLabel; // the recordings' folder, such as "30d/"
    int planPeriod = 0;       // hours
    std::string billingCircle;
    std::string priceLabel;
    std::string amountLabel;
};

Subscription readSubscription(const Json::Value& subscription, const CloudPlan& plan);
/// Takes over what the plan says.
void setPlan(Subscription& subscription, const CloudPlan& plan);

/// Asks the server to keep a camera's recordings there; 0 frees the storage.
void bindSubscription(int id, int cameraId);
