#include "app/foundation/GlobalConfiguration.h"
#include "tests/support/TemporaryHome.h"

#include <cstdlib>
#include <gtest/gtest.h>
#include <string>
#include <utility>
#include <vector>

namespace {

TEST(GlobalConfiguration, TakesTheAddressesThatTheServiceFileNames) {
    const TemporaryHome home;
    home.write("service.json", R"({"gatewayHost": "gateway.test", "gatewayAddress": {}, "other": 1})");
    setenv("BRINDLEMAR_RESOURCES", home.path().c_str(), 1);
    const std::string address = GatewayAddress;
    loadServiceConfiguration();
    EXPECT_EQ(GatewayHost, "gateway.test");
    EXPECT_EQ(GatewayAddress, address);
}

TEST(GlobalConfiguration, StartsAsTheShippedServiceFileSays) {
    std::string* const addresses[] = {&GatewayHost,          &GatewayAddress,   &LocalTestStorageUrl1,
                                      &LocalTestStorageUrl2, &GoogleDriveHost,  &B2DownloadHost,
                                      &ChinaBucketSuffix,    &LocalStorageHost, &S3Domain};
    std::vector<std::string> values;
    for (std::string* address : addresses)
        values.push_back(std::exchange(*address, ""));
    loadServiceConfiguration();
    for (std::size_t i = 0; i < values.size(); ++i)
        EXPECT_EQ(*addresses[i], values[i]);
}

TEST(GlobalConfiguration, TakesTheGatewayThatTheEnvironmentNames) {
    setenv("BRINDLEMAR_GATEWAY", "gateway.test", 1);
    loadServiceConfiguration();
    EXPECT_EQ(GatewayHost, "gateway.test");
    EXPECT_EQ(GatewayAddress, "gateway.test");
}

} // namespace
