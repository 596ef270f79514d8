#include "app/media/player/PacketQueues.h"

#include <algorithm>
#include <utility>

namespace {

constexpr std::size_t MAX_BYTES = 15 * 1024 * 1024;
constexpr std::size_t ENOUGH_PACKETS = 25; // of each kind

std::size_t sizeOf(const PacketPointer& packet) {
    return packet ? static_cast<std::size_t>(packet->size) : 0;
}

} // namespace

void PacketQueues::open(Kind kind) {
    const std::lock_guard lock(m_mutex);
    m_queues[kind].open = true;
}

void PacketQueues::waitForRoom(const std::stop_token& stop) {
    std::unique_lock lock(m_mutex);
    m_changed.wait(lock, stop, [this] { return hasRoom(); });
}

bool PacketQueues::hasRoom() const {
    return m_bytes <= MAX_BYTES && std::ranges::any_of(m_queues, [](const Queue& queue) {
               return queue.open && queue.packets.size() <= ENOUGH_PACKETS;
           });
}

void PacketQueues::put(Kind kind, PacketPointer packet) {
    {
        const std::lock_guard lock(m_mutex);
        m_bytes += sizeOf(packet);
        m_queues[kind].packets.push_back(std::move(packet));
    }
    m_changed.notify_all();
}

std::optional<PacketPointer> PacketQueues::take(Kind kind, const std::stop_token& stop) {
    std::unique_lock lock(m_mutex);
    std::deque<PacketPointer>& packets = m_queues[kind].packets;
    if (!m_changed.wait(lock, stop, [&packets] { return !packets.empty(); }) || stop.stop_requested())
        return std::nullopt;
    PacketPointer packet = std::move(packets.front());
    packets.pop_front();
    m_bytes -= sizeOf(packet);
    lock.unlock();
    m_changed.notify_all();
    return packet;
}

bool PacketQueues::isEmpty(Kind kind) const {
    const std::lock_guard lock(m_mutex);
    return m_queues[kind].packets.empty();
}
