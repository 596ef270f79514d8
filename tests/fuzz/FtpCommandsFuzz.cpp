#include "app/foundation/GlobalConfiguration.h"
#include "app/net/AccountData.h"
#include "app/net/account/StoredSecrets.h"
#include "app/net/hub/FtpServer.h"
#include "tests/support/LoopbackClient.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <thread>

namespace {

int startServer() {
    WritablePath = "/tmp/";
    protectStoredSecrets();
    AccountData::getInstance()->setFtpPassword("gull");
    static FtpServer server;
    int port = 20'000 + ::getpid() % 20'000;
    while (server.start("127.0.0.1", port, 0) != 0)
        ++port;
    return port;
}

/// What the server answers when the commands end before each of the given marks, but for the ports that it offers.
std::string talk(int port, std::string_view commands, char cut) {
    const LoopbackClient camera(port);
    for (std::size_t start = 0; start <= commands.size();) {
        const std::size_t end = std::min(commands.find(cut, start + 1), commands.size());
        camera.write(std::string(commands.substr(start, end - start)));
        std::this_thread::yield();
        start = std::max(end, start + 1);
    }
    camera.finish();
    std::string replies = camera.read(1 << 20);
    for (std::size_t place = 0; (place = replies.find("Mode(", place)) != std::string::npos; ++place)
        replies.erase(place, replies.find(')', place) - place);
    return replies;
}

} // namespace

/// Commands of a camera, cut and joined anywhere: the answers are the same.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    static const int PORT = startServer();
    if (size < 1 || size > 4000)
        return 0;
    const std::string commands(reinterpret_cast<const char*>(data) + 1, size - 1);
    if (std::ranges::count(commands, '\n') > 30) // a stranger's connection ends after so many
        return 0;
    const std::string whole = talk(PORT, commands + '\n', '\xff');
    if (!whole.starts_with("220 ") || talk(PORT, commands + '\n', static_cast<char>(*data)) != whole)
        std::abort();
    return 0;
}
