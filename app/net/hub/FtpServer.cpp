#include "app/net/hub/FtpServer.h"

#include "app/foundation/StringHelpers.h"
#include "app/net/AccountData.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>

namespace {

using Clock = std::chrono::steady_clock;

// Nobody needs more. Whoever doesn't read his answers, or sends nothing but line ends, is no camera.
constexpr std::size_t LONGEST_LINE = 4096;
constexpr std::size_t MOST_UNREAD_REPLIES = 16'384; // bytes
constexpr int MOST_COMMANDS_BEFORE_SIGN_IN = 32;
constexpr std::ptrdiff_t MOST_STRANGERS = 32;

constexpr char NOT_LOGGED_IN[] = "530 Not logged in\r\n";

/// -1 for a socket that is none.
int portOf(int socket) {
    sockaddr_storage address = {};
    socklen_t length = sizeof address;
    if (::getsockname(socket, reinterpret_cast<sockaddr*>(&address), &length) != 0)
        return -1;
    // The port stands at the same place for both families.
    return ntohs(reinterpret_cast<const sockaddr_in*>(&address)->sin_port);
}

std::string toUpper(std::string word) {
    std::ranges::transform(word, word.begin(),
                           [](char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c; });
    return word;
}

} // namespace

int FtpServer::start(const std::string& address, int port, int ipv6) {
    {
        const std::lock_guard lock(m_addressMutex);
        m_address = address;
    }
    m_family = ipv6;
    const int listening = m_loop.listen(address, port, ipv6);
    if (listening < 0)
        return -1;
    m_loop.setAcceptCallback(listening, [this](int /*listening*/, int client) { acceptControl(client); });
    m_loop.setErrorCallback(listening, [this](int socket) {
        engine::log("control server err : %d", socket);
        m_loop.closeListenSocket(socket);
    });
    m_loop.setTickCallback([this] { dropSilent(); });
    m_loop.start();
    m_running = true;
    return 0;
}

void FtpServer::stop() {
    m_loop.stop();
    m_running = false;
    while (!m_connections.empty())
        drop(m_connections.begin()->first, m_onControlClose);
}

std::string FtpServer::getAddress() const {
    const std::lock_guard lock(m_addressMutex);
    return m_address;
}

// ---- Commands

void FtpServer::acceptControl(int client) {
    engine::log("new control client : %d", client);
    makeRoomForStrangers();
    m_connections[client].replies = "220 Camera Hub Ftp Server\r\n";
    m_clientCount = m_connections.size();
    m_loop.setSendCallback(client, [this](int socket, std::string& data, int& length) {
        data = std::exchange(m_connections[socket].replies, {});
        length = static_cast<int>(data.size());
    });
    m_loop.setReceiveCallback(
        client, [this](int socket, const std::string& data, int /*length*/) { receiveCommands(socket, data); });
    m_loop.setCloseCallback(client, [this](int socket) { onControlEnd(socket, m_onControlClose); });
    m_loop.setErrorCallback(client, [this](int socket) { onControlEnd(socket, m_onControlError); });
}

/// The one who has waited longest goes: cameras sign in at once.
void FtpServer::makeRoomForStrangers() {
    const auto isStranger = [](const auto& entry) { return !entry.second.isLoggedIn; };
    if (std::ranges::count_if(m_connections, isStranger) < MOST_STRANGERS)
        return;
    const auto oldest = std::ranges::min_element(m_connections, {}, [&](const auto& entry) {
        return isStranger(entry) ? entry.second.lastHeard : Clock::time_point::max();
    });
    drop(oldest->first, m_onControlError);
}

void FtpServer::receiveCommands(int client, const std::string& bytes) {
    Connection& connection = m_connections[client];
    connection.received += bytes;
    if (connection.isLoggedIn && !connection.isReceivingFile())
        connection.lastHeard = Clock::now();
    handleCommands(client);
}

void FtpServer::handleCommands(int client) {
    Connection& connection = m_connections[client];
    const auto isTooMuch = [&connection] {
        return connection.replies.size() > MOST_UNREAD_REPLIES ||
               connection.commandCount > MOST_COMMANDS_BEFORE_SIGN_IN;
    };
    std::size_t start = 0;
    std::size_t end = 0;
    while (!connection.isReceivingFile() && !isTooMuch() &&
           (end = connection.received.find('\n', start)) != std::string::npos) {
        std::string line = connection.received.substr(start, end - start);
        start = end + 1;
        connection.commandCount += connection.isLoggedIn ? 0 : 1;
        if (line.ends_with('\r'))
            line.pop_back();
        const std::size_t blank = std::min(line.find(' '), line.size());
        const std::size_t argument = std::min(line.find_first_not_of(' ', blank), line.size());
        connection.replies += answer(client, toUpper(line.substr(0, blank)), line.substr(argument));
        receiveFileWhenReady(client);
    }
    connection.received.erase(0, start);
    if (isTooMuch() || connection.received.size() > LONGEST_LINE)
        drop(client, m_onControlError);
}

std::string FtpServer::answer(int client, const std::string& word, const std::string& argument) {
    static const std::map<std::string, std::string> PLAIN_REPLIES = {
        {"SYST", "215 UNIX \r\n"},
        {"PWD", "257 \"/\" is the current directory\r\n"},
        {"CWD", "250 CWD command sucessful\r\n"}, // as cameras know it
        {"MKD", "257 / mkd dir\r\n"},
        {"QUIT", "221 Goodbye\r\n"},
    };
    Connection& connection = m_connections[client];
    if (const auto reply = PLAIN_REPLIES.find(word); reply != PLAIN_REPLIES.end())
        return reply->second;
    if (word == "TYPE")
        return "200 Type set to " + argument + "\r\n";
    if (word == "USER") {
        connection.user = argument;
        return "331 Password required\r\n";
    }
    if (word == "PASS")
        return logIn(client, argument);
    if (word == "PASV")
        return connection.isLoggedIn ? openPassive(client) : NOT_LOGGED_IN;
    if (word != "STOR")
        return "502 Command not implemented\r\n";
    if (!connection.isLoggedIn)
        return NOT_LOGGED_IN;
    connection.isStoring = true;
    return "125 Data connection already open; transfer starting.\r\n";
}

std::string FtpServer::logIn(int client, const std::string& password) {
    Connection& connection = m_connections[client];
    const std::string expected = AccountData::getInstance()->getFtpPassword();
    connection.isLoggedIn = !expected.empty() && password == expected; // there is none while nobody is signed in
    if (!connection.isLoggedIn)
        return NOT_LOGGED_IN;
    connection.commandCount = 0;
    connection.lastHeard = Clock::now();
    if (m_onLogin)
        m_onLogin(client, connection.user, password);
    return "230 User logged in\r\n";
}

// ---- Files

std::string FtpServer::openPassive(int client) {
    Connection& connection = m_connections[client];
    m_loop.closeListenSocket(connection.passive);
    const std::string address = getAddress();
    connection.passive = m_loop.listen(address, 0, m_family);
    const int port = portOf(connection.passive);
    if (port < 0)
        return "425 Can't open data connection\r\n";
    m_loop.setAcceptCallback(connection.passive,
                             [this, client](int /*listening*/, int data) { acceptData(client, data); });
    return "227 Entering Passive Mode(" + replaceAll(address, ".", ",") + ',' + std::to_string(port / 256) + ',' +
           std::to_string(port % 256) + ").\r\n";
}

void FtpServer::acceptData(int client, int data) {
    Connection& connection = m_connections[client];
    m_loop.closeListenSocket(std::exchange(connection.passive, -1));
    m_loop.closeClientSocket(std::exchange(connection.data, data));
    receiveFileWhenReady(client);
}

/// Until the camera has said that it stores a file, its bytes wait in the socket.
void FtpServer::receiveFileWhenReady(int client) {
    Connection& connection = m_connections[client];
    if (!connection.isReceivingFile())
        return;
    m_loop.closeListenSocket(std::exchange(connection.passive, -1));
    connection.fileSize = 0;
    connection.lastHeard = Clock::now();
    if (m_onStoreBegin)
        m_onStoreBegin(client);
    m_loop.setReceiveCallback(connection.data, [this, client](int /*socket*/, const std::string& bytes, int count) {
        receiveFile(client, bytes, count);
    });
    m_loop.setCloseCallback(connection.data, [this, client](int /*socket*/) { endFile(client, FileEnd::WHOLE); });
    m_loop.setErrorCallback(connection.data, [this, client](int /*socket*/) { endFile(client, FileEnd::BROKEN); });
}

void FtpServer::receiveFile(int client, const std::string& bytes, int count) {
    Connection& connection = m_connections[client];
    connection.lastHeard = Clock::now();
    if (m_onData)
        m_onData(client, bytes, count);
    connection.fileSize += bytes.size();
    if (connection.fileSize > m_largestFile)
        endFile(client, FileEnd::TOO_LONG);
}

/// What there is of a file that is too long may still be worth seeing.
void FtpServer::endFile(int client, FileEnd end) {
    Connection& connection = m_connections[client];
    m_loop.closeClientSocket(std::exchange(connection.data, -1));
    connection.isStoring = false;
    connection.lastHeard = Clock::now();
    const ClientCallback& callback = end == FileEnd::BROKEN ? m_onDataError : m_onStoreEnd;
    if (callback)
        callback(client);
    if (end == FileEnd::WHOLE)
        connection.replies += "226 Closing data connection\r\n";
    else if (end == FileEnd::TOO_LONG)
        connection.replies += "552 Exceeded storage allocation\r\n";
    handleCommands(client);
}

// ---- The end of a connection

/// Cameras may hang up as soon as they have sent their file, before it was read here. This is called again until then.
void FtpServer::onControlEnd(int client, const ClientCallback& callback) {
    constexpr std::chrono::seconds LONGEST_PAUSE{10};
    const Connection& connection = m_connections[client];
    if (!connection.isReceivingFile() || Clock::now() - connection.lastHeard > LONGEST_PAUSE)
        drop(client, callback);
}

void FtpServer::dropSilent() {
    const auto findSilent = [this] {
        return std::ranges::find_if(m_connections, [this](const auto& entry) { return isSilent(entry.second); });
    };
    for (auto silent = findSilent(); silent != m_connections.end(); silent = findSilent())
        drop(silent->first, m_onControlError);
}

bool FtpServer::isSilent(const Connection& connection) const {
    const Clock::duration silence = Clock::now() - connection.lastHeard;
    if (!connection.isLoggedIn)
        return silence > m_patience.signIn;
    const bool isUploading = connection.isStoring || connection.passive >= 0 || connection.data >= 0;
    return silence > (isUploading ? m_patience.upload : m_patience.rest);
}

void FtpServer::drop(int client, const ClientCallback& callback) {
    engine::log("control client close : %d", client);
    const auto connection = m_connections.extract(client);
    m_clientCount = m_connections.size();
    m_loop.closeListenSocket(connection.mapped().passive);
    m_loop.closeClientSocket(connection.mapped().data);
    m_loop.closeClientSocket(client);
    if (callback)
        callback(client);
}
