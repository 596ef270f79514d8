#include "app/home/Main.h"
#include "app/ui/Pages.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "engine/ui/Text.h"
#include "tests/support/HomeTest.h"
#include "tests/support/WritePng.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::Contains;
using testing::ElementsAre;
using testing::Not;

namespace {

class MainTest : public HomeTest {
protected:
    static Node* grid() { return findNode(*screen(), "CameraList"); }

    static std::vector<std::string> captions() {
        std::vector<std::string> result;
        for (const Node* tile : grid()->getChildren())
            result.push_back(dynamic_cast<ui::Text&>(*tile->getChildren().front()).getString());
        return result;
    }

    static Node* findNode(Node& node, const std::string& name) {
        if (node.getName() == name)
            return &node;
        for (Node* child : node.getChildren())
            if (Node* found = findNode(*child, name))
                return found;
        return nullptr;
    }
};

TEST_F(MainTest, TilesFillRowsFromTheTop) {
    const struct {
        int count;
        float width;
        Size size;
        std::vector<Vec2> positions; // of the first tiles
    } cases[] = {
        {7, 640, {620, 580}, {{110, 480}, {310, 480}, {510, 480}, {110, 290}}},
        {2, 640, {420, 200}, {{110, 100}, {310, 100}}},
        {2, 100, {220, 390}, {{110, 290}, {110, 100}}},
    };
    for (const auto& [count, width, size, positions] : cases) {
        std::vector<ui::Widget*> tiles;
        for (int i = 0; i < count; ++i)
            tiles.push_back(createLayoutWithSize({180, 180}));
        EXPECT_EQ(Main::createIconGrid(tiles, width)->getContentSize(), size);
        for (std::size_t i = 0; i < positions.size(); ++i)
            EXPECT_EQ(tiles[i]->getPosition(), positions[i]) << i;
    }
}

TEST_F(MainTest, ShowsWhatTheAccountHas) {
    openHome();
    EXPECT_THAT(captions(), ElementsAre("Add Camera"));

    setLists(R"([{"id":5,"name":"Porch"}])",
             R"([{"id":1,"name":"Cellar","is_activated":0},{"id":2,"name":"Attic","is_activated":1}])");
    openHome();
    EXPECT_THAT(captions(), ElementsAre("Porch", "Attic"));
}

TEST_F(MainTest, ManyPushesRebuildTheGridOnce) {
    openHome();
    const RefPtr<Node> before = grid();
    for (int i = 1; i <= 100; ++i) {
        push("camera add", R"({"id":)" + std::to_string(i) + R"(,"name":"Camera )" + std::to_string(i) + "\"}");
        ASSERT_EQ(grid(), before.get());
    }
    push("camera remove", R"({"id":1})");
    host().refresh(2);
    const RefPtr<Node> after = grid();
    EXPECT_EQ(after->getChildrenCount(), 99);
    EXPECT_TRUE(isShown("Camera 100"));
    host().refresh(5);
    EXPECT_EQ(grid(), after.get());
}

TEST_F(MainTest, KeepsItsPlaceWhileDevicesChange) {
    std::string cameras;
    for (int i = 1; i <= 20; ++i)
        cameras += R"({"id":)" + std::to_string(i) + R"(,"name":"Camera"},)";
    setLists("[" + cameras + R"({"id":21,"name":"Last"}])", "[]");
    openHome();
    const auto place = [] { return grid()->convertToWorldSpace(Vec2(0, grid()->getContentSize().height)).y; };
    const float top = place();
    press({320, 300});
    dragBy({0, 40}, 5);
    lift();
    for (float before = 0; before != place(); host().refresh(3))
        before = place();
    const float scrolled = place();
    EXPECT_GT(scrolled, top);
    push("camera edit", R"({"id":21,"name":"Renamed"})");
    host().refresh(2);
    EXPECT_TRUE(isShown("Renamed"));
    EXPECT_EQ(place(), scrolled);
}

TEST_F(MainTest, ARenewedSignInBringsItsDevices) {
    openHome();
    receive(FrameCommand::USER_RELOGIN, FRAME_REPLY,
            R"({"status":1,"mode":1,"modeInfo":{"cameraList":[{"id":3,"name":"Barn"}],"hubList":[]}})");
    host().refresh(2);
    EXPECT_TRUE(isShown("Barn"));
}

TEST_F(MainTest, ShowsItsDevicesWithTheSecondList) {
    openHome();
    receive(FrameCommand::CAMERA_LIST, FRAME_REPLY, R"({"status":1,"list":[{"id":3,"name":"Barn"}]})");
    host().refresh(2);
    EXPECT_FALSE(isShown("Barn"));
    receive(FrameCommand::HUB_LIST, FRAME_REPLY, R"({"status":0,"message":"No hubs today"})");
    host().refresh(2);
    EXPECT_TRUE(isShown("Barn"));
    EXPECT_TRUE(isShown("No hubs today"));
}

TEST_F(MainTest, FollowsTheSecurityState) {
    openHome();
    const struct {
        int level;
        std::string title;
    } cases[] = {{1, "ARMED AWAY"}, {2, "ARMED STAY"}, {7, "ARMED STAY"}, {0, "DISARMED"}};
    for (const auto& [level, title] : cases) {
        pushSecurity(level, 0);
        EXPECT_THAT(texts(), Contains(title)) << level;
    }
}

TEST_F(MainTest, OffersOnlyLargeFirmwareUpdates) {
    FirmwareVersionTable = stringToJson(R"({"A1":"2.0.0"})");
    const struct {
        std::string parameters;
        bool isOffered;
    } cases[] = {
        {R"({"serial_number":"A1-77","firmware":"1.9.9"})", true},
        {R"({"serial_number":"A1-77","firmware":"2.3.0"})", false},
        {R"({"serial_number":"B2-77","firmware":"1.9.9"})", false},
        {R"({"serial_number":"A1-77"})", false},
        {"", false},
    };
    for (const auto& [parameters, isOffered] : cases) {
        MYJson::Value camera;
        camera["id"] = 5;
        camera["name"] = "Porch";
        camera["parameters"] = parameters;
        setLists("[" + jsonToString(camera) + "]", "[]");
        openHome();
        tapText("Porch");
        EXPECT_EQ(isShown("Update Now"), isOffered) << parameters;
        EXPECT_EQ(GlobalMethod::getMainPage(), isOffered ? PageId::HOME : PageId::LIVE_VIEW) << parameters;
    }
}

TEST_F(MainTest, TilesOpenTheirPages) {
    openHome();
    tapText("Add Camera");
    EXPECT_EQ(GlobalMethod::getMainPage(), PageId::ADD_CAMERA);

    setLists(R"([{"id":5,"name":"Porch"}])", R"([{"id":2,"name":"Attic","is_activated":1}])");
    openHome();
    tapText("Attic");
    EXPECT_EQ(GlobalMethod::getMainPage(), PageId::HUB_EDITOR);

    openHome();
    setLists("[]", "[]"); // not told to the page yet
    tapText("Porch");
    tapText("Attic");
    EXPECT_EQ(GlobalMethod::getMainPage(), PageId::HOME);

    tap({586, 1058});
    host().refresh();
    EXPECT_EQ(GlobalMethod::getMainPage(), PageId::SECURITY);
}

TEST_F(MainTest, TheBackKeyClosesTheMenuBeforeTheProgram) {
    openHome();
    auto* page = dynamic_cast<Main*>(grid()->getParent()->getParent()->getParent()->getParent());
    ASSERT_TRUE(page);
    tap({54, 1058});
    host().refresh(40);
    ASSERT_TRUE(isShown("Settings"));
    page->backView();
    host().refresh(40);
    EXPECT_FALSE(isShown("Are you sure to exit the app?"));
    page->backView();
    EXPECT_TRUE(isShown("Are you sure to exit the app?"));
    page->backView();
    EXPECT_FALSE(isShown("Are you sure to exit the app?"));
}

TEST_F(MainTest, ShowsTheLatestPictureOfACamera) {
    AccountIdText = "7";
    const std::string file = WritablePath + "7_pub_12345.png";
    const auto writePicture = [&file](std::uint8_t red, std::uint8_t green, unsigned size) {
        std::vector<std::uint8_t> pixels;
        for (unsigned i = 0; i < size * size; ++i)
            pixels.insert(pixels.end(), {red, green, 0, 255});
        ASSERT_TRUE(writePng(file, PNG_FORMAT_RGBA, size, size, pixels));
    };
    // In the middle of the only tile.
    const auto shows = [this](const Color4B& color) {
        return turnUntil([&] { return surface().readPicture()[(1138 - 1018 + 83) * 640 + 320] == color; },
                         std::chrono::seconds(5));
    };
    setLists(R"([{"id":12,"addr_id":345,"name":"Porch"}])", "[]");
    writePicture(255, 0, 64);
    openHome();
    EXPECT_TRUE(shows({255, 0, 0, 255}));
    writePicture(0, 255, 200);
    goHome();
    EXPECT_TRUE(shows({0, 255, 0, 255}));
}

TEST_F(MainTest, UpdatesTheFirmwareOfACamera) {
    signIn();
    tapText("Nursery");
    tapText("Update Now");
    EXPECT_TRUE(isShown("Please do not turn off your camera's power, or the camera might \"turn into a brick\"."));
    ASSERT_TRUE(waitForText("Update Firmware Success"));
    EXPECT_EQ(service.frames(FrameCommand::CAMERA_CONTROL).back()["body"]["command"], UPDATE_FIRMWARE);
    EXPECT_EQ(GlobalMethod::getMainPage(), PageId::HOME);
}

} // namespace
