#include "app/account/UserCode.h"

#include "app/account/KeyRecord.h"
#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/foundation/RandomIds.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/AccountData.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/PopListView.h"
#include "app/ui/widgets/UITemplateLayout.h"
#include "engine/platform/UserDefault.h"

using namespace engine;

namespace {
constexpr Color3B GREY{106, 106, 106};
constexpr int BOX_Z_ORDER = 1000;

// The next code is kept before the server hears of it: its answer may get lost, or the request come late. Nobody has
// seen that code until it counts, so it also serves the next renewal.

/// The settings take such a name for a secret's.
std::string nextCodeName(int userId) {
    return int32ToString(AccountData::getInstance()->getAccountId()) + '-' + int32ToString(userId) + "-2";
}

void saveNextCode(int userId, const std::string& code) {
    UserDefault::getInstance()->setString(nextCodeName(userId).c_str(), code);
    UserDefault::getInstance()->flush();
}

std::string loadNextCode(int userId) {
    return UserDefault::getInstance()->getString(nextCodeName(userId).c_str());
}

} // namespace

bool UserCode::load(const std::string& encryptedKey, const std::string& outdatedText) {
    m_isBeingRenewed = false;
    const std::string next = loadNextCode(m_userId);
    if (!decryptKeyOfUser(encryptedKey, next).empty()) {
        take(next);
        return true;
    }
    AccountData* account = AccountData::getInstance();
    m_text = account->loadUserAuthKey(m_userId);
    if (m_text.empty()) {
        m_text = getLangText(TextId::AUTHORISATION_CODE_NOT_KEPT);
    } else if (decryptKeyOfUser(encryptedKey, m_text).empty()) {
        account->saveUserAuthKey(m_userId, "");
        m_text = outdatedText;
    }
    return false;
}

void UserCode::setText(const std::string& text) {
    m_isBeingRenewed = false;
    m_text = text;
}

MYJson::Value UserCode::renew() {
    std::string next = loadNextCode(m_userId);
    if (next.empty()) {
        next = makeRandomKey();
        saveNextCode(m_userId, next);
    }
    m_isBeingRenewed = true;
    m_encryptedKey = encryptKeyForUser(AccountData::getInstance()->getStreamKey(), next);
    MYJson::Value request;
    request["userId"] = m_userId;
    request["userAuthKey"] = m_encryptedKey;
    return request;
}

bool UserCode::onRenewed() {
    const std::string next = loadNextCode(m_userId);
    if (next.empty())
        return false;
    take(next);
    return true;
}

void UserCode::take(const std::string& nextCode) {
    setText(nextCode);
    AccountData::getInstance()->saveUserAuthKey(m_userId, nextCode);
    saveNextCode(m_userId, "");
}

void UserCode::showBox(Node& page, TextId titleText, const std::function<void()>& onReset) const {
    const Size line(VisibleSize.width - 80, 30);
    auto* text = UITemplateLayout::create();
    text->loadTitle(line, getLangText(titleText) + ":" + m_text);
    text->setTitleFontSize(static_cast<int>(LargeFontSize));
    text->setTitleColor(GREY);

    PopListView* box = PopListView::create(PopListView::Buttons::OK_AND_CANCEL);
    box->addItem(createLayoutWithSize(line));
    box->addItem(text);
    box->addItem(createLayoutWithSize(line));
    box->setOkCallback(onReset);
    box->setLayoutMode(PopListView::LayoutMode::ATTACHED);
    box->setOkButtonTitle(getLangText(TextId::RESET));
    box->setCancelButtonTitle(getLangText(TextId::OK));
    box->setButtonsFontSize(static_cast<int>(LargeFontSize));
    box->preferCancel(); // the old code opens nothing any more after a reset
    box->refreshLayout();
    page.addChild(box, BOX_Z_ORDER, PopListView::NAME);
}
