#include "app/net/UPnPClient.h"

#include "tests/support/LocalNetwork.h"
#include "tests/support/UPnPGateway.h"

#include <gmock/gmock.h>

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

class UPnPClientTest : public testing::Test {
protected:
    const LocalNetwork m_network;
    UPnPGateway m_gateway;
    UPnPClient m_client;
};

TEST_F(UPnPClientTest, ForwardsAPort) {
    ASSERT_EQ(m_client.discover(), 0);
    EXPECT_EQ(m_client.getExternalIPAddress(), "203.0.113.9");
    EXPECT_THAT(m_client.getPortMappingList(), IsEmpty());
    EXPECT_EQ(m_client.addPortMapping({"10.9.0.2", "554", "10554", "TCP", "Porch"}), 0);
    EXPECT_EQ(m_client.addPortMapping({"10.9.0.2", "80", "10080", "TCP", ""}), 0);
    const auto mappings = m_client.getPortMappingList();
    ASSERT_EQ(mappings.size(), 2U);
    EXPECT_EQ(mappings.back().externalPort, "10080");
    EXPECT_EQ(mappings.back().protocol, "TCP");
    EXPECT_EQ(mappings.back().internalPort, ""); // this gateway leaves it out
}

TEST_F(UPnPClientTest, WritesWhatUsersTypeAsText) {
    ASSERT_EQ(m_client.discover(), 0);
    EXPECT_EQ(m_client.addPortMapping({"1</NewInternalClient>", "5&4", "\"1'", "TCP", ""}), 0);
    const std::string request = m_gateway.requests().back();
    const std::string body = request.substr(request.find("\r\n\r\n") + 4);
    EXPECT_EQ(body, "<?xml version=\"1.0\"?><s:Envelope xmlns:s=\"http://schemas.xmlsoap.org/soap/envelope/\""
                    " s:encodingStyle=\"http://schemas.xmlsoap.org/soap/encoding/\"><s:Body><u:AddPortMapping"
                    " xmlns:u=\"urn:schemas-upnp-org:service:WANIPConnection:1\"><NewRemoteHost></NewRemoteHost>"
                    "<NewExternalPort>&quot;1&apos;</NewExternalPort><NewProtocol>TCP</NewProtocol>"
                    "<NewInternalPort>5&amp;4</NewInternalPort>"
                    "<NewInternalClient>1&lt;/NewInternalClient&gt;</NewInternalClient><NewEnabled>1</NewEnabled>"
                    "<NewLeaseDuration>0</NewLeaseDuration><NewPortMappingDescription></NewPortMappingDescription>"
                    "</u:AddPortMapping></s:Body></s:Envelope>");
    EXPECT_THAT(request, HasSubstr("\r\nContent-Length: " + std::to_string(body.size()) + "\r\n"));
    EXPECT_THAT(request,
                HasSubstr("\r\nSOAPAction: \"urn:schemas-upnp-org:service:WANIPConnection:1#AddPortMapping\"\r\n"));
}

TEST_F(UPnPClientTest, AGatewayMayRefuseOrSayNothing) {
    m_gateway.behave({.acceptsMappings = false});
    ASSERT_EQ(m_client.discover(), 0);
    EXPECT_NE(m_client.addPortMapping({"10.9.0.2", "554", "10554", "TCP", ""}), 0);
    m_gateway.behave({.answersActions = false});
    EXPECT_NE(m_client.addPortMapping({"10.9.0.2", "554", "10554", "TCP", ""}), 0);
    EXPECT_EQ(m_client.getExternalIPAddress(), "");
    EXPECT_THAT(m_client.getPortMappingList(), IsEmpty());
}

TEST_F(UPnPClientTest, OddAnswersAreNoGateway) {
    for (const char* location : {"nowhere", "http://10.9.0.1/root.xml", "http://router:80/root.xml",
                                 "http://10.9.0.1:port/root.xml", "http://10.9.0.1:9/root.xml"}) {
        m_gateway.behave({.location = location});
        EXPECT_NE(UPnPClient().discover(), 0) << location;
    }
}

TEST_F(UPnPClientTest, AFalseGatewaySendsNobodyElsewhere) {
    m_gateway.behave({.isElsewhere = true});
    EXPECT_NE(m_client.discover(), 0);
    EXPECT_THAT(m_gateway.requests(), IsEmpty());

    for (const char* url : {"/x HTTP/1.1\r\nHost: other\r\n\r\nDELETE /all", "/x\nY: z", ""}) {
        const HttpServer wily([url](const std::string&, const HttpServer::Write&) {
            const std::string body =
                "urn:schemas-upnp-org:service:WANIPConnection:1<controlURL>" + std::string(url) + "</controlURL>";
            return "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
        });
        m_gateway.behave({.location = wily.url("/root.xml")});
        EXPECT_NE(UPnPClient().discover(), 0) << url;
    }
}

TEST_F(UPnPClientTest, AnEndlessListFillsNoMemory) {
    const HttpServer endless([](const std::string& request, const HttpServer::Write&) {
        const std::string body =
            request.starts_with("GET ")
                ? "urn:schemas-upnp-org:service:WANIPConnection:1<controlURL>/x</controlURL>"
                : "<NewPortMappingDescription>" + std::string(100'000, 'x') + "</NewPortMappingDescription>";
        return "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
    });
    m_gateway.behave({.location = endless.url("/root.xml")});
    ASSERT_EQ(m_client.discover(), 0);
    EXPECT_LE(m_client.getPortMappingList().size(), 10U);
}

TEST_F(UPnPClientTest, GivesUpInTime) {
    m_gateway.behave({.answersSearches = false});
    const auto start = std::chrono::steady_clock::now();
    EXPECT_NE(UPnPClient(300ms).discover(), 0);
    EXPECT_LT(std::chrono::steady_clock::now() - start, 3s);
}

} // namespace
