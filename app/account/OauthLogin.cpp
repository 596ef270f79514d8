#include "app/account/OauthLogin.h"
#include "app/ui/Pages.h"

#include "app/account/OauthWebWiew.h"
#include "app/account/SignInSequence.h"
#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/foundation/NativeProxy.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/ClientKeys.h"
#include "app/net/FrameFormat.h"
#include "app/net/account/SignIn.h"
#include "app/ui/GlobalMethod.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/PopListView.h"
#include "engine/core/Log.h"
#include "engine/core/Scene.h"

#include <vector>

using namespace engine;

namespace {

constexpr float ADDRESS_LIMIT = 60; // seconds

constexpr char START[] = "startLoading"; // scheduled steps
constexpr char ADDRESS[] = "checkUrl";
constexpr char RETURN[] = "oauth";

} // namespace

Scene* OauthLogin::createScene(const std::string& path) {
    auto page = makeRef<OauthLogin>();
    return page->init(path) ? createSceneWith(page) : nullptr;
}

bool OauthLogin::init(const std::string& path) {
    m_path = path + "?state=" + replaceAll(percentEncode(getLocalTimeZoneName()), "%20", "+");
    return ConnectingPage::init();
}

void OauthLogin::onEnter() {
    ConnectingPage::onEnter();
    const auto start = [this](float) {
        if (WebBaseUrl.empty())
            showBusy(LoadingLayer::REPLY_SECONDS, LoadingLayer::OnTimeout::LEAVE);
        schedule([this](float seconds) { waitForAddress(seconds); }, ADDRESS);
    };
    scheduleOnce(start, 0.1F, START); // once this is the running scene
}

// ---- The provider's page

void OauthLogin::waitForAddress(float seconds) {
    if (!WebBaseUrl.empty()) {
        unschedule(ADDRESS);
        endBusy();
        openPage();
        return;
    }
    m_waitedForAddress += seconds;
    if (m_waitedForAddress > ADDRESS_LIMIT) {
        unschedule(ADDRESS);
        fail(getLangText(TextId::NETWORK_ERROR));
    }
}

void OauthLogin::openPage() {
    ReturnUrlQuery.clear(); // an address that was opened earlier could be anybody's
    schedule([this](float) { waitForReturn(); }, RETURN);
    const std::string url = WebBaseUrl + m_path;
    if (getSystemVersionFloat() < 9)
        addChild(OauthWebWiew::create(VisibleSize, url));
    else
        openUrlInSafariView(url.c_str());
}

void OauthLogin::waitForReturn() {
    if (ReturnUrlQuery.empty())
        return;
    unschedule(RETURN);
    takeReturn();
}

void OauthLogin::takeReturn() {
    for (const std::string& part : splitString(ReturnUrlQuery, "&")) {
        const std::vector<std::string> pieces = splitString(part, "=");
        if (pieces.size() < 2)
            continue;
        if (pieces[0] == "type")
            m_type = pieces[1];
        else if (pieces[0] == "uuid")
            m_uuid = pieces[1];
    }
    ReturnUrlQuery.clear();
    if (m_type.empty() || m_uuid.empty())
        fail(getLangText(TextId::OAUTH_FAILED));
    else
        connectToGateway();
}

// ---- Requests and replies

void OauthLogin::requestSignIn() {
    MYJson::Value request;
    request["publicKey"] = readClientPublicKey();
    request["type"] = m_type;
    request["uuid"] = m_uuid;
    queueSignInRequest(FrameCommand::FIND_SERVER, request);
}

void OauthLogin::onServerFrameEvent(EventCustonServerFrame* frame) {
    const FrameCommand command = frame->getCommand();
    if (frame->getType() != FRAME_REPLY ||
        (command != FrameCommand::FIND_SERVER && command != FrameCommand::OAUTH_LOGIN))
        return;
    const MYJson::Value reply = stringToJson(frame->getBody());
    if (jsonInt(reply, "status") != 1)
        fail(jsonText(reply, "message"));
    else if (command == FrameCommand::FIND_SERVER)
        onServerFound(reply);
    else
        onSignedIn(frame->getBody());
}

void OauthLogin::onServerFound(const MYJson::Value& reply) {
    const MYJson::Value& server = jsonMember(reply, "serverInfo");
    if (server.isNull())
        return fail(jsonText(reply, "message"));
    const std::string type = jsonText(reply, "type");
    const std::string uuid = jsonText(reply, "uuid");
    if (type.empty() || uuid.empty()) {
        log("error 3948");
        return fail(getLangText(TextId::TOKEN_ERROR));
    }
    switchToServer(server);
    signIn(type, uuid);
}

void OauthLogin::signIn(const std::string& type, const std::string& uuid) {
    if (SelectedMode == 0)
        return fail(getLangText(TextId::MODE_ERROR), getLangText(TextId::ALERT));
    MYJson::Value request = createSignInRequest();
    request["type"] = type;
    request["uuid"] = uuid;
    queueSignInRequest(FrameCommand::OAUTH_LOGIN, request);
}

void OauthLogin::onSignedIn(const std::string& reply) {
    SignInSequence sequence;
    sequence.failureNote = getLangText(TextId::ALERT);
    sequence.onFailureClosed = goToLogin;
    if (sequence.run(reply) == SignInSequence::Outcome::FAILED)
        endWaiting();
}

void OauthLogin::fail(const std::string& title, const std::string& message) {
    endWaiting();
    PopListView::showMessage(PopListView::NOBODY, title, message, goToLogin);
}
