#include "app/net/ipcamera/OnvifMessages.h"

#include "app/foundation/RandomIds.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/PeerMessage.h"
#include "app/net/ipcamera/XmlScanner.h"
#include "engine/core/Base64.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <ctime>
#include <openssl/sha.h>
#include <random>

namespace {

constexpr auto NOWHERE = std::string_view::npos;

#define SOAP_ENVELOPE "http://www.w3.org/2003/05/soap-envelope"
#define SCHEMA "http://www.w3.org/2001/XMLSchema"
#define ADDRESSING "http://www.w3.org/2005/08/addressing"
#define OLD_ADDRESSING "http://schemas.xmlsoap.org/ws/2004/08/addressing"
#define WS_DISCOVERY "http://schemas.xmlsoap.org/ws/2005/04/discovery"
#define WS_SECURITY "http://docs.oasis-open.org/wss/2004/01/oasis-200401-wss-"
#define ONVIF "http://www.onvif.org/ver10/"

constexpr char DEFAULT_MEDIA_SERVICE[] = "/onvif/device_service";

std::string newMessageId() {
    return "urn:uuid:" + makeUuidV4();
}

std::string getTimeText() {
    const std::time_t now = std::time(nullptr);
    std::tm time{};
    gmtime_r(&now, &time);
    char text[40];
    std::strftime(text, sizeof text, "%Y-%m-%dT%H:%M:%S.123Z", &time);
    return text;
}

std::string createRequest(const std::string& security, const std::string& content) {
    const std::string body =
        "<s:Body xmlns:xsi=\"" SCHEMA "-instance\" xmlns:xsd=\"" SCHEMA "\">" + content + "</s:Body></s:Envelope>";
    if (security.empty())
        return "<s:Envelope xmlns:s=\"" SOAP_ENVELOPE "\">" + body;
    return "<s:Envelope xmlns:s=\"" SOAP_ENVELOPE "\" xmlns:a=\"" ADDRESSING "\"><s:Header><a:MessageID>" +
           newMessageId() + "</a:MessageID><a:ReplyTo><a:Address>" ADDRESSING "/anonymous</a:Address></a:ReplyTo>" +
           security + "</s:Header>" + body;
}

} // namespace

// Discovery

std::string createProbe() {
    return "<Envelope xmlns=\"" SOAP_ENVELOPE "\" xmlns:dn=\"" ONVIF "network/wsdl\"><Header>"
           "<wsa:MessageID xmlns:wsa=\"" OLD_ADDRESSING "\">" +
           newMessageId() +
           "</wsa:MessageID>"
           "<wsa:To xmlns:wsa=\"" OLD_ADDRESSING "\">urn:schemas-xmlsoap-org:ws:2005:04:discovery</wsa:To>"
           "<wsa:Action xmlns:wsa=\"" OLD_ADDRESSING "\">" WS_DISCOVERY "/Probe</wsa:Action></Header>"
           "<Body><Probe xmlns=\"" WS_DISCOVERY "\" xmlns:xsd=\"" SCHEMA "\" xmlns:xsi=\"" SCHEMA "-instance\">"
           "<Types>dn:NetworkVideoTransmitter</Types><Scopes /></Probe></Body></Envelope>";
}

std::optional<OnvifDeviceAddress> readProbeMatch(std::string_view datagram) {
    if (!skipPast(datagram, "XAddrs") || !skipPast(datagram, ">"))
        return std::nullopt;
    const std::string addresses = decodeXml(datagram.substr(0, datagram.find("</")));
    std::string_view rest = addresses;
    std::optional<OnvifDeviceAddress> named;
    for (std::size_t start = rest.find("http://"); start != NOWHERE; start = rest.find("http://")) {
        rest.remove_prefix(start);
        const auto url = splitUrl(rest);
        rest.remove_prefix(1);
        if (!url || url->host.starts_with('['))
            continue;
        const OnvifDeviceAddress address = {url->host, url->port, url->path};
        if (parseIPv4(url->host) != 0)
            return address;
        if (!named)
            named = address;
    }
    return named;
}

// Requests

std::string onvifMakeSecurityHeader(const std::string& username, const std::string& password) {
    const std::string nonce = std::to_string(std::random_device()() & 0x7FFFFFFF);
    const std::string created = getTimeText();
    const std::string secret = nonce + created + password;
    std::array<unsigned char, SHA_DIGEST_LENGTH> digest;
    SHA1(reinterpret_cast<const unsigned char*>(secret.data()), secret.size(), digest.data());

    return "<Security s:mustUnderstand=\"1\" xmlns=\"" WS_SECURITY "wssecurity-secext-1.0.xsd\"><UsernameToken>"
           "<Username>" +
           encodeXml(username) +
           "</Username><Password Type=\"" WS_SECURITY "username-token-profile-1.0#PasswordDigest\">" +
           engine::base64Encode({reinterpret_cast<const char*>(digest.data()), digest.size()}) +
           "</Password><Nonce EncodingType=\"" WS_SECURITY "soap-message-security-1.0#Base64Binary\">" +
           engine::base64Encode(nonce) + "</Nonce><Created xmlns=\"" WS_SECURITY "wssecurity-utility-1.0.xsd\">" +
           created + "</Created></UsernameToken></Security>";
}

std::string createGetCapabilities(const std::string& security) {
    return createRequest(security, "<GetCapabilities xmlns=\"" ONVIF "device/wsdl\"><Category>All</Category>"
                                   "</GetCapabilities>");
}

std::string createGetProfiles(const std::string& security) {
    return createRequest(security, "<GetProfiles xmlns=\"" ONVIF "media/wsdl\"></GetProfiles>");
}

std::string createGetStreamUri(const std::string& security, const std::string& profileToken) {
    return createRequest(security, "<GetStreamUri xmlns=\"" ONVIF "media/wsdl\"><StreamSetup>"
                                   "<Stream xmlns=\"" ONVIF "schema\">RTP-Unicast</Stream>"
                                   "<Transport xmlns=\"" ONVIF "schema\"><Protocol>RTSP</Protocol></Transport>"
                                   "</StreamSetup><ProfileToken>" +
                                       profileToken + "</ProfileToken></GetStreamUri>");
}

std::string createGetSnapshotUri(const std::string& security, const std::string& profileToken) {
    return createRequest(security, "<GetSnapshotUri xmlns=\"" ONVIF "media/wsdl\"><ProfileToken>" + profileToken +
                                       "</ProfileToken></GetSnapshotUri>");
}

// Replies

bool isSignInRefused(std::string_view reply) {
    const std::string_view status = reply.substr(0, reply.find('\n'));
    return status.find(" 401") != NOWHERE || reply.find(":NotAuthorized") != NOWHERE ||
           reply.find(":FailedAuthentication") != NOWHERE;
}

std::string readMediaServicePath(std::string_view capabilities) {
    if (!skipPast(capabilities, ":Media>") || !skipPast(capabilities, ":XAddr>"))
        return DEFAULT_MEDIA_SERVICE;
    const auto url = splitUrl(decodeXml(capabilities.substr(0, capabilities.find("</"))));
    return url ? url->path : DEFAULT_MEDIA_SERVICE;
}

std::optional<std::string> readProfileToken(std::string_view profiles) {
    const auto elements = xmlGetElements(profiles, "Profiles");
    if (elements.empty())
        return std::nullopt;
    const auto token = elements.front().attributes.find("token");
    return token == elements.front().attributes.end() ? std::string() : token->second;
}

std::optional<UrlParts> readUri(std::string_view reply) {
    const auto elements = xmlGetElements(reply, "Uri");
    return elements.empty() ? std::nullopt : splitUrl(decodeXml(elements.front().text));
}
