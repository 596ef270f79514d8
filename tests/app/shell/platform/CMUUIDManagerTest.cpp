#include "app/shell/platform/CMUUIDManager.h"

#include "app/shell/platform/CMKeyChain.h"
#include "tests/support/TemporaryHome.h"

#include <gmock/gmock.h>

TEST(CMUUIDManager, KeepsOneIdentifierUntilItIsDeleted) {
    const TemporaryHome home;
    EXPECT_EQ(CMUUIDManager::readUUID(), "");
    CMUUIDManager::saveUUID("first");
    CMUUIDManager::saveUUID("second");
    EXPECT_EQ(CMUUIDManager::readUUID(), "second");
    CMUUIDManager::deleteUUID();
    EXPECT_EQ(CMUUIDManager::readUUID(), "");
    CMKeyChain::save("ProjectBundle ID", "[\"not ours\"]");
    EXPECT_EQ(CMUUIDManager::readUUID(), "");
}

TEST(CMUUIDManager, KeepsTheIdentifierFromOtherUsers) {
    const TemporaryHome home;
    CMUUIDManager::saveUUID("confidential");
    int files = 0;
    for (const auto& file : std::filesystem::recursive_directory_iterator(home.path())) {
        if (file.is_regular_file()) {
            ++files;
            EXPECT_EQ(file.status().permissions(), std::filesystem::perms(0600)) << file.path();
        }
    }
    EXPECT_EQ(files, 1);
}

TEST(CMUUIDManager, MachineHasOneVendorIdentifier) {
    const std::string identifier = CMUUIDManager::getVendorIdentifier();
    EXPECT_THAT(identifier, testing::MatchesRegex("[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}"));
    std::error_code error;
    if (const auto size = std::filesystem::file_size("/etc/machine-id", error); !error && size > 0)
        EXPECT_EQ(CMUUIDManager::getVendorIdentifier(), identifier);
}
