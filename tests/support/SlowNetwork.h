#pragma once

#include "tests/support/NetworkNamespace.h"

#include <cstdio>
#include <cstdlib>
#include <string>

/// A network of the test's own whose loopback device is a slow line. Short packets, such as acknowledgements, overtake
/// the others, as if they came the other way. Where the machine can't do that, the test counts as skipped.
class SlowNetwork : private NetworkNamespace {
public:
    explicit SlowNetwork(int kilobitsPerSecond) {
        const std::string commands =
            "set -e; export PATH=$PATH:/sbin:/usr/sbin\n"
            "ip link set lo mtu 1500 gso_max_segs 1\n"
            "tc qdisc add dev lo root handle 1: htb default 2\n"
            "tc class add dev lo parent 1: classid 1:1 htb quantum 1500 rate 1gbit\n"
            "tc filter add dev lo parent 1: protocol ip u32 match u16 0 0xff80 at 2 flowid 1:1\n"
            "tc class add dev lo parent 1: classid 1:2 htb burst 3k rate " +
            std::to_string(kilobitsPerSecond) + "kbit";
        if (std::system(commands.c_str()) != 0) {
            std::printf("[  SKIPPED ] This machine can't slow its network down\n"); // ctest's mark
            std::exit(1);
        }
    }
};
