#pragma once

#include "tests/support/DatagramPort.h"
#include "tests/support/HttpServer.h"

#include <atomic>
#include <string>
#include <thread>
#include <utility>
#include <vector>

/// The router of a test's local network (see LocalNetwork). Keeps the ports that it is asked to forward.
class UPnPGateway {
public:
    UPnPGateway() : m_searches([this] { answerSearches(); }) {}
    ~UPnPGateway() {
        m_isClosing = true;
        m_searches.join();
    }

    /// External ports.
    std::vector<std::string> ports() const {
        const std::lock_guard lock(m_mutex);
        return m_ports;
    }
    std::vector<std::string> requests() const { return m_server.requests(); }

    struct Manner {
        bool answersSearches = true;
        bool answersActions = true;
        bool acceptsMappings = true;
        bool keepsMappings = true;
        std::string location = ""; // in place of its own
        bool isElsewhere = false;  // answers searches from another address than its own
    };
    void behave(const Manner& manner) {
        const std::lock_guard lock(m_mutex);
        m_manner = manner;
    }

private:
    void answerSearches() {
        while (!m_isClosing) {
            PeerAddress client;
            const bool isSearch = m_group.receive(50, &client).rfind("M-SEARCH * HTTP/1.1\r\n", 0) == 0;
            const std::lock_guard lock(m_mutex);
            if (isSearch && m_manner.answersSearches)
                (m_manner.isElsewhere ? m_group : m_port)
                    .send("HTTP/1.1 200 OK\r\nST: urn:schemas-upnp-org:device:InternetGatewayDevice:1\r\nLOCATION: " +
                              (m_manner.location.empty() ? m_server.url("/root.xml") : m_manner.location) + "\r\n\r\n",
                          client);
        }
    }

    std::string answer(const std::string& request) {
        if (request.rfind("GET /root.xml ", 0) == 0)
            return reply("200 OK", "<serviceType>urn:schemas-upnp-org:service:Layer3Forwarding:1</serviceType>"
                                   "<controlURL>/other</controlURL>"
                                   "<serviceType>urn:schemas-upnp-org:service:WANIPConnection:1</serviceType>"
                                   "<controlURL>/control</controlURL>");
        const std::lock_guard lock(m_mutex);
        if (request.rfind("POST /control ", 0) != 0 || !m_manner.answersActions)
            return "";
        if (request.find("#GetExternalIPAddress\"") != std::string::npos)
            return reply("200 OK", "<NewExternalIPAddress>203.0.113.9</NewExternalIPAddress>");
        if (request.find("#AddPortMapping\"") != std::string::npos) {
            if (!m_manner.acceptsMappings)
                return reply("500 Internal Server Error", "");
            if (m_manner.keepsMappings)
                m_ports.push_back(value(request, "NewExternalPort"));
            return reply("200 OK", "");
        }
        const std::size_t index = std::stoul("0" + value(request, "NewPortMappingIndex"));
        if (index >= m_ports.size())
            return reply("500 Internal Server Error", "");
        return reply("200 OK",
                     "<NewExternalPort>" + m_ports[index] + "</NewExternalPort><NewProtocol>TCP</NewProtocol>");
    }

    static std::string reply(const std::string& status, const std::string& body) {
        return "HTTP/1.1 " + status + "\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
    }
    static std::string value(const std::string& text, const std::string& element) {
        const std::size_t begin = text.find("<" + element + ">") + element.size() + 2;
        return text.substr(begin, text.find("</", begin) - begin);
    }

    mutable std::mutex m_mutex;
    std::vector<std::string> m_ports; // guarded by m_mutex, as is the next
    Manner m_manner;
    HttpServer m_server{[this](const std::string& request, const HttpServer::Write&) { return answer(request); }};
    const DatagramPort m_port; // where the server is
    const DatagramPort m_group{"239.255.255.250", 1900};
    std::atomic<bool> m_isClosing = false;
    std::thread m_searches;
};
