#include "app/net/ipcamera/OnvifMessages.h"

#include "app/net/ipcamera/XmlScanner.h"

#include <gmock/gmock.h>

namespace {

std::string describe(const std::optional<UrlParts>& url) {
    return url ? url->scheme + "|" + url->host + "|" + url->port + "|" + url->path : "none";
}

TEST(OnvifMessagesTest, UnderstandsWhereACameraAnswers) {
    const std::pair<const char*, const char*> cases[] = {
        {"<d:XAddrs>http://10.0.0.4/onvif/device_service</d:XAddrs>", "10.0.0.4 80 /onvif/device_service"},
        {"<d:XAddrs>http://10.0.0.4:8899/x?a=1&amp;b=2</d:XAddrs>", "10.0.0.4 8899 /x?a=1&b=2"},
        {"<XAddrs xmlns=\"http://other/\">http://[fe80::4]/x https://10.0.0.5/x http://cam/x http://10.0.0.4</XAddrs>",
         "10.0.0.4 80 /"},
        {"<d:XAddrs>http://cam:81/x\nhttp://[fe80::4]/x</d:XAddrs>", "cam 81 /x"},
        {"<d:XAddrs>http://[fe80::4]/x</d:XAddrs>", "none"},
        {"<d:XAddrs>http://10.0.0.4/x&#13;&#10;Evil: yes</d:XAddrs>", "10.0.0.4 80 /x"},
        {"<d:XAddrs>http://", "none"},
        {"<d:XAddrs", "none"},
        {"", "none"},
    };
    for (const auto& [datagram, expected] : cases) {
        const auto device = readProbeMatch(datagram);
        EXPECT_EQ(device ? device->host + " " + device->port + " " + device->path : "none", expected) << datagram;
    }
}

TEST(OnvifMessagesTest, UnderstandsWhereThePictureIs) {
    const std::pair<const char*, const char*> cases[] = {
        {"rtsp://192.168.1.20:554/live/ch0", "rtsp|192.168.1.20|554|/live/ch0"},
        {"rtsp://192.168.1.20/live?ch=1&amp;sub=0", "rtsp|192.168.1.20|554|/live?ch=1&sub=0"},
        {"rtsp://admin:a@b:c@cam:8554", "rtsp|cam|8554|/"},
        {"https://cam/&#x6C;ive", "https|cam|443|/live"},
        {"rtsp://[fe80::4]:8554/live", "rtsp|[fe80::4]|8554|/live"},
        {"rtsp://:554/live", "none"},
        {"live", "none"},
    };
    for (const auto& [uri, expected] : cases)
        EXPECT_EQ(describe(readUri("<a><tt:Uri> " + std::string(uri) + "\t</tt:Uri></a>")), expected) << uri;
    EXPECT_EQ(describe(readUri("<Uri>rtsp://cam/live</Uri>")), "none");
    EXPECT_EQ(readMediaServicePath("<tt:Media><tt:XAddr>http://10.0.0.4/onvif/Media</tt:XAddr>"), "/onvif/Media");
    EXPECT_EQ(readMediaServicePath("<tt:Events>"), "/onvif/device_service");
}

TEST(OnvifMessagesTest, HandsTheProfileBackAsItCame) {
    const auto token = readProfileToken("<trt:Profiles fixed=\"true\" token=\" a&amp;1 \"><tt:Name>x</tt:Name>"
                                        "</trt:Profiles><trt:Profiles token=\"b\"></trt:Profiles>");
    EXPECT_EQ(token, "a&amp;1");
    EXPECT_NE(createGetStreamUri("", *token).find("<ProfileToken>a&amp;1</ProfileToken>"), std::string::npos);
    EXPECT_FALSE(readProfileToken("<trt:GetProfilesResponse></trt:GetProfilesResponse>"));
}

TEST(OnvifMessagesTest, WritesNamesAsText) {
    const std::string header = onvifMakeSecurityHeader("a</Username>&\"'", "secret");
    EXPECT_NE(header.find("<Username>a&lt;/Username&gt;&amp;&quot;&apos;</Username>"), std::string::npos);
    EXPECT_EQ(header.find("secret"), std::string::npos);
    EXPECT_THAT(header, testing::ContainsRegex("<Created [^>]*>20[0-9-]*T[0-9:]*\\.123Z</Created>"));
}

TEST(XmlScannerTest, ReadsWhatItCanOfDamagedText) {
    const auto elements =
        xmlGetElements("<a:b x = \"1\" x=\"2\" y='3' z=\"4\">t<</a:b><a:b/><a:b >\t u </a:b><a:b", "b");
    ASSERT_EQ(elements.size(), 2U);
    EXPECT_EQ(elements.front().attributes.at("x"), "1");
    EXPECT_EQ(elements.back().text, "u");
    EXPECT_EQ(decodeXml("&amp;lt; &#; &#x110000; &#8364; &nope; &"), "&lt; &#; &#x110000; € &nope; &");
}

} // namespace
