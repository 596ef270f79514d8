#include "app/net/hub/FtpServer.h"

#include "app/foundation/StringHelpers.h"
#include "app/net/AccountData.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>

namespace {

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
    m_connections[client].replies = "220 Camera Hub Ftp Server\r\n";
    m_loop.setSendCallback(client, [this](int socket, std::string& data, int& length) {
        data = std::exchange(m_connections[socket].replies, {});
        length = static_cast<int>(data.size());
    });
    m_loop.setReceiveCallback(
        client, [this](int socket, const std::string& data, int /*length*/) { receiveCommands(socket, data); });
    m_loop.setCloseCallback(client, [this](int socket) { onControlEnd(socket, m_onControlClose); });
    m_loop.setErrorCallback(client, [this](int socket) { onControlEnd(socket, m_onControlError); });
}

void FtpServer::receiveCommands(int client, const std::string& bytes) {
    constexpr std::size_t LONGEST_LINE = 4096;
    m_connections[client].received += bytes;
    handleCommands(client);
    if (m_connections[client].received.size() > LONGEST_LINE)
        drop(client, m_onControlError);
}

void FtpServer::handleCommands(int client) {
    Connection& connection = m_connections[client];
    std::size_t end = 0;
    while (!connection.isReceivingFile() && (end = connection.received.find('\n')) != std::string::npos) {
        std::string line = connection.received.substr(0, end);
        connection.received.erase(0, end + 1);
        if (line.ends_with('\r'))
            line.pop_back();
        const std::size_t blank = std::min(line.find(' '), line.size());
        const std::size_t argument = std::min(line.find_first_not_of(' ', blank), line.size());
        connection.replies += answer(client, toUpper(line.substr(0, blank)), line.substr(argument));
        receiveFileWhenReady(client);
    }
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
    connection.lastData = std::chrono::steady_clock::now();
    if (m_onStoreBegin)
        m_onStoreBegin(client);
    m_loop.setReceiveCallback(connection.data, [this, client](int /*socket*/, const std::string& bytes, int count) {
        m_connections[client].lastData = std::chrono::steady_clock::now();
        if (m_onData)
            m_onData(client, bytes, count);
    });
    m_loop.setCloseCallback(connection.data, [this, client](int /*socket*/) { endFile(client, true); });
    m_loop.setErrorCallback(connection.data, [this, client](int /*socket*/) { endFile(client, false); });
}

void FtpServer::endFile(int client, bool isWhole) {
    Connection& connection = m_connections[client];
    m_loop.closeClientSocket(std::exchange(connection.data, -1));
    connection.isStoring = false;
    const ClientCallback& callback = isWhole ? m_onStoreEnd : m_onDataError;
    if (callback)
        callback(client);
    if (isWhole)
        connection.replies += "226 Closing data connection\r\n";
    handleCommands(client);
}

// ---- The end of a connection

/// Cameras may hang up as soon as they have sent their file, before it was read here. This is called again until then.
void FtpServer::onControlEnd(int client, const ClientCallback& callback) {
    constexpr std::chrono::seconds LONGEST_PAUSE{10};
    const Connection& connection = m_connections[client];
    if (!connection.isReceivingFile() || std::chrono::steady_clock::now() - connection.lastData > LONGEST_PAUSE)
        drop(client, callback);
}

void FtpServer::drop(int client, const ClientCallback& callback) {
    engine::log("control client close : %d", client);
    const auto connection = m_connections.extract(client);
    m_loop.closeListenSocket(connection.mapped().passive);
    m_loop.closeClientSocket(connection.mapped().data);
    m_loop.closeClientSocket(client);
    if (callback)
        callback(client);
}
