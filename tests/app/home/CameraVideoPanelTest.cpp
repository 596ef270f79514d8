#include "app/home/CameraVideoPanel.h"

#include "app/foundation/JsonHelpers.h"
#include "engine/ui/ListView.h"
#include "tests/support/ScreenTest.h"

using namespace engine;

namespace {

std::string dataHint(int gigabytes) {
    return "Your camera will use about " + std::to_string(gigabytes) +
           " GB data per month for continuous cloud recording";
}

class CameraVideoPanelTest : public ScreenTest {
protected:
    void open(const std::string& parameters) {
        list->setContentSize(VisibleSize);
        list->removeAllItems();
        m_parameters = CameraParameters(parameters);
        panel = CameraVideoPanel::create(*list, m_parameters);
        list->appendItem(panel);
        if (!list->getParent())
            scene->addChild(list);
        host().refresh(2);
    }
    /// From the list of the row that says `title`.
    void pick(const std::string& title, const std::string& choice) {
        tapText(title);
        host().refresh(2);
        tapText(choice);
        host().refresh(30);
    }
    int saved(const char* member) const {
        CameraParameters parameters = m_parameters;
        panel->writeTo(parameters);
        return jsonInt(stringToJson(parameters.toText()), member);
    }

    ui::ListView* const list = ui::ListView::create();
    CameraVideoPanel* panel = nullptr;

private:
    CameraParameters m_parameters;
};

TEST_F(CameraVideoPanelTest, TellsTheDataOfAMonth) {
    const struct {
        std::string parameters;
        int gigabytes;
    } cases[] = {
        {R"({"cameraVideoSizes": [], "video_size": "1920:1080", "video_bitrate": 6})", 632},
        {R"({"cameraVideoSizes": [], "video_size": "1920:1080", "video_bitrate": 7})", 79},
        {R"({"front_video_size": "640:480", "front_video_bitrate": 3})", 118},
        {R"({"use_back_camera": 1, "back_video_size": "640:480", "back_video_bitrate": 0})", 19},
    };
    for (const auto& [parameters, gigabytes] : cases) {
        MYJson::Value manual = stringToJson(parameters);
        manual["video_bandwidth"] = 1;
        open(jsonToString(manual));
        EXPECT_TRUE(isShown(dataHint(gigabytes))) << parameters;
    }
}

TEST_F(CameraVideoPanelTest, ANewResolutionBringsFittingRates) {
    open(R"({"cameraVideoSizes": ["640:480", "1280:720"], "video_bandwidth": 1, "video_size": "640:480",
             "video_bitrate": 6, "video_framerate": 24})");
    pick("Resolution", "1280:720");
    EXPECT_TRUE(isShown("384k"));
    EXPECT_TRUE(isShown(dataHint(118)));
    EXPECT_EQ(saved("video_quality"), 1);
    EXPECT_EQ(saved("video_bitrate"), 1);
    EXPECT_EQ(saved("video_framerate"), 9);

    pick("Bit Rate", "2048k");
    EXPECT_TRUE(isShown(dataHint(632)));
    pick("Resolution", "640:480");
    EXPECT_EQ(saved("video_bitrate"), 3);
    expectTidyTexts();
}

TEST_F(CameraVideoPanelTest, KeepsChoicesWhenAListClosesWithoutAPick) {
    open(R"({"cameraVideoSizes": ["640:480"], "video_bandwidth": 1, "video_size": "640:480", "video_bitrate": 2})");
    pick("Frame Rate", "5");
    for (const std::string title : {"Video and bandwidth", "Resolution"}) {
        tapText(title);
        host().refresh(2);
        tap({10, 10}); // beside the list
        host().refresh(30);
        EXPECT_EQ(saved("video_framerate"), 4) << title;
        EXPECT_EQ(saved("video_bitrate"), 2) << title;
    }
}

TEST_F(CameraVideoPanelTest, ChangesBetweenLevelsAndRates) {
    open(R"({"video_level": 1, "front_video_size": "640:480", "front_video_bitrate": 3})");
    EXPECT_FALSE(isShown("Bit Rate"));
    pick("Level", "High");
    EXPECT_TRUE(isShown("With high video quality, your camera will use about 350GB data per month for continuous cloud "
                        "recording"));
    EXPECT_EQ(saved("video_level"), 2);
    expectTidyTexts();

    pick("Video and bandwidth", "Manual");
    EXPECT_FALSE(isShown("Level"));
    EXPECT_TRUE(isShown(dataHint(118)));
    EXPECT_EQ(saved("video_bandwidth"), 1);
    EXPECT_EQ(saved("video_level"), 1);
    expectTidyTexts();
}

} // namespace
