#include "app/net/InstalledVersions.h"

#include "engine/platform/UserDefault.h"
#include "tests/support/TemporaryHome.h"

#include <gtest/gtest.h>

namespace {

TEST(InstalledVersionsTest, KeepsTheLastThree) {
    const TemporaryHome home;
    engine::UserDefault* settings = engine::UserDefault::getInstance();
    settings->setInt("version_0", 900'000);
    settings->setInt("version_1", 800'000);
    noteInstalledVersion();
    noteInstalledVersion();
    EXPECT_EQ(getInstalledVersionsQuery(), "&version_0=1000000&version_1=900000&version_2=800000");
}

} // namespace
