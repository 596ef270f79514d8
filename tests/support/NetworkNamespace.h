#pragma once

#include <net/if.h>
#include <sched.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fstream>

/// Moves the test into a network of its own, with nothing but a loopback device that is up: for tests with fixed ports,
/// and for those that scan or broadcast. Make it before any thread is started; the process stays in there. Where the
/// machine allows none, as in many containers, the process ends and its test counts as skipped.
class NetworkNamespace {
public:
    NetworkNamespace() {
        const unsigned user = ::geteuid();
        if (::unshare(CLONE_NEWNET) != 0) {
            // Without the privilege, a user namespace lends it, and to programs started from here if we are root in it.
            if (::unshare(CLONE_NEWUSER | CLONE_NEWNET) != 0) {
                std::printf("[  SKIPPED ] No network for a test alone: %s\n", std::strerror(errno)); // ctest's mark
                std::exit(1);
            }
            std::ofstream("/proc/self/uid_map") << "0 " << user << " 1";
        }
        setLineUp(true);
    }

    /// Without it, what is sent stays with its sender, which goes on trying.
    static void setLineUp(bool isUp) {
        ifreq loopback{};
        std::strcpy(loopback.ifr_name, "lo");
        loopback.ifr_flags = isUp ? IFF_UP | IFF_RUNNING : 0;
        const int socket = ::socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
        if (::ioctl(socket, SIOCSIFFLAGS, &loopback) != 0) {
            std::perror("lo");
            std::abort();
        }
        ::close(socket);
    }
};
