#include "app/net/WakeEvent.h"

#include <cstdint>
#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

WakeEvent::WakeEvent() : m_descriptor(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {}

WakeEvent::~WakeEvent() {
    close(m_descriptor);
}

void WakeEvent::set() {
    const std::uint64_t one = 1;
    [[maybe_unused]] const ssize_t written = write(m_descriptor, &one, sizeof one);
}

void WakeEvent::clear() {
    std::uint64_t count;
    [[maybe_unused]] const ssize_t taken = read(m_descriptor, &count, sizeof count);
}

bool WakeEvent::wait(int milliseconds) const {
    pollfd event = {m_descriptor, POLLIN, 0};
    return poll(&event, 1, milliseconds) > 0;
}

bool WakeEvent::waitFor(int descriptor, short events, int milliseconds) const {
    pollfd both[] = {{descriptor, events, 0}, {m_descriptor, POLLIN, 0}};
    return poll(both, 2, milliseconds) > 0 && both[0].revents != 0;
}
