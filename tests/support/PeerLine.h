#pragma once

#include "tests/support/DatagramPort.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <random>
#include <string>
#include <thread>

/// The only way between a viewer and a camera on this machine, and their rendezvous server in one: each takes this
/// address for the other's. Streams suffer on it, the same way in every run.
class PeerLine {
public:
    struct Faults {
        double lost = 0; // shares of the datagrams
        double doubled = 0;
        double swapped = 0; // with the next
    };

    static constexpr const char* HOST = "127.0.0.1";
    static constexpr std::uint16_t PORT = 9000;
    static constexpr int VIEWER_ID = 100;
    static constexpr int CAMERA_ID = 101;

    explicit PeerLine(const Faults& faults) : m_faults(faults), m_thread([this] { run(); }) {}

    ~PeerLine() {
        m_running = false;
        m_thread.join();
    }

private:
    void run() {
        while (m_running) {
            PeerAddress sender;
            const std::string bytes = m_port.receive(20, &sender);
            if (bytes.size() >= PEER_HEADER_SIZE)
                handle(bytes, sender);
        }
    }

    void handle(const std::string& bytes, const PeerAddress& sender) {
        const auto type = static_cast<PeerMessage>(bytes[0]);
        if (type == PeerMessage::REGISTER) {
            const auto role = static_cast<std::size_t>(bytes[9] != 0);
            m_clients[role] = sender;
            // The address (4), the port (2) and the cone NAT flag count up to the 16th byte.
            m_port.send(peerMessage(PeerMessage::REGISTERED, 0, VIEWER_ID + static_cast<int>(role), 0x7F000001, -1),
                        sender);
        } else if (type == PeerMessage::CONNECT) {
            m_port.send(peerMessage(PeerMessage::REMOTE_READY, readInt32(bytes, 9), VIEWER_ID), sender);
        } else if (type >= PeerMessage::DATA_REQUEST && type != PeerMessage::SIGN_OFF) {
            carry(bytes, m_clients[sender.port == m_clients[0].port ? 1 : 0]);
        }
    }

    void carry(const std::string& bytes, const PeerAddress& target) {
        const double fate = std::uniform_real_distribution<>()(m_random);
        const bool isRequest = static_cast<PeerMessage>(bytes[0]) == PeerMessage::DATA_REQUEST; // nobody repeats it
        if (!isRequest && fate < m_faults.lost)
            return;
        if (m_heldBack.empty() && fate > 1 - m_faults.swapped) {
            m_heldBack = bytes;
            m_heldBackTarget = target;
            return;
        }
        m_port.send(bytes, target);
        if (fate < m_faults.lost + m_faults.doubled)
            m_port.send(bytes, target);
        if (!m_heldBack.empty())
            m_port.send(std::exchange(m_heldBack, {}), m_heldBackTarget);
    }

    const Faults m_faults;
    const DatagramPort m_port{HOST, PORT};
    std::array<PeerAddress, 2> m_clients; // viewer, camera
    std::mt19937 m_random{7};
    std::string m_heldBack;
    PeerAddress m_heldBackTarget;
    std::atomic<bool> m_running = true;
    std::thread m_thread;
};
