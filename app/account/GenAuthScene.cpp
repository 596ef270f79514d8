#include "app/account/GenAuthScene.h"
#include "app/ui/Pages.h"

#include "app/account/AuthScene.h"
#include "app/account/KeyRecord.h"
#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/foundation/RandomIds.h"
#include "app/net/AccountData.h"
#include "app/net/FrameCommands.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/LoginWidgets.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "app/ui/widgets/TextLayout.h"
#include "engine/core/Director.h"
#include "engine/core/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"

using namespace engine;

Scene* GenAuthScene::createScene(int userId, const std::string& signInReply) {
    auto page = makeRef<GenAuthScene>();
    return page->init(userId, signInReply) ? createSceneWith(page) : nullptr;
}

bool GenAuthScene::init(int userId, const std::string& signInReply) {
    if (!AuthorisationPage::init(userId, signInReply))
        return false;
    m_key = randomBytes(16);
    m_code = makeRandomKey();
    addWidgets();
    return true;
}

void GenAuthScene::addWidgets() {
    const float width = getLoginInputBoxSize().width;
    ui::Layout* explanation = createTextLayout({width, 600}, getLangText(TextId::NEW_SECURITY_CODE));
    ui::Text* code = ui::Text::create(m_code, AppFontFile, 36);
    code->setPosition(Vec2(width / 2, 494)); // where the explanation leaves room
    explanation->addChild(code);
    add(explanation, {.alignment = Alignment::PARENT_CENTER, .name = "text"});
    add(createSubmitButton(getLangText(TextId::FINISH), [this](Ref*) { finish(); }),
        {.alignment = Alignment::BELOW_RIGHT, .margin = {0, 30, 0, 0}, .target = "text"});
}

void GenAuthScene::finish() {
    // Another device may have made the account's key since this page opened, or do so at this moment. So this is asked
    // before the key is sent, and again when it has been accepted: the last one counts.
    MYJson::Value body;
    body["userId"] = getUserId();
    sendRequest(FrameCommand::USER_GET_INFO, body);
}

void GenAuthScene::onMadeKey(const std::string& encryptedKey) {
    AccountData* account = AccountData::getInstance();
    // This page's own is there already when only the reply to that was lost.
    if (!encryptedKey.empty() && decryptKeyOfUser(encryptedKey, m_code) != m_key) {
        account->setAuthKey(encryptedKey);
        Director::getInstance()->replaceScene(AuthScene::create(getUserId(), "admin", getSignInReply()));
        return;
    }
    if (!m_isKeySent)
        return sendKey();
    account->setStreamKey(m_key);
    account->saveUserAuthKey(account->getLoginUserId(), m_code);
    if (!registerPhone(m_key))
        showText(TextId::AUTHORISATION_KEY_ERROR);
}

void GenAuthScene::sendKey() {
    const std::string encryptedKey = encryptKeyForUser(m_key, m_code);
    AccountData::getInstance()->setAuthKey(encryptedKey);
    MYJson::Value body;
    body["userId"] = getUserId();
    body["userAuthKey"] = encryptedKey;
    sendRequest(FrameCommand::USER_SET_KEY, body);
}

void GenAuthScene::onReply(FrameCommand command, const MYJson::Value& reply) {
    if (command != FrameCommand::USER_GET_INFO && command != FrameCommand::USER_SET_KEY &&
        command != FrameCommand::USER_ADD_DEVICE)
        return;
    if (jsonInt(reply, "status") != 1)
        return showRefusal(reply);
    if (command == FrameCommand::USER_GET_INFO)
        return onMadeKey(jsonText(jsonMember(reply, "userInfo"), "auth_key"));
    if (command == FrameCommand::USER_ADD_DEVICE)
        return openMainScreen();
    m_isKeySent = true;
    finish();
}
