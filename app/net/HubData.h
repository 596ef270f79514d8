#pragma once

#include "app/foundation/LinuxLock.h"
#include "app/net/account/AccountRecords.h"

#include <atomic>
#include <string>

namespace Json {
class Value;
}

/// The hub record that the service keeps for this phone when it works as a camera hub. Any thread may read; the main
/// thread writes, but for the address that cameras send their clips to.
class HubData {
public:
    /// From the "hubInfo" of a text that holds such an object.
    void parseHubInfo(const std::string& text);
    /// The same from "info".
    void updateFromInfo(const std::string& reply);
    /// From the hub object itself; ids, address and type stay.
    void updateFromHubJson(const std::string& hub);

    std::string getName() const;
    bool isSirenOn() const;
    HubRecord getRecord() const;

    /// Whether others may have changed the record unnoticed: from the end of the connection until the service has told
    /// this device anew what it is. Any thread.
    bool isOutdated() const { return m_isOutdated; }
    void setOutdated(bool isOutdated) { m_isOutdated = isOutdated; }

    void clear();

private:
    static HubRecord unknownHub();
    void updateFromMember(const std::string& text, const char* member);
    /// m_lock is held.
    void takeSettings(const Json::Value& hub);

    mutable LinuxLock m_lock;
    HubRecord m_record = unknownHub(); // guarded by m_lock
    std::atomic<bool> m_isOutdated = false;
};
