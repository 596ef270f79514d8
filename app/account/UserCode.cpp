#include "app/account/UserCode.h"

#include "app/account/KeyRecord.h"
#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/foundation/RandomIds.h"
#include "app/net/AccountData.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/PopListView.h"
#include "app/ui/widgets/UITemplateLayout.h"

using namespace engine;

namespace {
constexpr Color3B GREY{106, 106, 106};
constexpr int BOX_Z_ORDER = 1000;
} // namespace

void UserCode::load(const std::string& encryptedKey, const std::string& outdatedText) {
    AccountData* account = AccountData::getInstance();
    m_text = account->loadUserAuthKey(m_userId);
    if (m_text.empty()) {
        m_text = getLangText(TextId::AUTHORISATION_CODE_NOT_KEPT);
    } else if (decryptKeyOfUser(encryptedKey, m_text).empty()) {
        account->saveUserAuthKey(m_userId, "");
        m_text = outdatedText;
    }
}

MYJson::Value UserCode::renew() {
    m_nextCode = makeRandomKey();
    m_encryptedKey = encryptKeyForUser(AccountData::getInstance()->getStreamKey(), m_nextCode);
    MYJson::Value request;
    request["userId"] = m_userId;
    request["userAuthKey"] = m_encryptedKey;
    return request;
}

bool UserCode::onRenewed() {
    if (m_nextCode.empty())
        return false;
    m_text = m_nextCode;
    AccountData::getInstance()->saveUserAuthKey(m_userId, m_text);
    return true;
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
