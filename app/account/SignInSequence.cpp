#include "app/account/SignInSequence.h"
#include "app/net/account/ServerRequests.h"
#include "app/ui/Pages.h"

#include "app/account/AuthScene.h"
#include "app/account/GenAuthScene.h"
#include "app/account/KeyRecord.h"
#include "app/foundation/Crypto.h"
#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/AccountData.h"
#include "app/net/ClientKeys.h"
#include "app/net/account/SignIn.h"
#include "app/ui/widgets/PopListView.h"
#include "engine/core/Director.h"
#include "engine/core/Scene.h"

using engine::Director;

namespace {

void announcePushTokens(const MYJson::Value& reply) {
    if (PushToken.empty() || jsonText(jsonMember(reply, "pushInfo"), "push_token") == PushToken)
        return;
    MYJson::Value body;
    body["deviceType"] = OsName;
    body["pushToken"] = PushToken;
    if (!VoipPushToken.empty())
        body["pushTokenVoip"] = VoipPushToken;
    requestFromServer(FrameCommand::SET_PUSH_TOKEN, jsonToString(body));
}

} // namespace

SignInSequence::Outcome SignInSequence::run(const std::string& text) const {
    const MYJson::Value reply = stringToJson(text);
    AccountData* account = AccountData::getInstance();
    account->parseLoginReply(text);
    account->setMode(jsonInt(reply, "mode"));
    announcePushTokens(reply);

    const MYJson::Value& key = jsonMember(reply, "authInfo");
    return key.isNull() ? authorise(reply, text) : openWithKey(reply, jsonText(key, "auth_key"));
}

SignInSequence::Outcome SignInSequence::fail(TextId text) const {
    PopListView::showMessage(PopListView::NOBODY, getLangText(text), failureNote, onFailureClosed);
    return Outcome::FAILED;
}

SignInSequence::Outcome SignInSequence::openWithKey(const MYJson::Value& reply, const std::string& encryptedKey) const {
    if (encryptedKey.empty())
        return fail(TextId::USER_KEY_ERROR);
    std::string record = DecodeRSA(readClientPrivateKey(), hexToBytes(encryptedKey), 128);
    record = record.substr(0, record.find('\0')); // zeros fill the block
    if (record.empty())
        return fail(TextId::PRIVATE_KEY_ERROR);
    if (record.size() < KEY_RECORD_LENGTH)
        return fail(TextId::KEY_LENGTH_ERROR);
    const std::string key = readKeyRecord(record);
    if (key.empty())
        return fail(TextId::KEY_CHECKSUM_ERROR);

    AccountData::getInstance()->setStreamKey(key);
    const bool hasOpened = openMainScreen ? openMainScreen(jsonInt(reply, "mode")) : openMainScreenOf(reply);
    return hasOpened ? Outcome::LEFT : Outcome::STAYED;
}

SignInSequence::Outcome SignInSequence::authorise(const MYJson::Value& reply, const std::string& text) const {
    const MYJson::Value& user = jsonMember(reply, "userInfo");
    const int userId = jsonInt(user, "id");
    const std::string role = jsonText(user, "role");
    if (!jsonText(user, "auth_key").empty() && !isAccountNew) {
        Director::getInstance()->replaceScene(AuthScene::create(userId, role, text));
        return Outcome::LEFT;
    }
    if (role == "admin") {
        Director::getInstance()->replaceScene(GenAuthScene::createScene(userId, text));
        return Outcome::LEFT;
    }
    if (!isAccountNew) {
        signOff();
        return fail(TextId::AUTHORISATION_CODE_USED);
    }
    PopListView::showMessage(PopListView::NOBODY, getLangText(TextId::AUTHORISATION_CODE_USED), failureNote,
                             [onClosed = onFailureClosed] {
                                 signOff();
                                 if (onClosed)
                                     onClosed();
                             });
    return Outcome::FAILED;
}
