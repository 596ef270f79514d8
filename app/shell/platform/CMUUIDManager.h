#pragma once

#include <string>

/// The identifier by which the service knows this device. The first launch stores it, and no later one replaces it.
/// Main thread only.
class CMUUIDManager {
public:
    static void saveUUID(const std::string& uuid);
    /// Empty when none is stored.
    static std::string readUUID();
    static void deleteUUID();

    /// What the first launch stores. It is always the same for this user of this machine, so that a lost keyring
    /// doesn't make a new device.
    static std::string getVendorIdentifier();
};
