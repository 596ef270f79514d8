#pragma once

#include <atomic>
#include <functional>
#include <mutex>
#include <string>
#include <utility>

/// Takes the clips of IP cameras in the local network while this phone is their hub. The callbacks are set before the
/// start and called on the server's thread, with the id of the control connection first.
class FtpServer {
public:
    using ClientCallback = std::function<void(int client)>;
    using LoginCallback = std::function<void(int client, const std::string& user, const std::string& password)>;
    using StoreBeginCallback = std::function<void(int client, const std::string& fileName)>;
    using DataCallback = std::function<void(int client, const std::string& bytes, int count)>;

    virtual ~FtpServer() = default;

    void setLoginCallback(LoginCallback callback) { m_onLogin = std::move(callback); }
    void setControlCloseCallback(ClientCallback callback) { m_onControlClose = std::move(callback); }
    void setControlErrorCallback(ClientCallback callback) { m_onControlError = std::move(callback); }
    void setDataErrorCallback(ClientCallback callback) { m_onDataError = std::move(callback); }
    void setStoreBeginCallback(StoreBeginCallback callback) { m_onStoreBegin = std::move(callback); }
    void setStoreEndCallback(ClientCallback callback) { m_onStoreEnd = std::move(callback); }
    void setDataReceivedCallback(DataCallback callback) { m_onData = std::move(callback); }

    /// 0 when the server listens on that address, -1 when it can't. `ipv6` is 1 for an IPv6 address.
    virtual int start(const std::string& address, int port, int ipv6);
    virtual void stop();

    // Any thread
    bool isRunning() const { return m_running; }
    /// The address of the last start.
    std::string getAddress() const;

protected:
    LoginCallback m_onLogin;
    ClientCallback m_onControlClose;
    ClientCallback m_onControlError;
    ClientCallback m_onDataError;
    StoreBeginCallback m_onStoreBegin;
    ClientCallback m_onStoreEnd;
    DataCallback m_onData;

    std::atomic<bool> m_running = false;
    mutable std::mutex m_addressMutex;
    std::string m_address; // guarded by m_addressMutex
};
