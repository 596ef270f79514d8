#include "app/net/SessionKeeper.h"

#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/AccountData.h"
#include "app/net/ClientDelegate.h"
#include "app/net/ClientKeys.h"
#include "app/net/DeviceMode.h"
#include "app/net/FrameFormat.h"
#include "app/net/LinuxNetMgr.h"
#include "app/net/ServerChangeMgr.h"
#include "app/net/account/SignIn.h"
#include "app/net/account/StoredSession.h"

#include <algorithm>

namespace {

constexpr int SESSION_EXPIRED = 102; // "code" of a refusal

// In a row, until a viewer gives up
constexpr int MOST_REFUSALS = 10;         // with their pauses, some six minutes
constexpr int MOST_REFUSALS_AT_START = 5; // half a minute: somebody waits for the page to sign in on

// Seconds
constexpr float FIRST_PAUSE = 1;
constexpr float LONGEST_PAUSE = 120;
constexpr float ANSWER_LIMIT = 30;
constexpr float SERVER_LIMIT = 60; // for the selected server to be ready
constexpr float SETTLED = 60;      // a session that lasts so long makes up for all failures

bool hasAccount() {
    return AccountData::getInstance()->getUserId() != -1;
}

/// Whether there is a session, and a person to tell of its end. Until the first reply only the stored mode says so.
bool isAttended() {
    const auto session = loadStoredSession();
    return session && !isCameraOrHub(hasAccount() ? AccountData::getInstance()->getMode() : session->mode);
}

} // namespace

void SessionKeeper::setState(State state) {
    m_state = state;
    m_stateTime = 0;
    if (state == State::RESTING || state == State::SIGNED_IN)
        m_refusals = 0;
}

void SessionKeeper::signIn() {
    if (m_state == State::FINDING_SERVER || m_state == State::SIGNING_IN)
        return;
    m_pause = 0;
    m_nextPause = FIRST_PAUSE;
    setState(State::WAITING_FOR_SERVER);
}

// ---- Steps

void SessionKeeper::tick(float seconds) {
    m_stateTime += seconds;
    const LinuxNetMgr& connection = *LinuxNetMgr::getInstance();
    switch (m_state) {
    case State::RESTING:
        break;
    case State::WAITING_FOR_SERVER:
        waitForServer();
        break;
    case State::FINDING_SERVER:
    case State::SIGNING_IN:
        if (connection.GetConnectState() != ConnectState::CONNECTED || m_stateTime > ANSWER_LIMIT) {
            m_refusals = 0;
            tryLater();
        }
        break;
    case State::SIGNED_IN:
        if (m_stateTime > SETTLED)
            m_nextPause = FIRST_PAUSE;
        if (!connection.isLoggedIn()) {
            m_pause = 0; // connecting anew takes its own time
            setState(State::WAITING_FOR_SERVER);
        }
        break;
    }
}

void SessionKeeper::waitForServer() {
    const float time = m_stateTime - m_pause;
    if (time >= 0 && m_servers.isReady()) {
        ask();
    } else if (time > SERVER_LIMIT) {
        m_refusals = 0;
        takeOtherWay();
        m_pause = 0;
        setState(State::WAITING_FOR_SERVER);
    }
}

void SessionKeeper::ask() {
    const auto session = loadStoredSession();
    if (!session)
        return rest();
    AccountData* account = AccountData::getInstance();
    account->setAESKey(hexToBytes(session->token));
    MYJson::Value body;
    body["publicKey"] = readClientPublicKey();
    body["userId"] = session->userId;
    body["token"] = session->token;

    FrameCommand command = FrameCommand::FIND_SERVER;
    if (m_servers.isGatewaySelected() && getCurrentServer() != m_namedServer) {
        setState(State::FINDING_SERVER);
    } else {
        command = FrameCommand::USER_RELOGIN;
        body["mode"] = hasAccount() ? account->getMode() : session->mode;
        setState(State::SIGNING_IN);
    }
    // Not by way of the queue, where other requests may wait for the sign-in.
    LinuxNetMgr::getInstance()->sendFrame(command, FRAME_REQUEST, jsonToString(body), FRAME_RSA, SERVER_ADDR_ID);
}

void SessionKeeper::tryLater() {
    lengthenPause();
    takeOtherWay();
    setState(State::WAITING_FOR_SERVER);
}

void SessionKeeper::lengthenPause() {
    m_pause = m_nextPause;
    m_nextPause = std::min(2 * m_nextPause, LONGEST_PAUSE);
}

void SessionKeeper::takeOtherWay() {
    m_namedServer = {};
    const ServerAddress last = loadAccountServer();
    if (!m_servers.isGatewaySelected())
        m_servers.resetToGateway();
    else if (last.port > 0)
        m_servers.switchServer(last.host, last.port);
}

void SessionKeeper::goTo(const MYJson::Value& server) {
    saveAccountServer(server);
    m_namedServer = loadAccountServer();
    m_servers.switchServer(m_namedServer.host, m_namedServer.port);
    setState(State::WAITING_FOR_SERVER);
}

// ---- What the service says

void SessionKeeper::onServerFrameEvent(EventCustonServerFrame* frame) {
    const FrameCommand command = frame->getCommand();
    if (command == FrameCommand::NET_ERROR) {
        onNotice(jsonInt(stringToJson(frame->getBody()), "code"));
    } else if (command == FrameCommand::FIND_SERVER) {
        if (m_state == State::FINDING_SERVER && frame->getType() == FRAME_REPLY)
            onServerFound(stringToJson(frame->getBody()));
    } else if (command == FrameCommand::USER_RELOGIN) {
        onSignInAnswered(frame->getBody());
    } else if (isSignIn(command) && jsonInt(stringToJson(frame->getBody()), "status") == 1) {
        m_nextPause = FIRST_PAUSE;
        setState(State::SIGNED_IN);
    }
}

void SessionKeeper::onServerFound(const MYJson::Value& reply) {
    const MYJson::Value& server = jsonMember(reply, "serverInfo");
    if (jsonInt(reply, "status") != 1 || server.isNull())
        return onRefused(reply);
    m_pause = 0;
    goTo(server);
}

void SessionKeeper::onSignInAnswered(const std::string& body) {
    const MYJson::Value reply = stringToJson(body);
    if (jsonInt(reply, "status") == 1) {
        setState(State::SIGNED_IN);
        AccountData* account = AccountData::getInstance();
        if (account->getMode() == 0)
            return account->setSocketId(jsonText(reply, "socketId")); // a page takes the rest, or asks for a mode
        account->parseLoginReply(body);
        account->setDeviceListChanged(true);
        ClientDelegate::getInstance()->onDevicesChanged();
    } else if (m_state != State::SIGNING_IN) {
        return;
    } else if (!jsonText(reply, "server_ip").empty()) {
        lengthenPause(); // lest two servers send it to and fro for ever
        goTo(reply);
    } else {
        onRefused(reply);
    }
}

void SessionKeeper::onRefused(const MYJson::Value& reply) {
    if (jsonInt(reply, "code") != SESSION_EXPIRED) {
        if (!isAttended() || ++m_refusals < (hasAccount() ? MOST_REFUSALS : MOST_REFUSALS_AT_START))
            return tryLater();
        // The service may only be busy, and hasn't called the session over: the next start tries it again.
        const StoredSession session = *loadStoredSession();
        signOut(jsonText(reply, "message"));
        return saveStoredSession(session);
    }
    rest();
    if (!hasAccount())
        return; // there is a page that tells the user
    AccountData::getInstance()->clearSession();
    ClientDelegate::getInstance()->onSessionEnded();
}

void SessionKeeper::onNotice(int code) {
    if (code == 1 || code == 2) {
        LinuxNetMgr::getInstance()->requestReconnect();
    } else if (code >= 3 && code <= 7 && m_state != State::RESTING) {
        // The service has signed this client out.
        if (code > 3 && isAttended())
            signOut(getLangText(TextId::LOGIN_ERROR));
        else
            tryLater();
    }
}

void SessionKeeper::signOut(const std::string& reason) {
    rest();
    AccountData::getInstance()->clearSession();
    ClientDelegate::getInstance()->onSignedOut(reason);
}
