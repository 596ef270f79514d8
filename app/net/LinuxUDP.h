#pragma once

#include "app/net/FrameFormat.h"
#include "app/net/WakeEvent.h"

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>

/// Talks with cameras and TV boxes in the local network while they are added or bound. They hear each other by
/// broadcast, or in an IPv6 network by its group of all nodes.
///
///   FF | encryption | command | type | body length (4, big-endian) | body
///
/// Any thread may send. The sockets are opened, and opened anew after an error, by the receive thread.
class LinuxUDP {
public:
    struct Frame {
        int command = 0;
        int type = 0;
        FrameEncryption encryption = FRAME_PLAIN; // as it travelled
        std::string body;                         // decrypted, with the zeros that filled the last block
        std::string sender;                       // address without port
    };
    using FrameHandler = std::function<void(const Frame&)>;

    /// `onFrame` is called on the receive thread. Encrypted bodies are opened with the key in `privateKeyPath`.
    LinuxUDP(std::string privateKeyPath, FrameHandler onFrame);
    ~LinuxUDP();

    void start();
    /// Ends the receive thread; it may be busy with a frame.
    void stop();

    /// Changes over to IPv6, or back.
    void useIPv6(bool ipv6);
    void closeSockets();

    // A body with FRAME_RSA must come encrypted for its receiver. False when the frame can't be sent.

    bool sendToGroup(int command, int type, FrameEncryption encryption, const std::string& body);
    /// In an IPv6 network all devices get it.
    bool sendTo(int command, int type, FrameEncryption encryption, const std::string& body, const std::string& address);

private:
    struct Sockets;

    std::shared_ptr<const Sockets> getSockets() const;
    std::shared_ptr<const Sockets> openSockets();
    void runReceiving();
    void receive(const Sockets& sockets);
    void takeFrames(std::string_view datagram, const std::string& sender) const;

    const std::string m_privateKeyPath;
    const FrameHandler m_onFrame;

    mutable std::mutex m_mutex;
    std::shared_ptr<const Sockets> m_sockets; // guarded by m_mutex, as is the next; whoever uses it last closes it
    bool m_ipv6 = false;

    std::atomic<bool> m_canSend = true; // as far as the last frame tells

    WakeEvent m_wake; // the sockets were closed, or the end
    std::atomic<bool> m_running = false;
    std::thread m_thread;
};
