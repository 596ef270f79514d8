#pragma once

#include "app/net/WakeEvent.h"
#include "app/net/hub/FtpClips.h"
#include "app/net/hub/FtpServer.h"

#include <atomic>
#include <memory>
#include <string>
#include <thread>
#include <utility>

/// Keeps the hub's FTP server on the address of the server connection, tells the service where it is, and has the clips
/// that arrive there made into recordings. Main thread; the work goes on in a thread of its own.
class HubFileIntake {
public:
    explicit HubFileIntake(std::string directory);
    ~HubFileIntake();

    FtpServer* getServer() const { return m_server.get(); }
    /// Takes a server that hasn't been started yet; that happens here. Null ends the intake.
    void setServer(std::unique_ptr<FtpServer> server);

private:
    void bindCallbacks();
    void run();
    void tick();
    void keepServerReachable();
    /// On the usual port if it can be had.
    bool startServer(const std::string& address);
    void announce(const std::string& url);
    void makeRecordings();

    FtpClips m_clips;
    std::unique_ptr<FtpServer> m_server; // replaced only while the thread doesn't run

    // The thread's own
    int m_port = 0; // where the server listens
    std::string m_announcedUrl;
    std::pair<int, int> m_announcedFor; // that hub, on that connection

    std::atomic<bool> m_running = false;
    WakeEvent m_wake; // the end
    std::thread m_thread;
};
