#include "app/account/AutoLogin.h"
#include "app/ui/Pages.h"

#include "app/account/SignInSequence.h"
#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/net/DeviceMode.h"
#include "app/net/FrameFormat.h"
#include "app/net/ServerChangeMgr.h"
#include "app/net/account/StoredPassword.h"
#include "app/ui/GlobalMethod.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/PopListView.h"
#include "engine/core/Scene.h"

using namespace engine;

namespace {

constexpr int SESSION_EXPIRED = 102; // "code" of a refusal

constexpr char START[] = "show"; // a scheduled step

/// A call that was answered before the program ran is waiting for its camera.
bool openMainScreenOrCall(int mode) {
    if (!openMainScreen(mode))
        return false;
    if (mode == VIEWER_MODE && CallAnswered)
        openLastCamera();
    return true;
}

/// For a box that leads to the login screen when it is closed.
PopListView::Action goToLoginOf(int mode) {
    return [mode] {
        SelectedMode = mode;
        goToLogin();
    };
}

} // namespace

Scene* AutoLogin::createScene(int mode, int userId, const std::string& token) {
    auto page = makeRef<AutoLogin>();
    return page->init(mode, userId, token) ? createSceneWith(page) : nullptr;
}

bool AutoLogin::init(int mode, int userId, const std::string& token) {
    if (!ConnectingPage::init())
        return false;
    m_mode = mode;
    m_hasSession = mode != 0 && userId != 0 && !token.empty();
    return true;
}

void AutoLogin::onEnter() {
    ConnectingPage::onEnter();
    if (m_hasSession)
        scheduleOnce([this](float) { connect(); }, 0.01F, START); // once this is the running scene
    else
        goToModeChoice();
}

void AutoLogin::requestSignIn() {
    ServerChangeMgr::getInstance()->getSessionKeeper().signIn();
}

void AutoLogin::onServerFrameEvent(EventCustonServerFrame* frame) {
    const FrameCommand command = frame->getCommand();
    if (frame->getType() != FRAME_REPLY ||
        (command != FrameCommand::FIND_SERVER && command != FrameCommand::USER_RELOGIN))
        return;
    const MYJson::Value reply = stringToJson(frame->getBody());
    if (jsonInt(reply, "status") != 1)
        onRefused(command, reply);
    else if (command == FrameCommand::USER_RELOGIN)
        onSignedIn(frame->getBody());
}

void AutoLogin::onSignedIn(const std::string& reply) {
    SignInSequence sequence;
    sequence.openMainScreen = openMainScreenOrCall;
    sequence.onFailureClosed = goToLoginOf(m_mode);
    // Also when another page follows: until that is there, this one must not ask for a second sign-in.
    if (sequence.run(reply) != SignInSequence::Outcome::STAYED)
        endWaiting();
}

void AutoLogin::onRefused(FrameCommand command, const MYJson::Value& reply) {
    // The rest of what a sign-in may be refused for passes.
    if (command == FrameCommand::USER_RELOGIN && jsonInt(reply, "code") != SESSION_EXPIRED)
        return;
    endWaiting();
    forgetStoredPassword();
    PopListView::showMessage(PopListView::NOBODY, jsonText(reply, "message"), goToLoginOf(m_mode));
}
