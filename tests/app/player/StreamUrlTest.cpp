#include "app/player/StreamUrl.h"

#include "app/net/account/AccountRecords.h"

#include <gtest/gtest.h>

TEST(StreamUrlTest, LeadsToTheCameraFromInsideItsNetworkAndFromOutside) {
    const struct {
        std::string username;
        std::string password;
        std::string parameters;
        std::string localAddress;
        std::string url;
    } cases[] = {
        {"u", "p", R"({"videoAddress":"live/ch0","cameraIP":"192.168.1.20","cameraPort":555})", "192.168.1.7",
         "rtsp://u:p@192.168.1.20:555/live/ch0"},
        {"u", "p", R"({"videoAddress":"live/ch0","cameraIP":"192.168.1.20","cameraPort":555})", "192.168.2.7",
         "rtsp://u:p@203.0.113.5:8554/live/ch0"},
        {"u", "p", R"({"videoAddress":"/live","cameraIP":"192.168.1.20","video_protocol":"http"})", "192.168.1.7",
         "http://u:p@192.168.1.20:8554/live"},
        {"u", "", R"({"videoAddress":"/live"})", "", "rtsp://203.0.113.5:8554/live"},
        {"a b", "p@s/:w%", "", "", "rtsp://a%20b:p%40s%2F%3Aw%25@203.0.113.5:8554/"},
    };
    CameraRecord camera;
    camera.ipAddress = "203.0.113.5";
    camera.rtspPort = 8554;
    for (const auto& [username, password, parameters, localAddress, url] : cases) {
        camera.username = username;
        camera.password = password;
        camera.parameters = CameraParameters(parameters);
        EXPECT_EQ(streamUrl(camera, localAddress), url);
    }
}
