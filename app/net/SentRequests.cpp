#include "app/net/SentRequests.h"

#include <algorithm>
#include <cstddef>

namespace {
constexpr std::size_t MOST_WAITING = 250; // with one command: some never get a reply
}

void SentRequests::add(FrameCommand command, int destination, int number) {
    const std::lock_guard lock(m_mutex);
    if (destination > 0)
        m_devices.insert(destination);
    std::deque<Request>& waiting = m_waiting[command];
    waiting.push_back({number, destination});
    if (waiting.size() > MOST_WAITING)
        waiting.pop_front();
}

bool SentRequests::isWaiting(FrameCommand command, int number) {
    const std::lock_guard lock(m_mutex);
    return std::ranges::find(m_waiting[command], number, &Request::number) != m_waiting[command].end();
}

std::optional<int> SentRequests::settle(FrameFields& reply) {
    const std::lock_guard lock(m_mutex);
    const int source = static_cast<int>(reply.source);
    const int number = static_cast<int>(reply.sequence);
    // This client's own address means the service, though a viewer may also have asked the camera that it once was.
    const bool isFromDevice = source != reply.destination && m_devices.contains(source);
    // The service also answers for a device that is away.
    const auto canBeMeant = [&](const Request& request) { return !isFromDevice || request.destination == source; };

    // A device that the service has asked for this client knows nothing of its numbers. Upload addresses come from the
    // service alone.
    const bool isStranger =
        !isFromDevice && source > 0 && source != reply.destination && reply.command != FrameCommand::GET_UPLOAD_ADDRESS;

    std::deque<Request>& waiting = m_waiting[reply.command];
    auto answered = std::ranges::find_if(
        waiting, [&](const Request& request) { return request.number == number && canBeMeant(request); });
    if (answered == waiting.end() || isStranger) {
        answered = std::ranges::find_if(waiting, canBeMeant);
        reply.sequence = static_cast<std::uint32_t>(UNKNOWN_REQUEST);
    }
    if (!isFromDevice)
        reply.source = static_cast<std::uint32_t>(SERVER_ADDR_ID);
    if (answered == waiting.end())
        return std::nullopt;
    const int settled = answered->number;
    waiting.erase(answered);
    return settled;
}
