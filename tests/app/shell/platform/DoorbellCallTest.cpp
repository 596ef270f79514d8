#include "app/shell/platform/DoorbellCall.h"
#include "app/net/DeviceMode.h"
#include "app/ui/Pages.h"

#include "app/account/ChangeMode.h"
#include "app/foundation/GlobalConfiguration.h"
#include "app/net/AccountData.h"
#include "app/net/ConnectionValues.h"
#include "app/shell/platform/CallBar.h"
#include "app/shell/platform/CallScreenLinux.h"
#include "app/shell/platform/NativeProxyLinux.h"
#include "app/ui/Alarm.h"
#include "app/ui/GlobalMethod.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/LoadingLayer.h"
#include "engine/core/Scheduler.h"
#include "engine/ui/Text.h"
#include "tests/support/ShellTest.h"
#include "tests/support/SoundServer.h"

#include <algorithm>
#include <thread>

using namespace engine;

namespace {

constexpr char PUSH[] = R"({"aps": {"c": 57}})";

/// Every call is shown where it can be: the bar and the bell.
class DoorbellCallTest : public ShellTest {
protected:
    class Bell : public AudioOutput {
    public:
        explicit Bell(bool& rings) : m_rings(rings) {}
        void start(const Format& format, const Source& source) override { m_rings = true; }
        void stop() override { m_rings = false; }

    private:
        bool& m_rings;
    };

    DoorbellCallTest() {
        setCurrentServer({"127.0.0.1", 1}); // nobody listens there
        call.setScreen(&screen);
    }
    ~DoorbellCallTest() override { call.setScreen(nullptr); }

    static Node* bar() { return Director::getInstance()->getRunningScene()->getChildByName(CallBar::NAME); }

    /// What a caller sees and hears, and what the sign-in and the camera's page read.
    void expect(bool ringing, int cameraId, bool answered) {
        EXPECT_EQ(rings, ringing);
        EXPECT_EQ(bar() != nullptr, ringing);
        EXPECT_EQ(LastCameraId, cameraId);
        EXPECT_EQ(CallAnswered, answered);
    }

    bool rings = false;
    CallScreenLinux screen{std::make_unique<Bell>(rings)};
    DoorbellCall& call = *DoorbellCall::getInstance();
};

} // namespace

TEST_F(DoorbellCallTest, EveryStepLeadsWhereItShould) {
    const struct {
        const char* name;
        std::function<void()> step;
        bool rings;
        int cameraId;
        bool answered;
    } STEPS[] = {
        {"end without a call", [&] { call.end(); }, false, 0, false},
        {"decline without a call", [&] { call.decline(); }, false, 0, false},
        {"push", [&] { call.receivePush(PUSH); }, true, 57, false},
        {"second push", [&] { call.receivePush(R"({"aps": {"c": 58}})"); }, true, 58, false},
        {"decline", [&] { call.decline(); }, false, 58, false},
        {"end", [&] { call.end(); }, false, 0, false},
        {"push again", [&] { call.receivePush(PUSH); }, true, 57, false},
        {"answer", [&] { call.answer(57); }, false, 57, true},
        {"decline too late", [&] { call.decline(); }, false, 57, true},
        {"push during a call", [&] { call.receivePush(R"({"aps": {"c": 58}})"); }, true, 58, false},
        {"end of the call before", [&] { call.end(); }, true, 58, false},
        {"answer from an old notification", [&] { call.answer(57); }, false, 57, true},
        {"end of that", [&] { call.end(); }, false, 0, false},
        {"push with a text", [&] { call.receivePush(R"({"aps": {"c": "57"}})"); }, true, 57, false},
        {"push without a camera", [&] { call.receivePush(R"({"aps": {}})"); }, true, 0, false},
        {"push of something else", [&] { call.receivePush("[[\"aps\""); }, true, 0, false},
    };
    for (const auto& [name, step, ringing, cameraId, answered] : STEPS) {
        SCOPED_TRACE(name);
        step();
        expect(ringing, cameraId, answered);
    }
}

TEST_F(DoorbellCallTest, RingEndsByItself) {
    Scheduler* time = Director::getInstance()->getScheduler();
    const auto ringFor = [time](int seconds) {
        for (int second = 0; second < seconds; ++second)
            time->update(1);
    };
    call.receivePush(PUSH);
    ringFor(20);
    call.receivePush(PUSH); // rings its own time
    ringFor(29);
    expect(true, 57, false);
    ringFor(2);
    expect(false, 57, false);
}

TEST_F(DoorbellCallTest, BarStaysOverEveryScreenAndTakesTheAnswer) {
    const struct {
        Vec2 button;
        bool answered;
    } CASES[] = {{{180, 954}, false}, {{460, 954}, true}};
    for (const auto& [button, answered] : CASES) {
        call.receivePush(PUSH);
        Director::getInstance()->replaceScene(Scene::create());
        host().refresh(20);
        expect(true, 57, false);
        tap({320, 1040}); // beside the buttons
        expect(true, 57, false);
        tap(button);
        expect(false, 57, answered);
        host().refresh(2);
        EXPECT_FALSE(bar());
    }
}

TEST_F(DoorbellCallTest, NamesTheCameraOnceItIsKnown) {
    const auto showsPlace = [] {
        const auto& parts = bar()->getChildren();
        return std::any_of(parts.begin(), parts.end(), [](const auto& part) {
            const auto* text = dynamic_cast<const ui::Text*>(&*part);
            return text && text->getString() == "Door";
        });
    };
    call.receivePush(PUSH);
    host().refresh(30);
    EXPECT_FALSE(showsPlace());
    AccountData::getInstance()->parseLoginReply(
        R"({"status": 1, "mode": 1, "userId": 12, "accountInfo": {"id": 42}, "userInfo": {"id": 12, "account_id": 42},
            "modeInfo": {"cameraList": [{"id": 57, "name": "Door"}]}})");
    host().refresh(30);
    EXPECT_TRUE(showsPlace());
    expect(true, 57, false);
}

TEST_F(DoorbellCallTest, AnswerOpensTheCameraOfASignedInUser) {
    openMainScreen(VIEWER_MODE);
    host().refresh();
    const PageId before = GlobalMethod::getMainPage();
    AccountData* account = AccountData::getInstance();
    call.receivePush(PUSH);
    call.answer(57);
    EXPECT_EQ(GlobalMethod::getMainPage(), before); // nobody is signed in

    account->parseLoginReply(
        R"({"status": 1, "mode": 1, "userId": 12, "accountInfo": {"id": 42}, "userInfo": {"id": 12, "account_id": 42},
            "modeInfo": {"cameraList": [{"id": 57, "name": "Door"}]}})");
    call.receivePush(R"({"aps": {"c": 58}})");
    call.answer(58);
    EXPECT_EQ(GlobalMethod::getMainPage(), before); // not a camera of this home
    call.receivePush(PUSH);
    EXPECT_EQ(GlobalMethod::getMainPage(), before);
    call.answer(57);
    EXPECT_EQ(GlobalMethod::getMainPage(), PageId::LIVE_VIEW);

    // From the page for another mode, unless the choice is on its way.
    account->setMode(VIEWER_MODE);
    for (const bool hasChosen : {false, true}) {
        GlobalMethod::getInstance()->setSceneControl(nullptr);
        ChangeMode* page = ChangeMode::create(VisibleSize);
        Director::getInstance()->replaceScene(createSceneWith(page));
        host().refresh(2);
        if (hasChosen)
            page->addChild(LoadingLayer::create(), 0, LoadingLayer::NAME);
        call.answer(57);
        host().refresh(2);
        EXPECT_EQ(GlobalMethod::getMainPage(), hasChosen ? PageId::NONE : PageId::LIVE_VIEW);
    }
}

TEST_F(DoorbellCallTest, BellAndSirenAreHeardWhateverElseIsMuted) {
    const ::TemporaryHome folder;
    const SoundServer speaker(folder.path());
    const auto isHeard = [&speaker] { return speaker.listen(1000).size() == 1000; };
    const auto mute = [&speaker] {
        SoundServer::muteWhatPlays();
        std::this_thread::sleep_for(std::chrono::seconds(1)); // for what is on its way
        speaker.hear();
    };
    const std::unique_ptr<AudioOutput> camera = AudioOutput::create();
    camera->start({SoundServer::SAMPLE_RATE, 1},
                  [](std::span<std::int16_t> samples) { std::ranges::fill(samples, std::int16_t(5000)); });
    ASSERT_TRUE(isHeard());
    mute();
    camera->stop();

    CallScreenLinux callScreen;
    callScreen.showIncomingCall("", "", 57);
    EXPECT_TRUE(isHeard());
    mute();
    callScreen.hide();

    Alarm::show();
    EXPECT_TRUE(isHeard());
    Alarm::hide();
}

TEST_F(DoorbellCallTest, AnAlarmEndsTheCall) {
    NativeProxyLinux proxy;
    NativeProxy::setInstance(&proxy);
    AccountData::getInstance()->parseLoginReply(
        R"({"status": 1, "mode": 1, "userId": 12, "accountInfo": {"id": 42}, "userInfo": {"id": 12, "account_id": 42},
            "modeInfo": {"cameraList": [{"id": 57, "name": "Door"}]}})");
    openMainScreen(VIEWER_MODE);
    host().refresh(2);
    for (const bool isAnsweredUnderIt : {false, true}) {
        call.receivePush(PUSH);
        if (isAnsweredUnderIt)
            Alarm::show();
        call.answer(57);
        EXPECT_EQ(GlobalMethod::getMainPage(), PageId::LIVE_VIEW);
        if (!isAnsweredUnderIt)
            Alarm::show();
        host().refresh(2);
        EXPECT_EQ(GlobalMethod::getMainPage(), PageId::HOME);
        expect(false, 0, false); // or the next sign-in would open the camera again
        Alarm::hide();
    }

    // The page for another mode stays too, or the alarm would go with it.
    AccountData::getInstance()->setMode(VIEWER_MODE);
    Director::getInstance()->replaceScene(createSceneWith(ChangeMode::create(VisibleSize)));
    host().refresh(2);
    Alarm::show();
    call.receivePush(PUSH);
    call.answer(57);
    host().refresh(2);
    EXPECT_TRUE(AlarmShown);
    expect(false, 0, false);
    Alarm::hide();
    NativeProxy::setInstance(nullptr);
}
