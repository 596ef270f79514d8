#include "app/account/AutoLogin.h"
#include "app/ui/Pages.h"

#include "app/account/ChangeMode.h"
#include "app/account/LoginScene.h"
#include "app/account/SignInSequence.h"
#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/AccountData.h"
#include "app/net/ClientKeys.h"
#include "app/net/DeviceMode.h"
#include "app/net/FrameFormat.h"
#include "app/net/ServerChangeMgr.h"
#include "app/net/account/SignIn.h"
#include "app/ui/ConnectionNotice.h"
#include "app/ui/GlobalMethod.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/PopListView.h"
#include "engine/core/Director.h"
#include "engine/core/Scene.h"
#include "engine/platform/UserDefault.h"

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
        Director::getInstance()->replaceScene(LoginScene::createScene());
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
    m_userId = userId;
    m_token = token;
    return true;
}

void AutoLogin::onEnter() {
    ConnectingPage::onEnter();
    if (m_mode == 0 || m_userId == 0 || m_token.empty())
        Director::getInstance()->replaceScene(ChangeMode::createScene());
    else
        scheduleOnce([this](float) { connect(); }, 0.01F, START); // once this is the running scene
}

void AutoLogin::requestSignIn() {
    // On an account's own server the connection has asked already.
    if (ServerChangeMgr::getInstance()->isOnGateway())
        queueSignInRequest(FrameCommand::FIND_SERVER, createRequest());
}

MYJson::Value AutoLogin::createRequest() const {
    MYJson::Value request;
    request["publicKey"] = readClientPublicKey();
    request["userId"] = m_userId;
    request["token"] = m_token;
    return request;
}

void AutoLogin::signInOn(const MYJson::Value& server) {
    switchToServer(server);
    AccountData::getInstance()->setAESKey(hexToBytes(m_token));
    MYJson::Value request = createRequest();
    request["mode"] = m_mode;
    queueSignInRequest(FrameCommand::USER_RELOGIN, request);
}

void AutoLogin::onServerFrameEvent(EventCustonServerFrame* frame) {
    const FrameCommand command = frame->getCommand();
    if (command == FrameCommand::NET_ERROR)
        return followConnectionNotice(frame->getBody());
    if (frame->getType() != FRAME_REPLY ||
        (command != FrameCommand::FIND_SERVER && command != FrameCommand::USER_RELOGIN))
        return;
    const MYJson::Value reply = stringToJson(frame->getBody());
    const bool isAccepted = jsonInt(reply, "status") == 1;
    if (command == FrameCommand::FIND_SERVER)
        onServerFound(reply, isAccepted);
    else if (isAccepted)
        onSignedIn(frame->getBody());
    else
        onSignInRefused(reply);
}

void AutoLogin::onServerFound(const MYJson::Value& reply, bool isAccepted) {
    const MYJson::Value& server = jsonMember(reply, "serverInfo");
    if (isAccepted && !server.isNull())
        signInOn(server);
    else
        showRefusal(reply);
}

void AutoLogin::onSignedIn(const std::string& reply) {
    SignInSequence sequence;
    sequence.openMainScreen = openMainScreenOrCall;
    sequence.onFailureClosed = goToLoginOf(m_mode);
    if (sequence.run(reply) == SignInSequence::Outcome::FAILED)
        stopWaiting();
}

void AutoLogin::onSignInRefused(const MYJson::Value& reply) {
    const std::string host = jsonText(reply, "server_ip");
    if (!host.empty()) {
        signInOn(reply);
        UserDefault::getInstance()->setString("AppserverIp", host);
        UserDefault::getInstance()->setInt("AppserverPort", static_cast<std::uint16_t>(jsonInt(reply, "server_port")));
    } else if (jsonInt(reply, "code") == SESSION_EXPIRED) {
        showRefusal(reply);
    }
}

void AutoLogin::showRefusal(const MYJson::Value& reply) {
    stopWaiting();
    PopListView::showMessage(jsonText(reply, "message"), goToLoginOf(m_mode));
}
