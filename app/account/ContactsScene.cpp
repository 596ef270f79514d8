#include "app/account/ContactsScene.h"
#include "app/net/FrameCommands.h"
#include "app/net/account/ServerRequests.h"
#include "app/ui/Pages.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/foundation/LanguageManager.h"
#include "app/foundation/NativeProxy.h"
#include "app/net/AccountData.h"
#include "app/net/account/SignIn.h"
#include "app/ui/GlobalMethod.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/LoadingLayer.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "app/ui/widgets/PopListView.h"
#include "app/ui/widgets/SearchItem.h"
#include "app/ui/widgets/SearchListView.h"
#include "app/ui/widgets/UIEditCellButton.h"
#include "engine/core/Scene.h"
#include "engine/ui/ListView.h"

#include <string_view>
#include <vector>

using namespace engine;

namespace {

constexpr char NO_CHOICE[] = "-1";
constexpr Color4B GREY{166, 166, 166, 255};

std::string translateRegion(const std::string& name) {
    static constexpr struct {
        std::string_view name;
        TextId text;
    } REGIONS[] = {{"China", TextId::CHINA},
                   {"US", TextId::UNITED_STATES},
                   {"Japan", TextId::JAPAN},
                   {"Australia", TextId::AUSTRALIA}};
    for (const auto& region : REGIONS)
        if (region.name == name)
            return getLangText(region.text);
    return name;
}

bool offersRegions() {
    const AccountData* account = AccountData::getInstance();
    return account->getUserInfo().isAdmin() && !account->getRegions().empty();
}

/// Nobody waits for a reply.
void send(FrameCommand command, const std::string& member, const std::string& value) {
    MYJson::Value body;
    body[member] = value;
    requestFromServer(command, jsonToString(body));
}

} // namespace

ContactsScene* ContactsScene::create(Size size) {
    auto page = makeRef<ContactsScene>();
    return page->init(size) ? page.autorelease() : nullptr;
}

bool ContactsScene::init(Size size) {
    if (!FormPage::init(size, getLangText(TextId::SETTINGS_TITLE)))
        return false;
    // The way out needs no reply. It stands where it will stay, lest a tap that is meant for another row hit it.
    addRow(createLayoutWithSize({size.width, (offersRegions() ? 4 : 3) * ROW_HEIGHT}));
    addLogoutRow(logout);
    return true;
}

void ContactsScene::onEnter() {
    FormPage::onEnter();
    MYJson::Value body;
    body["timezone"] = true;
    request(FrameCommand::GET_TIMEZONE, body);
    static_cast<LoadingLayer*>(getChildByName(LoadingLayer::NAME))->setModal(false);
}

void ContactsScene::onReply(FrameCommand /*command*/, const MYJson::Value& reply) {
    if (jsonInt(reply, "status") == 1)
        loadLayout(jsonText(reply, "timezone"));
    else
        showRefusal(reply);
}

// Rows

void ContactsScene::loadLayout(const std::string& timezone) {
    m_timezone = timezone;
    getList()->removeAllItems();
    loadTimezone(timezone);
    loadLanguage();
    if (offersRegions())
        loadRegion();

    const std::string switchTitle = getLangText(TextId::SWITCH_APP_TYPE);
    addCell(switchTitle, switchTitle, "")->setSelectCallback(switchAppType);

    addLogoutRow(logout);
}

UIEditCellButton* ContactsScene::addCell(const std::string& name, const std::string& title, const std::string& value,
                                         const std::function<void(Ref*)>& onClosed) {
    const Size size(m_contentSize.width, ROW_HEIGHT);
    auto* cell = addRow(UIEditCellButton::createValueCell(size, title, value, onClosed));
    cell->setName(name);
    cell->setValueColor(GREY);
    return cell;
}

void ContactsScene::loadTimezone(const std::string& timezone) {
    m_timezoneCell = addCell("Timezone", getLangText(TextId::TIMEZONE), timezone);
    m_timezoneCell->fitValue();
    m_timezoneCell->setSelectCallback([this](Ref*) { openTimezoneList(); });
}

void ContactsScene::loadLanguage() {
    const std::vector<UIEditCellButton::Option> languages = {
        {std::to_string(LanguageManager::ENGLISH), getLangText(TextId::ENGLISH)},
        {std::to_string(LanguageManager::JAPANESE), getLangText(TextId::JAPANESE)},
        {std::to_string(LanguageManager::CHINESE), getLangText(TextId::CHINESE)},
    };
    const std::string current = LanguageManager::getInstance()->getLanguageName();
    m_languageCell = addCell("Language", getLangText(TextId::SELECT_LANGUAGE), current);
    m_languageCell->setOptions(languages);
    for (const UIEditCellButton::Option& language : languages)
        if (language.second == current)
            m_languageCell->setSelectedOption(language);
}

void ContactsScene::loadRegion() {
    const AccountData* account = AccountData::getInstance();
    std::vector<UIEditCellButton::Option> regions;
    for (const AccountData::Region& region : account->getRegions())
        regions.emplace_back(region.code, translateRegion(region.name));
    m_regionCell = addCell("Region", getLangText(TextId::SERVER_REGION), "", [this](Ref*) { confirmRegion(); });
    m_regionCell->setOptions(regions);
    m_regionCell->selectOptionByKey(account->getRegion());
}

// Choices

void ContactsScene::openTimezoneList() {
    auto* list = SearchListView::createForPage();
    for (const std::string& name : getKnownTimeZoneNames())
        list->addEntry(name);
    list->showEntries();
    list->setCurrentText(m_timezoneCell->getValue());
    list->setSelectCallback([this, list](Ref*) {
        m_timezoneCell->setValue(list->getSelectedItem()->getText());
        m_timezoneCell->fitValue();
        list->removeFromParent();
    });
    showPickList(list);
}

void ContactsScene::confirmRegion() {
    const std::string region = m_regionCell->getSelectedOption().first;
    if (region == NO_CHOICE || region == AccountData::getInstance()->getRegion())
        return;
    const auto onOk = [this, region] {
        MYJson::Value body;
        body["region"] = region;
        if (requestFromServer(FrameCommand::SET_REGION, jsonToString(body)))
            return;
        m_regionCell->selectOptionByKey(AccountData::getInstance()->getRegion());
        showText(TextId::SERVER_UNREACHABLE);
    };
    PopListView::showConfirm(this, getLangText(TextId::CONFIRM_SERVER_REGION), onOk);
}

// Ways out

void ContactsScene::onBack() {
    saveSettings();
    goHome();
}

void ContactsScene::saveSettings() const {
    if (!m_timezoneCell)
        return;
    LanguageManager::getInstance()->setLanguage(std::stoi(m_languageCell->getSelectedOption().first));
    const std::string timezone = m_timezoneCell->getValue();
    if (timezone == m_timezone) // which mustn't arrive later, over somebody else's choice
        return send(FrameCommand::SET_TIMEZONE, "timezone", timezone);
    MYJson::Value body;
    body["timezone"] = timezone;
    notifyService(FrameCommand::SET_TIMEZONE, jsonToString(body), AccountData::getInstance()->getSessionNumber());
}

void ContactsScene::switchAppType(Ref* /*sender*/) {
    GlobalMethod::getInstance()->setSceneControl(nullptr);
    goToModeChange();
}

void ContactsScene::logout() {
    signOff();
    goToModeChoice();
}
