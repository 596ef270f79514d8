#include "app/account/LoginScene.h"
#include "app/net/FrameCommands.h"
#include "app/ui/Pages.h"

#include "app/account/OauthLogin.h"
#include "app/account/RegisterScene.h"
#include "app/account/SendEmail.h"
#include "app/account/SignInSequence.h"
#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/AccountData.h"
#include "app/net/ClientKeys.h"
#include "app/net/FrameFormat.h"
#include "app/net/ServerChangeMgr.h"
#include "app/net/account/SignIn.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/LoginWidgets.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "app/ui/widgets/PopListView.h"
#include "engine/core/Director.h"
#include "engine/core/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/EditBox.h"

using namespace engine;

namespace {

/// A button that shows another sign-in screen.
template <class Create>
ClickCallback leadTo(Create createScene) {
    return [createScene](Ref*) { Director::getInstance()->replaceScene(createScene()); };
}

ClickCallback leadToProvider(const char* path) {
    return leadTo([path] { return OauthLogin::createScene(path); });
}

void showAlert(TextId text) {
    PopListView::showMessage(getLangText(text), getLangText(TextId::ALERT));
}

} // namespace

Scene* LoginScene::createScene() {
    auto page = makeRef<LoginScene>();
    return page->init() ? createSceneWith(page) : nullptr;
}

bool LoginScene::init() {
    if (!SignInPage::init())
        return false;
    addTopBar(getLangText(TextId::LOGIN_TITLE));
    addLogo();
    addInputBoxes();
    addButtons();
    ServerChangeMgr::getInstance()->getSessionKeeper().rest();
    ServerChangeMgr::getInstance()->resetToGateway();
    return true;
}

void LoginScene::addInputBoxes() {
    m_emailBox = createLoginInputBox(getLangText(TextId::USERNAME_OR_EMAIL));
    m_passwordBox = createLoginPasswordBox(getLangText(TextId::PASSWORD));
    addBelowTop(m_emailBox, 430);
    addBelowTop(m_passwordBox, 530);
}

void LoginScene::addButtons() {
    ui::Button* account = createLoginButton("loginLayer/Login_Login_button.png", getLangText(TextId::CREATE_ACCOUNT),
                                            leadTo(RegisterScene::createScene));
    add(account, {.margin = {0, 950 * HeightScale, 0, 0}, .name = "account"});

    ui::Button* forgotten = createTitleButton(getLangText(TextId::FORGOTTEN_PASSWORD), leadTo(SendEmail::createScene));
    forgotten->setTitleFontSize(24);
    add(forgotten, {.alignment = Alignment::BELOW_CENTER, .margin = {0, 5, 0, 0}, .target = "account"});

    ui::Button* submitButton = createSubmitButton(getLangText(TextId::SUBMIT), [this](Ref*) { submit(); });
    submitButton->setNineSliceEnabled(true);
    submitButton->setContentSize({submitButton->getContentSize().width, account->getContentSize().height});
    add(submitButton,
        {.alignment = Alignment::ABOVE_RIGHT, .margin = {0, 0, 0, 200 * HeightScale}, .target = "account"});

    addBelowTop(createOauthButtonRow(leadToProvider("/auth/facebook"), leadToProvider("/auth/twitter"),
                                     leadToProvider("/auth/google")),
                780);
}

void LoginScene::onBack() {
    // A sign-in that is on its way would succeed with nobody to take it.
    ServerChangeMgr::getInstance()->resetToGateway();
    goToModeChoice();
}

void LoginScene::submit() {
    const std::string email = trimSpaces(m_emailBox->getText());
    const std::string password = m_passwordBox->getText();
    m_emailBox->setText(email); // what counts is what the user sees
    if (SelectedMode == 0)
        return showAlert(TextId::MODE_ERROR);
    if (email.empty())
        return showAlert(TextId::ENTER_USERNAME);
    if (password.empty())
        return showAlert(TextId::ENTER_PASSWORD);

    if (!ServerChangeMgr::getInstance()->isGatewaySelected())
        return sendLogin(email, password);
    MYJson::Value body;
    body["publicKey"] = readClientPublicKey();
    body["email"] = email;
    body["password"] = password;
    showBusy(25);
    queueSignInRequest(FrameCommand::FIND_SERVER, body);
}

void LoginScene::sendLogin(const std::string& email, const std::string& password) {
    MYJson::Value body = createSignInRequest();
    body["email"] = email;
    body["password"] = password;
    showBusy();
    queueSignInRequest(FrameCommand::USER_LOGIN, body);
}

void LoginScene::onServerFrameEvent(EventCustonServerFrame* frame) {
    const FrameCommand command = frame->getCommand();
    if (frame->getType() != FRAME_REPLY ||
        (command != FrameCommand::FIND_SERVER && command != FrameCommand::USER_LOGIN))
        return;
    endBusy();
    const MYJson::Value reply = stringToJson(frame->getBody());
    if (jsonInt(reply, "status") != 1)
        return showRefusal(reply);
    if (command == FrameCommand::FIND_SERVER)
        return onServerFound(reply);
    // Not before: only a sign-out forgets the password.
    AccountData::getInstance()->saveCredentials(m_emailBox->getText(), m_passwordBox->getText());
    SignInSequence().run(frame->getBody());
}

void LoginScene::onServerFound(const MYJson::Value& reply) {
    const MYJson::Value& server = jsonMember(reply, "serverInfo");
    if (server.isNull())
        return showRefusal(reply);
    const std::string email = jsonText(reply, "email");
    const std::string password = jsonText(reply, "password");
    if (email.empty() || password.empty())
        return;
    switchToServer(server);
    sendLogin(email, password);
}
