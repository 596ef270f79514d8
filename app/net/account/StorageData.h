#pragma once

#include "app/net/account/CloudPlans.h"
#include "app/net/account/ConstPlan.h"
#include "app/net/account/RecordList.h"
#include "app/net/account/Schedule.h"
#include "app/net/account/SharedValues.h"
#include "app/net/account/Subscription.h"

#include <string>
#include <vector>

namespace Json {
class Value;
}

/// Where the account's recordings go, by which plans and schedules. The main thread writes; any thread may read but the
/// cloud plans and regions.
class StorageData {
public:
    using CloudPlan = ::CloudPlan;
    using Subscription = ::Subscription;
    using ConstPlan = ::ConstPlan;
    using Schedule = ::Schedule;

    /// A region that recordings can be kept in.
    struct Region {
        std::string code;
        std::string name;
    };

    /// Where recordings go; 0 while it's unknown.
    enum RecordingStorage { REMOTE_S3_STORAGE = 1, S3_STORAGE = 2, B2_STORAGE = 3 };

    // ---- Cloud storage

    void parseCloudPlans(const std::string& reply);
    /// Anything but an array changes nothing.
    void takeCloudPlans(const Json::Value& plans);
    /// An empty plan when there is none. Then asks the server for the plans.
    CloudPlan getCloudPlanByProductId(const std::string& planId) { return m_cloudPlans.find(planId); }
    const std::vector<CloudPlan>& getCloudPlans() const { return m_cloudPlans.getAll(); }
    /// Whether a subscription's plan is unknown, so that nobody can tell how long its recordings are kept.
    bool lacksCloudPlan() const;

    /// Replaces all, whatever the reply says.
    void parseSubscriptions(const std::string& reply);
    void upsertSubscription(const Json::Value& subscription);
    std::vector<Subscription> getSubscriptions() const { return m_subscriptions.getAll(); }
    /// A record with id -1 when there is none, as by its own id.
    Subscription getSubscriptionByCameraId(int cameraId) const;
    Subscription getSubscriptionById(int id) const;
    bool hasSubscriptionForCamera(int cameraId) const;
    /// Subscriptions can share storage in up to four groups, "A" to "D".
    int countGroupedSubscriptions() const;
    bool isGroupLetterUsed(const std::string& letter) const;
    /// Empty when all are used.
    std::string nextFreeGroupLetter() const;
    std::string getBillingCycle() const { return m_values.get(&Values::billingCycle); }
    void setBillingCycle(const std::string& cycle) { m_values.set(&Values::billingCycle, cycle); }

    // Access to the cloud storage
    std::string getCloudSecretAccessKey() const { return m_values.get(&Values::secretAccessKey); }
    void setCloudSecretAccessKey(const std::string& key) { m_values.set(&Values::secretAccessKey, key); }
    std::string getCloudAccessKeyId() const { return m_values.get(&Values::accessKeyId); }
    void setCloudAccessKeyId(const std::string& id) { m_values.set(&Values::accessKeyId, id); }
    std::string getCloudUserName() const { return m_values.get(&Values::userName); }
    void setCloudUserName(const std::string& name) { m_values.set(&Values::userName, name); }
    std::string getCloudRegion() const { return m_values.get(&Values::cloudRegion); }
    void setCloudRegion(const std::string& region) { m_values.set(&Values::cloudRegion, region); }
    std::string getCloudBucket() const { return m_values.get(&Values::bucket); }
    void setCloudBucket(const std::string& bucket) { m_values.set(&Values::bucket, bucket); }

    // ---- Storage that is encrypted from end to end

    void parseConstPlans(const std::string& reply);
    /// Nothing happens when the device has a record already.
    void addConstPlan(const Json::Value& plan);
    std::vector<ConstPlan> getConstPlans() const { return m_constPlans.getAll(); }
    /// An empty record when there is none.
    ConstPlan getConstPlanByDid(const std::string& did) const;

    // ---- Places

    /// A `RecordingStorage`.
    int getRecordingStorage() const { return m_values.get(&Values::recordingStorage); }
    void setRecordingStorage(int storage) { m_values.set(&Values::recordingStorage, storage); }
    /// Code of the region that the account's recordings are kept in.
    std::string getRegion() const { return m_values.get(&Values::region); }
    void setRegion(const std::string& region) { m_values.set(&Values::region, region); }
    /// Those that the service offers.
    void parseRegions(const Json::Value& regions);
    const std::vector<Region>& getRegions() const { return m_regions; }

    // ---- Recording schedules

    void parseSchedules(const std::string& reply);
    void upsertSchedule(const Json::Value& schedule);
    void removeSchedule(int id) { m_schedules.remove(id); }
    /// A record with id -1 when there is none.
    Schedule getScheduleById(int id) const;
    std::vector<Schedule> getSchedules() const { return m_schedules.getAll(); }
    bool hasSchedule(int cameraId) const;
    /// Whether the camera records now; always true without a schedule.
    bool isInSchedule(int cameraId) const;

protected:
    void requestMissingPlans();
    /// But for what the service offers to every account.
    void clearStorage();

private:
    struct Values {
        std::string billingCycle;
        std::string secretAccessKey;
        std::string accessKeyId;
        std::string userName;
        std::string cloudRegion;
        std::string bucket;
        int recordingStorage = 0;
        std::string region;
    };

    Subscription makeSubscription(const Json::Value& subscription);

    SharedValues<Values> m_values;
    CloudPlans m_cloudPlans;
    RecordList<Subscription> m_subscriptions;
    RecordList<ConstPlan> m_constPlans;
    std::vector<Region> m_regions;
    RecordList<Schedule> m_schedules;
};
