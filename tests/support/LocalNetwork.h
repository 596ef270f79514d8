#pragma once

#include "tests/support/NetworkNamespace.h"

#include <cstdlib>

/// A network of the test's own in which broadcasts and groups work. This machine is in it as 10.9.0.1, and as 10.9.0.2
/// and 10.9.0.3 for the devices that a test plays.
class LocalNetwork : private NetworkNamespace {
public:
    LocalNetwork() {
        const int result = std::system("set -e; export PATH=$PATH:/sbin:/usr/sbin\n"
                                       "ip link add wire0 type veth peer name wire1\n"
                                       "ip link set wire0 addrgenmode none\n"
                                       "ip link set wire0 up; ip link set wire1 up\n"
                                       "ip addr add 10.9.0.1/24 brd + dev wire0\n"
                                       "ip addr add 10.9.0.2/24 dev wire0; ip addr add 10.9.0.3/24 dev wire0\n"
                                       "ip -6 addr add fe80::1/64 dev wire0 nodad\n"
                                       "ip route add default dev wire0");
        if (result != 0)
            std::abort();
    }
};
