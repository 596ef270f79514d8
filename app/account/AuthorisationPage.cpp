#include "app/account/AuthorisationPage.h"
#include "app/net/account/ServerRequests.h"
#include "app/ui/Pages.h"

#include "app/account/KeyRecord.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/net/FrameFormat.h"
#include "app/net/ServerChangeMgr.h"
#include "app/net/account/SignIn.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "engine/core/Scene.h"

using namespace engine;

bool AuthorisationPage::init(int userId, const std::string& signInReply) {
    if (!SignInPage::init())
        return false;
    m_userId = userId;
    m_signInReply = signInReply;
    addTopBar(getLangText(TextId::AUTHORISATION_TITLE));
    return true;
}

void AuthorisationPage::onBack() {
    signOff();
    goToLogin();
}

void AuthorisationPage::onServerFrameEvent(EventCustonServerFrame* frame) {
    endBusy();
    if (frame->getType() == FRAME_REPLY)
        onReply(frame->getCommand(), stringToJson(frame->getBody()));
}

void AuthorisationPage::sendRequest(FrameCommand command, const MYJson::Value& body) {
    m_lastRequest = command;
    queueForServer(command, jsonToString(body));
    showBusy();
}

void AuthorisationPage::stopWaiting() {
    // What the user takes for failed mustn't happen later.
    ServerChangeMgr::getInstance()->withdraw(m_lastRequest);
    SignInPage::stopWaiting();
}

bool AuthorisationPage::registerPhone(const std::string& key) {
    const std::string encryptedKey = encryptKeyForPhone(key);
    if (encryptedKey.empty())
        return false;
    MYJson::Value body;
    body["deviceKey"] = encryptedKey;
    body["userId"] = m_userId;
    sendRequest(FrameCommand::USER_ADD_DEVICE, body);
    return true;
}

void AuthorisationPage::openMainScreen() const {
    openMainScreenOf(stringToJson(m_signInReply));
}
