#include "app/zwave/EditHubView.h"

#include "tests/support/HomeTest.h"

namespace {

class EditHubViewTest : public HomeTest {
protected:
    void enterName(const std::string& name) {
        tapText("Hub Name");
        host().refresh(2);
        engine::HeadlessTextField* field = surface().getEditedField();
        ASSERT_TRUE(field);
        field->select(0, static_cast<int>(field->getText().size()));
        field->type(name);
        field->pressReturn();
        host().refresh(30); // the edit page closes
    }
};

TEST_F(EditHubViewTest, SavesANewName) {
    signIn();
    const AccountData::HubRecord hub = account->getHubList().front();
    tapText(hub.name);
    enterName("Cellar");
    tapText("Save");
    ASSERT_TRUE(turnUntil([] { return GlobalMethod::getMainPage() == PageId::HOME; }));
    ASSERT_TRUE(waitForText("Cellar"));
    EXPECT_EQ(service.frames(FrameCommand::HUB_EDIT).back()["body"]["parameters"], hub.parameters);
}

TEST_F(EditHubViewTest, ANewNameLeavesAloneWhatTheHubChangedMeanwhile) {
    signIn();
    const AccountData::HubRecord hub = account->getHubList().front();
    tapText(hub.name);
    MYJson::Value changed;
    changed["id"] = hub.id;
    changed["name"] = hub.name;
    changed["parameters"] = R"({"ftpUrl":"10.0.0.7:12101","siren":0})";
    push("hub edit", jsonToString(changed));
    enterName("Cellar");
    tapText("Save");
    ASSERT_TRUE(turnUntil([] { return GlobalMethod::getMainPage() == PageId::HOME; }));
    EXPECT_EQ(service.frames(FrameCommand::HUB_EDIT).back()["body"]["parameters"], changed["parameters"]);
}

TEST_F(EditHubViewTest, LeadsToTheSettingsOfItsCameras) {
    setLists(R"([{"id":5,"name":"Porch","hub_id":2,"type":1},{"id":6,"name":"Barn","hub_id":3}])",
             R"([{"id":2,"name":"Attic","is_activated":1}])");
    openHome();
    tapText("Attic");
    EXPECT_FALSE(isShown("Barn"));
    tapText("Porch");
    EXPECT_EQ(GlobalMethod::getMainPage(), PageId::CAMERA_SETTINGS);
}

TEST_F(EditHubViewTest, ANewNameComesBackFromTheSettingsOfItsCameras) {
    service.follow(R"({"do":"behave","server":"gateway","manner":"silent"})");
    setLists(R"([{"id":5,"name":"Porch","hub_id":2,"type":1},{"id":6,"name":"Barn","hub_id":2,"type":2}])",
             R"([{"id":2,"name":"Attic","is_activated":1}])");
    ASSERT_NE(account->getCameraById(5).getKind().takesSettings, account->getCameraById(6).getKind().takesSettings);
    openHome();
    BaseLayout::listenToKeys();
    const auto goBack = [this] {
        surface().keyReleased(engine::EventKeyboard::KeyCode::BACK);
        host().refresh(2);
    };
    tapText("Attic");
    enterName("Cellar");
    for (const char* camera : {"Porch", "Barn"}) {
        tapText(camera);
        ASSERT_EQ(GlobalMethod::getMainPage(), PageId::CAMERA_SETTINGS);
        goBack();
        ASSERT_TRUE(isShown("Cellar")) << camera;
    }

    goBack(); // without saving
    ASSERT_TRUE(waitForText("Attic"));
    tapText("Attic");
    EXPECT_FALSE(isShown("Cellar"));
}

} // namespace
