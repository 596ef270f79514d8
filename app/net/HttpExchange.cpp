#include "app/net/HttpExchange.h"

#include "app/net/HttpReply.h"
#include "app/net/TcpSocket.h"
#include "app/net/WakeEvent.h"

#include <algorithm>
#include <poll.h>

using namespace std::chrono;

namespace {

/// In milliseconds, as waits count.
int getTimeUntil(steady_clock::time_point end) {
    return static_cast<int>(std::max(duration_cast<milliseconds>(end - steady_clock::now()), milliseconds(0)).count());
}

} // namespace

std::string exchangeHttp(const std::string& host, std::uint16_t port, const std::string& request,
                         steady_clock::time_point end, const WakeEvent& cancel) {
    TcpSocket socket = TcpSocket::connect(host, port, TcpSocket::BufferSizes(), getTimeUntil(end), cancel);
    if (!socket.isOpen() || socket.write(request).count != request.size())
        return {};
    HttpReply reply;
    char bytes[4096];
    while (!reply.isWhole() && steady_clock::now() < end &&
           cancel.waitFor(socket.getDescriptor(), POLLIN, getTimeUntil(end))) {
        const TcpSocket::Result result = socket.read(bytes, sizeof bytes);
        if (result.count == 0 && result.status != TcpSocket::Status::NOT_YET)
            break;
        reply.append({bytes, result.count});
    }
    return reply.getText();
}

bool isHttpSuccess(const std::string& reply) {
    const std::size_t status = std::min(reply.find(' '), reply.size());
    return reply.compare(status, 5, " 200 ") == 0;
}
