#include "app/net/account/CameraParameters.h"

#include "app/foundation/JsonHelpers.h"

#include <gtest/gtest.h>

TEST(CameraParameters, ChangeOnlyWhatIsAssigned) {
    CameraParameters parameters(R"({"telnet": {"port": "23"}, "alarm_mode": "3", "is_live": true, "flash_light": 1,
        "recording_type": "Continuous", "onvifPort": "8000", "backVideoSizes": null, "has_audio": 0})");
    parameters.hasAudio = true;
    parameters.isFlipped = true;
    parameters.frontVideo.sizes = std::vector<std::string>();
    const CameraParameters copy = parameters;
    EXPECT_EQ(stringToJson(copy.toText()), stringToJson(R"({"telnet": {"port": "23"}, "alarm_mode": "3",
        "is_live": true, "flash_light": 1, "recording_type": "Continuous", "onvifPort": "8000", "backVideoSizes": null,
        "has_audio": 1, "IsOvertrunCamera": true, "frontVideoSizes": []})"));
}

TEST(CameraParameters, ReadWhateverTheTextHolds) {
    for (const char* text : {"", "?", "[1]", "{", R"({"is_live": "1", "alarm_mode": [3], "serial_number": {}})"}) {
        const CameraParameters parameters((std::string(text)));
        EXPECT_FALSE(parameters.isLive) << text;
        EXPECT_TRUE(parameters.detectsMotion) << text;
        EXPECT_EQ(parameters.alarmMode, 0) << text;
        EXPECT_EQ(parameters.serialNumber.get(), "") << text;
    }
    const CameraParameters odd(R"({"is_live": true, "motion_detect": "1", "cameraVideoSizes": [640, "1280:720"],
        "serial_number": 17})");
    EXPECT_TRUE(odd.isLive);
    EXPECT_FALSE(odd.detectsMotion);
    EXPECT_EQ(odd.serialNumber.get(), "17");
    EXPECT_EQ(odd.ownVideo.sizes.get(), (std::vector<std::string>{"640", "1280:720"}));
}
