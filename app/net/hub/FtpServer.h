#pragma once

#include "app/net/SocketDelegate.h"

#include <atomic>
#include <chrono>
#include <cstddef>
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

    /// How long a client may be silent. Cameras vanish without a word, and strangers may come only to take their
    /// places.
    struct Patience {
        std::chrono::milliseconds signIn{15'000}; // from the first moment, whatever it says
        std::chrono::milliseconds upload{30'000};
        std::chrono::milliseconds rest{300'000}; // between two clips
    };

    ~FtpServer() { stop(); }

    void setLoginCallback(LoginCallback callback) { m_onLogin = std::move(callback); }
    void setControlCloseCallback(ClientCallback callback) { m_onControlClose = std::move(callback); }
    void setControlErrorCallback(ClientCallback callback) { m_onControlError = std::move(callback); }
    void setDataErrorCallback(ClientCallback callback) { m_onDataError = std::move(callback); }
    void setStoreBeginCallback(ClientCallback callback) { m_onStoreBegin = std::move(callback); }
    void setStoreEndCallback(ClientCallback callback) { m_onStoreEnd = std::move(callback); }
    void setDataReceivedCallback(DataCallback callback) { m_onData = std::move(callback); }

    /// Before the start.
    void setPatience(const Patience& patience) { m_patience = patience; }
    /// In bytes; likewise. Longer ones are cut.
    void setLargestFile(std::size_t size) { m_largestFile = size; }

    /// 0 when the server listens on that address, -1 when it can't. `ipv6` is 1 for an IPv6 address.
    int start(const std::string& address, int port, int ipv6);
    /// Not from a callback.
    void stop();

    // Any thread
    bool isRunning() const { return m_running; }
    bool hasClients() const { return m_clientCount > 0; }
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
        int commandCount = 0;   // before the sign-in
        bool isStoring = false; // wants to send a file

        /// Both sides are there. Commands wait until the file is complete.
        bool isReceivingFile() const { return isStoring && data >= 0; }
        std::size_t fileSize = 0; // of what has come
        std::chrono::steady_clock::time_point lastHeard = std::chrono::steady_clock::now();
    };

    enum class FileEnd { WHOLE, TOO_LONG, BROKEN };

    // The loop's thread

    void acceptControl(int client);
    void makeRoomForStrangers();
    void receiveCommands(int client, const std::string& bytes);
    /// The connection may be gone afterwards.
    void handleCommands(int client);
    std::string answer(int client, const std::string& word, const std::string& argument);
    std::string logIn(int client, const std::string& password);
    std::string openPassive(int client);

    void acceptData(int client, int data);
    void receiveFileWhenReady(int client);
    void receiveFile(int client, const std::string& bytes, int count);
    void endFile(int client, FileEnd end);

    void dropSilent();
    bool isSilent(const Connection& connection) const;
    void onControlEnd(int client, const ClientCallback& callback);
    void drop(int client, const ClientCallback& callback);

    LoginCallback m_onLogin;
    ClientCallback m_onControlClose;
    ClientCallback m_onControlError;
    ClientCallback m_onDataError;
    ClientCallback m_onStoreBegin;
    ClientCallback m_onStoreEnd;
    DataCallback m_onData;

    Patience m_patience;
    std::size_t m_largestFile = 1 << 30;

    std::atomic<bool> m_running = false;
    std::atomic<std::size_t> m_clientCount = 0;
    mutable std::mutex m_addressMutex;
    std::string m_address; // guarded by m_addressMutex
    int m_family = 0;

    std::map<int, Connection> m_connections; // by control socket; the loop's thread alone, while it runs
    SocketDelegate m_loop;
};
