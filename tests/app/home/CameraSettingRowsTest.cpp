#include "app/home/CameraSettingRows.h"

#include "app/foundation/JsonHelpers.h"
#include "app/ui/BaseLayout.h"
#include "engine/ui/ListView.h"
#include "tests/support/ShellTest.h"

using namespace engine;

namespace {

class CameraSettingRowsTest : public ShellTest {
protected:
    CameraSettingRowsTest() {
        page->init();
        page->setContentSize(VisibleSize);
        list->setContentSize(VisibleSize);
        page->addChild(list);
        scene->addChild(page);
    }

    /// What a save without any touch makes of the parameters.
    MYJson::Value save(const std::string& parameters) {
        list->removeAllItems();
        CameraRecord camera;
        camera.type = OWN_CAMERA;
        camera.parameters = CameraParameters(parameters);
        CameraSettingRows rows(*page, *list, camera, nullptr);
        if (camera.getKind().takesCommands)
            rows.addVideoStandard();
        rows.writeTo(camera.parameters);
        return stringToJson(camera.parameters.toText());
    }

    const RefPtr<BaseLayout> page = makeRef<BaseLayout>();
    ui::ListView* const list = ui::ListView::create();
};

TEST_F(CameraSettingRowsTest, SavingChangesOnlyWhatItMust) {
    // What every save writes, as cameras expect it.
    const MYJson::Value usual = stringToJson(R"({
        "is_live": 0, "has_audio": 0, "torch_mode": 0, "IsOvertrunCamera": false, "motion_detect": 1, "sound_detect": 1,
        "motion_sensitivity": 0, "sound_sensitivity": 0, "alarm_mode": 0, "sensor_type": 0, "recording": 2,
        "recording_type": 0, "video_save_local": 0, "e2ee_storage": false, "video_bandwidth": 0, "video_level": 0})");
    const struct {
        std::string name;
        std::string stored;
        std::string changes; // to the stored ones, besides the usual ones that aren't stored
    } cases[] = {
        {"nothing stored", "", "{}"},
        {"no JSON", "?", "{}"},
        {"unknown members", R"({"peerId": 7, "telnet": true, "cameraIP": "10.0.0.7"})", "{}"},
        {"all rows",
         R"({"is_live": 1, "has_audio": 1, "IsOvertrunCamera": true, "motion_detect": 0, "sound_detect": 0,
             "motion_sensitivity": 7, "sound_sensitivity": 10, "alarm_mode": 4, "sensor_type": 2, "video_level": 2})",
         "{}"},
        {"values beyond their rows", R"({"motion_sensitivity": 70, "alarm_mode": 9, "video_level": -1})",
         R"({"motion_sensitivity": 10, "alarm_mode": 4, "video_level": 0})"},
        {"torch", R"({"use_back_camera": 1, "flash_light": true, "torch_mode": 1})", "{}"},
        {"no torch", R"({"use_back_camera": 0, "flash_light": true, "torch_mode": 1})", "{}"},
        {"own line, PAL, on the camera",
         R"({"cameraVideoSizes": ["640:360"], "ntsc_pal": 1, "video_save_local": 1, "recording_type": 1})", "{}"},
        {"own line, encrypted", R"({"cameraVideoSizes": [], "ntsc_pal": 2, "e2ee_storage": true})", "{}"},
        {"own line, no standard", R"({"cameraVideoSizes": []})", R"({"ntsc_pal": 2})"},
        {"manual, own line",
         R"({"cameraVideoSizes": ["640:360", "1280:720"], "ntsc_pal": 2, "video_bandwidth": 1, "video_level": 2,
             "video_size": "1280:720", "video_quality": 1, "video_bitrate": 6, "video_framerate": 24})",
         "{}"},
        {"manual, back camera",
         R"({"use_back_camera": 1, "backVideoSizes": ["640:480"], "video_bandwidth": 1, "video_level": 0,
             "back_video_size": "640:480", "back_video_index": 0, "back_video_bitrate": 2, "back_video_framerate": 3})",
         "{}"},
        {"manual, front camera, a size that isn't offered",
         R"({"frontVideoSizes": ["640:480"], "video_bandwidth": 1, "video_level": 0, "front_video_size": "320:240",
             "front_video_index": 4, "front_video_bitrate": 2, "front_video_framerate": 3})",
         "{}"},
        {"manual, nothing to choose from",
         R"({"video_bandwidth": 1, "video_level": 0, "front_video_bitrate": 5, "front_video_framerate": 3})", "{}"},
    };
    for (const auto& [name, stored, changes] : cases) {
        MYJson::Value expected = usual;
        for (const std::string& text : {stored, changes}) {
            const MYJson::Value members = stringToObject(text);
            for (const std::string& member : members.getMemberNames())
                expected[member] = members[member];
        }
        EXPECT_EQ(jsonToString(save(stored)), jsonToString(expected)) << name;
    }
}

} // namespace
