#include "app/addcamera/TestCameraView.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/foundation/SGTime.h"
#include "app/net/FrameFormat.h"
#include "app/net/account/ServerRequests.h"
#include "app/ui/AlarmTriggerSetup.h"
#include "app/ui/Pages.h"
#include "app/ui/widgets/BottomButton.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "app/ui/widgets/ProgressContent.h"
#include "app/ui/widgets/UITemplateLayout.h"

using namespace engine;

namespace {

constexpr int TEST_SECONDS = 120;
constexpr float POLL_SECONDS = 10;
constexpr char POLL_KEY[] = "askForRecordings";

} // namespace

TestCameraView* TestCameraView::create(Size size, const AddedCamera& camera) {
    auto page = makeRef<TestCameraView>();
    if (!page->init(size, getLangText(TextId::CAMERA_REMOTE_TEST_TITLE)))
        return nullptr;
    page->m_camera = camera;
    if (camera.firstTest == AddedCamera::FirstTest::REMOTE)
        page->showRemoteTest();
    else
        page->showAlarmTrigger();
    return page.autorelease();
}

void TestCameraView::onExit() {
    stopTest();
    WizardPage::onExit();
}

void TestCameraView::onNext() {
    if (m_step == Step::REMOTE_TEST)
        showAlarmTrigger();
    else
        goHome();
}

void TestCameraView::onBack() {
    if (m_step == Step::ALARM_TEST)
        showAlarmTrigger();
    else
        goHome();
}

void TestCameraView::onServerFrameEvent(EventCustonServerFrame* frame) {
    if (frame->getCommand() == FrameCommand::EVENT_BROADCAST) {
        const MYJson::Value event = stringToJson(frame->getBody());
        if (jsonText(event, "type") == "motion" && jsonInt(jsonMember(event, "info"), "id") == m_camera.id)
            goHome();
        return;
    }
    const bool isAnswer = frame->getCommand() == FrameCommand::RECORDING_LIST && frame->getType() == FRAME_REPLY;
    if (!isAnswer || m_step != Step::REMOTE_TEST || !m_isTesting)
        return;
    const MYJson::Value reply = stringToJson(frame->getBody());
    if (jsonInt(reply, "status") == 1 && !jsonElement(jsonMember(jsonMember(reply, "data"), "Items"), 0).isNull())
        showAlarmTrigger();
}

// Steps

void TestCameraView::showRemoteTest() {
    const auto fail = [this] {
        showText(TextId::CAMERA_REMOTE_TEST_FAILED);
        showContent(TextId::CAMERA_REMOTE_TEST_TITLE,
                    createFailureContent(m_contentSize, getLangText(TextId::CAMERA_REMOTE_TEST_FAILED)), TextId::SKIP);
    };
    startTest(Step::REMOTE_TEST, TextId::CAMERA_REMOTE_TEST_TITLE, TextId::TEST_CAMERA_SETTINGS, fail);
    schedule([this](float) { askForRecordings(); }, POLL_SECONDS, POLL_KEY);
}

void TestCameraView::showAlarmTest() {
    const auto fail = [this] {
        showContent(TextId::ALARM_TEST_TITLE,
                    createFailureContent(m_contentSize, getLangText(TextId::NO_MOTION_RECEIVED)), TextId::SKIP);
    };
    startTest(Step::ALARM_TEST, TextId::ALARM_TEST_TITLE, TextId::TRIGGER_TEST_ALARM, fail);
}

void TestCameraView::startTest(Step step, TextId title, TextId text, const std::function<void()>& onTimeout) {
    stopTest();
    m_step = step;
    m_isTesting = true;
    const auto end = [this, onTimeout] {
        stopTest();
        onTimeout();
    };
    showContent(title, createCountdownContent(m_contentSize, getLangText(text), TEST_SECONDS, end), TextId::SKIP);
}

void TestCameraView::stopTest() {
    m_isTesting = false;
    unschedule(POLL_KEY);
}

void TestCameraView::showAlarmTrigger() {
    stopTest();
    m_step = Step::ALARM_TRIGGER;
    ui::Layout* content = createContent();
    content->addChild(createAlarmTriggerSetup(m_contentSize.width, m_camera.id, m_camera.hub, m_camera.address));
    content->addChild(createLayoutWithSize({m_contentSize.width, 20}));
    auto* hint = UITemplateLayout::create();
    hint->loadLeftTextAtMargin({m_contentSize.width, SmallFontSize}, getLangText(TextId::SET_UP_LATER));
    content->addChild(hint);
    content->addChild(createLayoutWithSize({m_contentSize.width, 20}));
    content->addChild(BottomButton::create(
        {m_contentSize.width, 80}, getLangText(TextId::SKIP), getLangText(TextId::NEXT), [](Ref*) { goHome(); },
        [this](Ref*) { showAlarmTest(); }));
    showContent(TextId::ALARM_TRIGGER_TITLE, content);
}

void TestCameraView::askForRecordings() const {
    SGTime now;
    now.setNow();
    MYJson::Value body;
    body["start"] = 0;
    body["end"] = static_cast<MYJson::Int64>(now.toEpochMillis());
    body["Limit"] = 60;
    body["cameraId"] = m_camera.id;
    body["ScanIndexForward"] = true;
    body["tag"] = "AddCameraView";
    requestFromServer(FrameCommand::RECORDING_LIST, jsonToString(body));
}
