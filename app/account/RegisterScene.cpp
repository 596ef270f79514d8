#include "app/account/RegisterScene.h"
#include "app/net/FrameCommands.h"
#include "app/ui/Pages.h"

#include "app/account/SignInSequence.h"
#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/foundation/NativeProxy.h"
#include "app/net/AccountData.h"
#include "app/net/ClientKeys.h"
#include "app/net/FrameFormat.h"
#include "app/net/account/SignIn.h"
#include "app/ui/GlobalMethod.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/LoginWidgets.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "app/ui/widgets/PopListView.h"
#include "app/ui/widgets/TextLayout.h"
#include "engine/core/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/EditBox.h"

using namespace engine;

Scene* RegisterScene::createScene() {
    auto page = makeRef<RegisterScene>();
    return page->init() ? createSceneWith(page) : nullptr;
}

bool RegisterScene::init() {
    if (!SignInPage::init())
        return false;
    addTopBar(getLangText(TextId::REGISTRATION_TITLE));
    addWidgets();
    showStep(Step::ENTER);
    return true;
}

void RegisterScene::addWidgets() {
    m_confirmBox = createLoginInputBox(getLangText(TextId::ACCOUNT_EMAIL));
    add(m_confirmBox, {.alignment = Alignment::PARENT_CENTER, .name = "confirm"});
    const float width = m_confirmBox->getContentSize().width;
    m_confirmHint = createTextLayout({width, 50}, getLangText(TextId::REPEAT_EMAIL));
    add(m_confirmHint, {.alignment = Alignment::ABOVE_CENTER, .margin = {0, 0, 0, 30}, .target = "confirm"});

    m_button =
        createSubmitButton(getLangText(TextId::NEXT), [this](Ref*) { m_step == Step::ENTER ? enter() : confirm(); });
    add(m_button, {.alignment = Alignment::PARENT_BOTTOM_RIGHT,
                   .margin = {0, 0, (VisibleSize.width - width) / 2, 190 * HeightScale},
                   .name = "button"});

    m_passwordBox = createLoginPasswordBox(getLangText(TextId::PASSWORD));
    add(m_passwordBox, {.alignment = Alignment::ABOVE_RIGHT,
                        .margin = {0, 0, 0, 240 * HeightScale},
                        .name = "password",
                        .target = "button"});
    m_emailBox = createLoginInputBox(getLangText(TextId::EMAIL));
    add(m_emailBox, {.alignment = Alignment::ABOVE_RIGHT, .margin = {0, 0, 0, 40}, .target = "password"});
}

void RegisterScene::showStep(Step step) {
    m_step = step;
    const bool isFirst = step == Step::ENTER;
    m_emailBox->setVisible(isFirst);
    m_passwordBox->setVisible(isFirst);
    m_confirmBox->setVisible(!isFirst);
    m_confirmHint->setVisible(!isFirst);
    m_button->setTitleText(getLangText(isFirst ? TextId::NEXT : TextId::SUBMIT));

    m_emailBox->setText(m_email);
    m_passwordBox->setText("");
    m_confirmBox->setText("");
}

void RegisterScene::onBack() {
    if (m_step == Step::CONFIRM)
        showStep(Step::ENTER);
    else
        goToLogin();
}

void RegisterScene::enter() {
    const std::string email = m_emailBox->getText();
    const std::string password = m_passwordBox->getText();
    if (email.empty() || password.empty())
        return showText(TextId::INCOMPLETE_INFORMATION);
    if (GlobalMethod::isInvalidEmail(email))
        return showText(TextId::EMAIL_FORMAT_ERROR);
    if (GlobalMethod::isInvalidPassword(password))
        return showText(TextId::WEAK_PASSWORD);
    m_email = email;
    m_password = password;
    showStep(Step::CONFIRM);
}

void RegisterScene::confirm() {
    if (m_confirmBox->getText() == m_email)
        sendRegistration();
    else
        showText(TextId::DIFFERENT_EMAILS);
}

// ---- Requests

void RegisterScene::sendRegistration() {
    MYJson::Value body;
    body["email"] = m_email;
    body["password"] = m_password;
    body["timezone"] = getLocalTimeZoneName();
    showBusy();
    queueSignInRequest(FrameCommand::REGISTER, body);
}

void RegisterScene::findServer() {
    MYJson::Value body;
    body["publicKey"] = readClientPublicKey();
    body["email"] = m_email;
    body["password"] = m_password;
    showBusy();
    queueSignInRequest(FrameCommand::FIND_SERVER, body);
}

void RegisterScene::signIn() {
    if (SelectedMode == 0 || m_email.empty() || m_password.empty())
        return;
    MYJson::Value body = createSignInRequest();
    body.removeMember("timezone"); // the account has it from the registration
    body["email"] = m_email;
    body["password"] = m_password;
    queueSignInRequest(FrameCommand::USER_LOGIN, body);
}

// ---- Replies

void RegisterScene::onServerFrameEvent(EventCustonServerFrame* frame) {
    if (frame->getType() != FRAME_REPLY)
        return;
    const MYJson::Value reply = stringToJson(frame->getBody());
    switch (frame->getCommand()) {
    case FrameCommand::REGISTER:
        return onRegistered(reply);
    case FrameCommand::FIND_SERVER:
        return onServerFound(reply);
    case FrameCommand::USER_LOGIN:
        return onSignedIn(reply, frame->getBody());
    default:
        return;
    }
}

void RegisterScene::onRegistered(const MYJson::Value& reply) {
    endBusy();
    if (jsonInt(reply, "status") == 1)
        return PopListView::showMessage(this, getLangText(TextId::REGISTERED), [this] { findServer(); });
    PopListView::showMessage(this, jsonText(reply, "message"), [this] {
        m_password.clear();
        showStep(Step::ENTER);
    });
}

void RegisterScene::onServerFound(const MYJson::Value& reply) {
    const MYJson::Value& server = jsonMember(reply, "serverInfo");
    if (jsonInt(reply, "status") == 1 && !server.isNull()) {
        switchToServer(server);
        showBusy(); // anew, for another connection
        return signIn();
    }
    endBusy();
    showRefusal(reply);
}

void RegisterScene::onSignedIn(const MYJson::Value& reply, const std::string& text) {
    endBusy();
    if (jsonInt(reply, "status") != 1)
        return goToLogin();
    AccountData::getInstance()->saveCredentials(m_email, m_password); // not before: only a sign-out forgets them
    SignInSequence sequence;
    sequence.isAccountNew = true;
    sequence.onFailureClosed = goToLogin;
    sequence.run(text);
}
