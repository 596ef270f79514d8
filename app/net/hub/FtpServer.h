#pragma once

#include "app/net/SocketDelegate.h"

#include <atomic>
#include <chrono>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <utility>

/// Takes the clips of IP cameras in the local network while this phone is their hub. Nothing can be listed or fetched.
///
/// The callbacks are set before the start and called on the server's thread, with the id of the control connection
/// first.
class FtpServer {
public:
    using ClientCallback = std::function<void(int client)>;
    using LoginCallback = std::function<void(int client, const std::string& user, const std::string& password)>;
    using DataCallback = std::function<void(int client, const std::string& bytes, int count)>;

    ~FtpServer() { stop(); }

    void setLoginCallback(LoginCallback callback) { m_onLogin = std::move(callback); }
    void setControlCloseCallback(ClientCallback callback) { m_onControlClose = std::move(callback); }
    void setControlErrorCallback(ClientCallback callback) { m_onControlError = std::move(callback); }
    void setDataErrorCallback(ClientCallback callback) { m_onDataError = std::move(callback); }
    void setStoreBeginCallback(ClientCallback callback) { m_onStoreBegin = std::move(callback); }
    void setStoreEndCallback(ClientCallback callback) { m_onStoreEnd = std::move(callback); }
    void setDataReceivedCallback(DataCallback callback) { m_onData = std::move(callback); }

    /// 0 when the server listens on that address, -1 when it can't. `ipv6` is 1 for an IPv6 address.
    int start(const std::string& address, int port, int ipv6);
    /// Not from a callback.
    void stop();

    // Any thread
    bool isRunning() const { return m_running; }
    /// The address of the last start.
    std::string getAddress() const;

private:
    /// One camera.
    struct Connection {
        std::string received; // what isn't handled yet
        std::string replies;  // what isn't sent yet
        std::string user;
        bool isLoggedIn = false;
        int passive = -1; // the socket that waits for the data connection
        int data = -1;
        bool isStoring = false; // wants to send a file

        /// Both sides are there. Commands wait until the file is complete.
        bool isReceivingFile() const { return isStoring && data >= 0; }
        std::chrono::steady_clock::time_point lastData; // of that file
    };

    // The loop's thread

    void acceptControl(int client);
    void receiveCommands(int client, const std::string& bytes);
    void handleCommands(int client);
    std::string answer(int client, const std::string& word, const std::string& argument);
    std::string logIn(int client, const std::string& password);
    std::string openPassive(int client);

    void acceptData(int client, int data);
    void receiveFileWhenReady(int client);
    void endFile(int client, bool isWhole);

    void onControlEnd(int client, const ClientCallback& callback);
    void drop(int client, const ClientCallback& callback);

    LoginCallback m_onLogin;
    ClientCallback m_onControlClose;
    ClientCallback m_onControlError;
    ClientCallback m_onDataError;
    ClientCallback m_onStoreBegin;
    ClientCallback m_onStoreEnd;
    DataCallback m_onData;

    std::atomic<bool> m_running = false;
    mutable std::mutex m_addressMutex;
    std::string m_address; // guarded by m_addressMutex
    int m_family = 0;

    std::map<int, Connection> m_connections; // by control socket; the loop's thread alone, while it runs
    SocketDelegate m_loop;
};
