#include "app/net/UPnPClient.h"

#include "app/foundation/StringHelpers.h"
#include "app/net/HttpExchange.h"
#include "app/net/PeerMessage.h"
#include "app/net/UdpSocket.h"
#include "app/net/ipcamera/XmlScanner.h"

#include <algorithm>
#include <cctype>
#include <cerrno>
#include <charconv>
#include <cstdio>
#include <cstring>
#include <netinet/in.h>
#include <poll.h>
#include <string_view>
#include <sys/socket.h>
#include <utility>

using namespace std::chrono;

namespace {

constexpr milliseconds LONGEST_WAIT = seconds(5);

/// Of all mappings together. A gateway that never comes to an end mustn't fill the memory.
constexpr std::size_t MOST_TEXT = 1'000'000;

constexpr char GROUP_HOST[] = "239.255.255.250";
constexpr std::uint16_t GROUP_PORT = 1900;
constexpr int GROUP_HOPS = 4;

constexpr char SEARCH[] = "M-SEARCH * HTTP/1.1\r\n"
                          "HOST: 239.255.255.250:1900\r\n"
                          "MAN: \"ssdp:discover\"\r\n"
                          "MX: 30\r\n"
                          "ST: urn:schemas-upnp-org:device:InternetGatewayDevice:1\r\n"
                          "\r\n";

constexpr char SERVICE[] = "urn:schemas-upnp-org:service:WANIPConnection:"; // and its version

// Texts

template <class Number>
bool readNumber(std::string_view text, Number& number) {
    return std::from_chars(text.data(), text.data() + text.size(), number).ec == std::errc();
}

std::string element(const std::string& name, const std::string& value) {
    return "<" + name + ">" + encodeXml(value) + "</" + name + ">";
}

std::string getXmlValue(std::string_view text, const std::string& name) {
    std::string value;
    if (skipPast(text, "<" + name + ">"))
        skipPast(text, "</" + name + ">", &value);
    return value;
}

UPnPPortMapping parsePortMappingEntry(const std::string& reply) {
    return {.internalClient = getXmlValue(reply, "NewInternalClient"),
            .internalPort = getXmlValue(reply, "NewInternalPort"),
            .externalPort = getXmlValue(reply, "NewExternalPort"),
            .protocol = getXmlValue(reply, "NewProtocol"),
            .description = getXmlValue(reply, "NewPortMappingDescription")};
}

/// Whether it can stand in a request's first line without ending it.
bool isRequestTarget(std::string_view text) {
    return !text.empty() && std::ranges::all_of(text, [](unsigned char each) { return each > ' ' && each != 0x7F; });
}

void logError(const char* what) {
    std::printf("%s%s\n", what, std::strerror(errno));
}

} // namespace

UPnPClient::UPnPClient(milliseconds limit, std::stop_token stop)
    : m_end(steady_clock::now() + limit),
      m_cancel(std::move(stop)) {}

int UPnPClient::getNextWait() const {
    const auto left = duration_cast<milliseconds>(m_end - steady_clock::now());
    return static_cast<int>(std::clamp(left, milliseconds(0), LONGEST_WAIT).count());
}

// Discovery

int UPnPClient::discover() {
    PeerAddress gateway;
    const std::string response = searchGateway(gateway);
    std::string_view rest = response;
    rest.remove_prefix(std::min(toLower(response).find("location"), response.size()));
    std::string host;
    std::string port;
    std::string path;
    if (!skipPast(rest, "//") || !skipPast(rest, ":", &host) || !skipPast(rest, "/", &port) ||
        !skipPast(rest, "\r\n", &path) || !readNumber(port, m_port))
        return -1;
    // Anybody in the network may answer, and mustn't choose whom this program talks to.
    if (gateway.host == 0 || parseIPv4(host) != gateway.host || !isRequestTarget("/" + path))
        return -1;
    m_host = host;

    const std::string description = httpGet("/" + path);
    std::string_view services = description;
    const bool isFound = skipPast(services, SERVICE) && skipPast(services, "<controlURL>") &&
                         skipPast(services, "</controlURL>", &m_controlUrl) && isRequestTarget(m_controlUrl);
    return isFound ? 0 : -1;
}

std::string UPnPClient::searchGateway(PeerAddress& sender) const {
    const std::shared_ptr<UdpSocket> socket = UdpSocket::open(0);
    if (!socket)
        return {};
    const PeerAddress group = {parseIPv4(GROUP_HOST), GROUP_PORT};
    const int descriptor = socket->getDescriptor();
    if (!socket->join(group)) {
        logError("err5 : ");
        return {};
    }
    if (setsockopt(descriptor, IPPROTO_IP, IP_MULTICAST_TTL, &GROUP_HOPS, sizeof GROUP_HOPS) != 0) {
        logError("err6 : ");
        return {};
    }
    if (!socket->send(SEARCH, {}, {}, group)) {
        logError("err7 : ");
        return {};
    }

    char response[2048];
    std::size_t size = 0;
    if (!m_cancel.waitFor(descriptor, POLLIN, getNextWait()))
        return {};
    if (socket->receive(response, sizeof response, size, sender) != UdpSocket::Status::RECEIVED) {
        logError("err8 : ");
        return {};
    }
    std::printf("MSearchRespone : %.*s\n", static_cast<int>(size), response);
    return {response, size};
}

std::string UPnPClient::httpGet(const std::string& path) const {
    return exchange("GET " + path + " HTTP/1.1\r\nHOST: " + m_host + ":" + std::to_string(m_port) + "\r\n\r\n");
}

// Actions

std::string UPnPClient::getExternalIPAddress() {
    const std::string reply = sendAction("GetExternalIPAddress", "");
    return isHttpSuccess(reply) ? getXmlValue(reply, "NewExternalIPAddress") : std::string();
}

int UPnPClient::addPortMapping(const UPnPPortMapping& mapping) {
    const std::string reply =
        sendAction("AddPortMapping",
                   element("NewRemoteHost", "") + element("NewExternalPort", mapping.externalPort) +
                       element("NewProtocol", mapping.protocol) + element("NewInternalPort", mapping.internalPort) +
                       element("NewInternalClient", mapping.internalClient) + element("NewEnabled", "1") +
                       element("NewLeaseDuration", "0") + element("NewPortMappingDescription", mapping.description));
    return isHttpSuccess(reply) ? 0 : -1;
}

UPnPPortMapping UPnPClient::getGenericPortMappingEntry(unsigned index, bool* found) {
    const std::string reply =
        sendAction("GetGenericPortMappingEntry", element("NewPortMappingIndex", std::to_string(index)));
    *found = isHttpSuccess(reply);
    return *found ? parsePortMappingEntry(reply) : UPnPPortMapping();
}

bool UPnPClient::forward(const UPnPPortMapping& mapping) {
    if (addPortMapping(mapping) != 0)
        return false;
    const std::list<UPnPPortMapping> kept = getPortMappingList();
    return std::any_of(kept.begin(), kept.end(),
                       [&mapping](const auto& each) { return each.externalPort == mapping.externalPort; });
}

std::list<UPnPPortMapping> UPnPClient::getPortMappingList() {
    std::list<UPnPPortMapping> mappings;
    std::size_t size = 0;
    for (unsigned index = 0; size < MOST_TEXT; ++index) {
        bool found = false;
        UPnPPortMapping mapping = getGenericPortMappingEntry(index, &found);
        if (!found)
            break;
        size += sizeof mapping + mapping.internalClient.size() + mapping.internalPort.size() +
                mapping.externalPort.size() + mapping.protocol.size() + mapping.description.size();
        mappings.push_back(std::move(mapping));
    }
    return mappings;
}

std::string UPnPClient::sendAction(const std::string& action, const std::string& arguments) const {
    const std::string service = SERVICE + std::string("1");
    const std::string body = "<?xml version=\"1.0\"?>"
                             "<s:Envelope xmlns:s=\"http://schemas.xmlsoap.org/soap/envelope/\""
                             " s:encodingStyle=\"http://schemas.xmlsoap.org/soap/encoding/\"><s:Body>"
                             "<u:" +
                             action + " xmlns:u=\"" + service + "\">" + arguments + "</u:" + action +
                             "></s:Body></s:Envelope>";
    std::string request;
    for (const std::string& line : {
             "POST " + m_controlUrl + " HTTP/1.1",
             "Host: " + m_host + ":" + std::to_string(m_port),
             std::string("User-Agent: UPnP/1.1"),
             "Content-Length: " + std::to_string(body.size()),
             std::string("Content-Type: text/xml"),
             "SOAPAction: \"" + service + "#" + action + "\"",
             std::string("Connection: Close"),
             std::string("Cache-Control: no-cache"),
             std::string("Pragma: no-cache"),
             std::string(),
         })
        request += line + "\r\n";
    return exchange(request + body);
}

std::string UPnPClient::exchange(const std::string& request) const {
    return exchangeHttp(m_host, m_port, request, steady_clock::now() + milliseconds(getNextWait()), m_cancel);
}
