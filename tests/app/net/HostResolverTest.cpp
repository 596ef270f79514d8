#include "app/net/HostResolver.h"

#include "app/net/WakeEvent.h"

#include <chrono>

namespace {

TEST(HostResolverTest, FindsNamesAndNumbersOfBothFamilies) {
    const WakeEvent never;
    const std::vector<SocketAddress> named = resolveHost("localhost", 18004, 10'000, never);
    ASSERT_FALSE(named.empty());
    const std::vector<SocketAddress> numeric = resolveHost("::1", 18004, 10'000, never);
    ASSERT_EQ(numeric.size(), 1U);
    EXPECT_EQ(numeric[0].storage.ss_family, AF_INET6);
    EXPECT_EQ(reinterpret_cast<const sockaddr_in6&>(numeric[0].storage).sin6_port, htons(18004));
    EXPECT_TRUE(resolveHost(std::string(64, 'x') + ".example", 1, 10'000, never).empty());
}

TEST(HostResolverTest, GivesUpWhenToldTo) {
    WakeEvent cancel;
    cancel.set();
    const auto start = std::chrono::steady_clock::now();
    resolveHost("nowhere.invalid", 1, 60'000, cancel);
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(2));
}

} // namespace
