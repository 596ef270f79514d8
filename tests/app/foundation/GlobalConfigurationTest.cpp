#include "app/foundation/GlobalConfiguration.h"
#include "tests/support/TemporaryHome.h"

#include <cstdlib>
#include <gtest/gtest.h>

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
    const std::string values[] = {GatewayHost, GatewayAddress, LocalTestStorageUrl1, LocalTestStorageUrl2};
    for (std::string* value : {&GatewayHost, &GatewayAddress, &LocalTestStorageUrl1, &LocalTestStorageUrl2})
        value->clear();
    loadServiceConfiguration();
    EXPECT_EQ(GatewayHost, values[0]);
    EXPECT_EQ(GatewayAddress, values[1]);
    EXPECT_EQ(LocalTestStorageUrl1, values[2]);
    EXPECT_EQ(LocalTestStorageUrl2, values[3]);
}

TEST(GlobalConfiguration, TakesTheGatewayThatTheEnvironmentNames) {
    setenv("BRINDLEMAR_GATEWAY", "gateway.test", 1);
    loadServiceConfiguration();
    EXPECT_EQ(GatewayHost, "gateway.test");
    EXPECT_EQ(GatewayAddress, "gateway.test");
}

} // namespace
