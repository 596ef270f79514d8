#include "app/phonecam/HubLayout.h"

#include "app/foundation/LangText.h"
#include "app/net/ConnectionValues.h"
#include "app/net/account/SignIn.h"
#include "app/net/account/StoredSession.h"
#include "app/phonecam/HubContral.h"
#include "app/ui/Alarm.h"
#include "tests/app/media/serving/PlayingPage.h"
#include "tests/app/phonecam/ModeTest.h"
#include "tests/support/ClipFile.h"
#include "tests/support/NetworkNamespace.h"

#include <gmock/gmock.h>

#include <cstdlib>

using namespace engine;
using namespace std::chrono_literals;

namespace {

constexpr int GREENHOUSE = 64; // has its stream on port 8554

/// Signed in as a hub. The port that cameras send clips to is the same for everybody, and a hub moves there as soon as
/// another leaves it: each test has a network of its own.
class HubLayoutTest : private NetworkNamespace, public ModeTest {
protected:
    void signInAsHub() {
        signInAs(HUB_MODE);
        ASSERT_TRUE(waitForText("Greenhouse"));
        ASSERT_TRUE(turnUntil([] { return !isBusy(); }));
    }
    void plugCameraIn() {
        ASSERT_EQ(service.follow(R"({"do":"camera","camera":64,"address":")" + service.address() + "\"}"), 0);
    }
    /// All its recordings go to the account's own storage.
    void recordGreenhouse() {
        service.follow(answerTo(FrameCommand::USER_LOGIN, R"("change":{"accountInfo":{"recording_type":"b2"}})"));
        service.follow(answerTo(FrameCommand::SUBSCRIPTION_LIST,
                                R"("body":{"status":1,"list":[{"id":301,"camera_id":64,)"
                                R"("plan":"home_30_const"}]})"));
    }

    /// A viewer's request, as the service hands it on.
    static void ask(FrameCommand command, const std::string& body) {
        EventCustonServerFrame frame(FRAME_PLAIN, 0, static_cast<int>(getClientAddrId()), 0, command, FRAME_REQUEST,
                                     body);
        ovq::EventCustonListenerManager::getInstance()->dispatchFrame(frame);
    }
    void watch(int cameraId) {
        MYJson::Value request;
        request["command"] = static_cast<int>(RelayCommand::START);
        request["cameraInfo"] = stringToJson(account->getCameraById(cameraId).json);
        ask(FrameCommand::RELAY_CONTROL, jsonToString(request));
    }
    void openSettings() {
        tap({585, 1138 - 84});
        ASSERT_TRUE(turnUntil([] { return isShown("Logout") && !isBusy(); }));
    }
    void rename(const std::string& name) {
        tapText("Hub Name");
        ASSERT_TRUE(turnUntil([this] { return surface().getEditedField() != nullptr; }));
        HeadlessTextField* field = surface().getEditedField();
        field->select(0, static_cast<int>(field->getText().size()));
        field->type(name);
        field->pressReturn();
        host().refresh(30);
    }
    std::size_t countReplies(FrameCommand command) const {
        const auto isReply = [command](const Json::Value& entry) {
            return ServiceProcess::commandOf(entry) == command && entry["type"] == 1;
        };
        return service.entries(isReply).size();
    }
    std::string findFtpAddress() {
        const auto isAnnounced = [this] { return !service.frames(FrameCommand::HUB_EDIT).empty(); };
        EXPECT_TRUE(turnUntil(isAnnounced));
        const MYJson::Value parameters =
            stringToJson(service.frames(FrameCommand::HUB_EDIT)[0]["body"]["parameters"].asString());
        return jsonText(parameters, "ftpUrl");
    }
};

TEST_F(HubLayoutTest, ShowsTheCamerasOfThisHubOnly) {
    signInAsHub();
    EXPECT_THAT(texts(), testing::IsSupersetOf({"Phone Hub", "Online", "Garden", "127.0.0.63", "Idle"}));
    EXPECT_FALSE(isShown("Boathouse"));
    push("camera remove", R"({"id":63})");
    EXPECT_TRUE(turnUntil([] { return !isShown("Garden"); }));
    push("camera remove", R"({"id":64})");
    EXPECT_TRUE(turnUntil([] { return !isShown("Greenhouse"); }));
    EXPECT_THAT(texts(), testing::Contains(testing::StartsWith("End-to-end encryption cloud camera hub")));

    const std::string own = R"("addr_id":)" + std::to_string(getClientAddrId());
    push("camera add", R"({"id":9,"type":1,"name":"A phone with quite a long name","parameters":"{}",)" + own + "}");
    EXPECT_TRUE(waitForText("This device"));
    EXPECT_TRUE(isShown("Offline"));
    expectTidyTexts();
}

TEST_F(HubLayoutTest, TellsWhetherTheServiceIsThere) {
    signInAsHub();
    ASSERT_TRUE(isShown("Online"));
    service.follow(R"({"do":"behave","server":"application","manner":"silent"})");
    EXPECT_TRUE(waitForText("Offline"));
    service.follow(R"({"do":"behave","server":"application","manner":"usual"})");
    EXPECT_TRUE(waitForText("Online"));
}

TEST_F(HubLayoutTest, SignedOutByTheServiceItSignsInAgainBehindAnyPage) {
    signInAsHub();
    tapText("Greenhouse");
    const std::string page = getLangText(TextId::CAMERA_SETTINGS_TITLE);
    ASSERT_TRUE(waitForText(page));
    for (const int code : {3, 5}) {
        const std::size_t before = service.frames(FrameCommand::USER_RELOGIN).size();
        service.follow(pushOf(FrameCommand::NET_ERROR, R"("body":{"code":)" + std::to_string(code) + "}"));
        ASSERT_TRUE(turnUntil([&] {
            return service.frames(FrameCommand::USER_RELOGIN).size() > before &&
                   LinuxNetMgr::getInstance()->isLoggedIn();
        })) << code;
        EXPECT_TRUE(isShown(page));
    }
}

TEST_F(HubLayoutTest, AnAlarmThatBeganWhileItWasOfflineIsHeardOnce) {
    signInAsHub();
    service.follow(
        answerTo(FrameCommand::USER_RELOGIN, R"("change":{"panel":{"status":"{\"arm_level\":1,\"arm_status\":9}"}})"));
    const auto signInAgain = [this] {
        const std::size_t before = service.frames(FrameCommand::USER_RELOGIN).size();
        service.follow(pushOf(FrameCommand::NET_ERROR, R"("body":{"code":3})"));
        return turnUntil([&] {
            return service.frames(FrameCommand::USER_RELOGIN).size() > before &&
                   LinuxNetMgr::getInstance()->isLoggedIn();
        });
    };
    ASSERT_TRUE(signInAgain());
    EXPECT_TRUE(turnUntil([] { return AlarmShown; }));
    Alarm::hide();
    ASSERT_TRUE(signInAgain());
    host().refresh(30);
    EXPECT_FALSE(AlarmShown);
}

TEST_F(HubLayoutTest, AnAlarmFromBeforeItsStartIsHeardOnlyIfItsSirenIsOn) {
    for (const bool isOn : {false, true}) {
        SCOPED_TRACE(isOn);
        service.follow(
            answerTo(FrameCommand::USER_LOGIN, R"("change":{"panel":{"status":"{\"arm_level\":1,\"arm_status\":9}"},)"
                                               R"("modeInfo":{"hubInfo":{"parameters":"{\"siren\":)" +
                                                   std::to_string(isOn) + R"(}"}}})"));
        signInAsHub();
        host().refresh(30);
        EXPECT_EQ(AlarmShown, isOn);
        signOff();
    }
}

TEST_F(HubLayoutTest, TakesTheNameThatAViewerGivesIt) {
    signInAsHub();
    push("hub edit", R"({"id":80,"name":"Cellar","parameters":"{\"siren\":0}"})");
    EXPECT_TRUE(waitForText("Cellar"));
    EXPECT_EQ(account->getHubData()->getName(), "Cellar") << "which goes back to the service with each new address";
    EXPECT_FALSE(account->getHubData()->isSirenOn());
}

TEST_F(HubLayoutTest, ItsNameAndSirenAreSaved) {
    signInAsHub();
    findFtpAddress(); // which the program has saved by itself
    openSettings();
    receive(FrameCommand::HUB_EDIT, FRAME_REPLY, R"({"status":1})"); // to what nobody saved here
    rename("");
    tapText("Save");
    ASSERT_TRUE(waitForText("Hub Name can't be empty"));
    tapText("OK");
    host().refresh(30);
    ask(FrameCommand::HUB_EDIT, R"({"hubId":80,"name":"Cellar","parameters":"{\"siren\":0,\"ftpUrl\":\"a\"}"})");
    ASSERT_TRUE(isShown("Cellar"));
    EXPECT_FALSE(account->getHubData()->isSirenOn());
    EXPECT_TRUE(turnUntil([this] { return countReplies(FrameCommand::HUB_EDIT) == 1; }));

    tap({53, 1138 - 84});
    openSettings(); // the service has answered to all before
    tap({580, 1138 - 295});
    tapText("Save");
    const int another = service.frames(FrameCommand::HUB_EDIT).front()["sequence"].asInt();
    receive(FrameCommand::HUB_EDIT, FRAME_REPLY, R"({"status":0,"message":"Not that"})", another);
    EXPECT_FALSE(isShown("Not that"));
    ASSERT_TRUE(waitForText("Online"));
    EXPECT_TRUE(isShown("Cellar"));
    EXPECT_TRUE(account->getHubData()->isSirenOn());
    const Json::Value saved = service.frames(FrameCommand::HUB_EDIT).back()["body"];
    EXPECT_EQ(saved["name"], "Cellar");
    EXPECT_EQ(stringToJson(saved["parameters"].asString())["ftpUrl"], "a");
}

TEST_F(HubLayoutTest, ItsNameIsSavedWithAServiceThatCountsItsReplies) {
    service.follow(R"({"do":"unkind","is":true})");
    signInAsHub();
    findFtpAddress();
    openSettings();
    rename("Cellar");
    tapText("Save");
    ASSERT_TRUE(waitForText("Online"));
    EXPECT_TRUE(isShown("Cellar"));
}

TEST_F(HubLayoutTest, ItsNameAndSirenAreSavedWhenTheUserDoesNotWaitForTheReply) {
    signInAsHub();
    findFtpAddress();
    openSettings();
    const bool wasSirenOn = account->getHubData()->isSirenOn();
    rename("Cellar");
    tap({580, 1138 - 295});
    service.follow(answerTo(FrameCommand::HUB_EDIT, R"("silent":true)"));
    tapText("Save");
    tap({53, 1138 - 84});
    ASSERT_TRUE(waitForText("Online"));
    receive(FrameCommand::HUB_EDIT, FRAME_REPLY, R"({"status":1})");
    host().refresh(2);
    EXPECT_TRUE(isShown("Cellar"));
    EXPECT_NE(account->getHubData()->isSirenOn(), wasSirenOn);
}

TEST_F(HubLayoutTest, AViewerWatchesACamera) {
    plugCameraIn();
    signInAsHub();
    PlayingPage page(GREENHOUSE);
    watch(GREENHOUSE);
    ASSERT_TRUE(turnUntil([&] { return page.getFrames().size() >= 25; }));
    EXPECT_TRUE(page.getFrames()[0].isKeyFrame());
    EXPECT_TRUE(waitForText("Rec"));
    watch(GREENHOUSE); // goes on with the same stream
    ask(FrameCommand::RELAY_CONTROL, R"({"command":2,"cameraId":64})");
    EXPECT_EQ(countReplies(FrameCommand::RELAY_CONTROL), 1U);
    ask(FrameCommand::RELAY_CONTROL, R"({"command":3,"cameraId":64})");
    EXPECT_TRUE(turnUntil([] { return !isShown("Rec"); }));
    watch(57); // which isn't one of a hub
    host().refresh(5);
    EXPECT_EQ(countReplies(FrameCommand::RELAY_CONTROL), 1U);
}

TEST_F(HubLayoutTest, AClipBecomesARecordingAndMarksItsCamera) {
    signInAsHub();
    const std::string clip = WritablePath + "alarm.mp4";
    writeClip(clip, "mp4", CameraStream({}));
    const std::string command =
        "curl -sS --disable-epsv -T " + clip + " ftp://42-64:gull-harbour-42@" + findFtpAddress() + "/alarm.mp4 &";
    ASSERT_EQ(std::system(command.c_str()), 0);
    EXPECT_TRUE(waitForText("Motion"));
    EXPECT_TRUE(turnUntil([this] { return service.frames(FrameCommand::RECORDED_FILE).size() > 10; }));
    EXPECT_TRUE(turnUntil([] { return !isShown("Motion"); }));
}

TEST_F(HubLayoutTest, SigningOutAndAnotherModeEndEveryStream) {
    plugCameraIn();
    recordGreenhouse();
    for (const char* way : {"Switch App Type", "Logout"}) {
        SCOPED_TRACE(way);
        signInAsHub();
        ASSERT_TRUE(waitForText("Rec"));
        watch(GREENHOUSE);
        const std::size_t sent = service.frames(FrameCommand::RELAY_MEDIA).size();
        ASSERT_TRUE(turnUntil([&] { return service.frames(FrameCommand::RELAY_MEDIA).size() > sent + 10; }));
        openSettings();
        tapText(way);
        const auto begin = std::chrono::steady_clock::now();
        if (isShown("OK"))
            tapText("OK");
        EXPECT_FALSE(HubContral::getInstance());
        EXPECT_LT(std::chrono::steady_clock::now() - begin, 2s);
        ASSERT_TRUE(waitForText("Cloud Camera Hub"));
    }
}

TEST_F(HubLayoutTest, IsSignedOutWhenSomebodyHasDeletedIt) {
    plugCameraIn();
    recordGreenhouse();
    for (const bool isCovered : {false, true}) {
        SCOPED_TRACE(isCovered);
        signInAsHub();
        ASSERT_TRUE(waitForText("Rec"));
        if (isCovered)
            tapText("Greenhouse");
        push("hub remove", R"({"id":12})");
        host().refresh(3);
        EXPECT_TRUE(HubContral::getInstance());
        push("hub remove", R"({"id":80})");
        host().refresh(3);
        EXPECT_FALSE(HubContral::getInstance());
        EXPECT_FALSE(loadStoredSession());
        tapText("Quillbeam Pro Console");
        EXPECT_TRUE(waitForText("Username/Email"));
    }
}

} // namespace
