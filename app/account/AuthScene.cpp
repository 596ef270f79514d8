#include "app/account/AuthScene.h"
#include "app/ui/Pages.h"

#include "app/account/KeyRecord.h"
#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/net/AccountData.h"
#include "app/net/FrameCommands.h"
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

namespace {

void showAndGoToLogin(TextId text) {
    PopListView::showMessage(PopListView::NOBODY, getLangText(text), goToLogin);
}

} // namespace

Scene* AuthScene::create(int userId, const std::string& role, const std::string& signInReply) {
    auto page = makeRef<AuthScene>();
    return page->init(userId, role, signInReply) ? createSceneWith(page) : nullptr;
}

bool AuthScene::init(int userId, const std::string& role, const std::string& signInReply) {
    if (!AuthorisationPage::init(userId, signInReply))
        return false;
    addWidgets(role == "admin");
    return true;
}

void AuthScene::addWidgets(bool isAdministrator) {
    m_codeBox = createLoginInputBox(getLangText(TextId::AUTHORISATION_CODE_SHORT));
    add(m_codeBox, {.alignment = Alignment::PARENT_CENTER, .name = "code"});
    const std::string explanation =
        getLangText(isAdministrator ? TextId::ENTER_SECURITY_CODE : TextId::ASK_FOR_AUTHORISATION_CODE);
    add(createTextLayout({m_codeBox->getContentSize().width, 60}, explanation),
        {.alignment = Alignment::ABOVE_CENTER, .margin = {0, 0, 0, 60}, .target = "code"});

    add(createSubmitButton(getLangText(TextId::SUBMIT), [this](Ref*) { submit(); }),
        {.alignment = Alignment::PARENT_BOTTOM_CENTER, .margin = {0, 0, 0, 190 * HeightScale}});
    if (!isAdministrator)
        return;
    ui::Button* forgotten = createTitleButton(getLangText(TextId::FORGOTTEN_SECURITY_CODE), [this](Ref*) {
        sendRequest(FrameCommand::USER_RESET_CODE, MYJson::Value());
    });
    forgotten->setTitleFontSize(24);
    add(forgotten, {.alignment = Alignment::PARENT_BOTTOM_CENTER, .margin = {0, 0, 0, 20}});
}

void AuthScene::submit() {
    MYJson::Value body;
    body["userId"] = AccountData::getInstance()->getLoginUserId();
    sendRequest(FrameCommand::USER_GET_INFO, body);
}

void AuthScene::onReply(FrameCommand command, const MYJson::Value& reply) {
    const bool isAccepted = jsonInt(reply, "status") == 1;
    if (command == FrameCommand::USER_GET_INFO) {
        if (isAccepted)
            onUserKey(jsonText(jsonMember(reply, "userInfo"), "auth_key"));
    } else if (command == FrameCommand::USER_ADD_DEVICE && isAccepted) {
        AccountData* account = AccountData::getInstance();
        account->saveUserAuthKey(account->getLoginUserId(), m_codeBox->getText());
        openMainScreen();
    } else if (command == FrameCommand::USER_RESET_CODE && isAccepted) {
        showAndGoToLogin(TextId::SECURITY_CODE_MAILED);
    } else if (command == FrameCommand::USER_ADD_DEVICE || command == FrameCommand::USER_RESET_CODE) {
        showRefusal(reply);
    }
}

void AuthScene::onUserKey(const std::string& encryptedKey) {
    AccountData* account = AccountData::getInstance();
    if (encryptedKey.empty()) {
        account->saveUserAuthKey(account->getLoginUserId(), "");
        showAndGoToLogin(TextId::AUTHORISATION_CODE_USED);
        return signOff();
    }
    const std::string key = decryptKeyOfUser(encryptedKey, m_codeBox->getText());
    if (key.empty())
        return showText(TextId::WRONG_AUTHORISATION_CODE);
    account->setStreamKey(key);
    if (!registerPhone(key))
        showText(TextId::WRONG_AUTHORISATION_CODE);
}
