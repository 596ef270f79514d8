#include "app/zwave/ZWaveControllerSettings.h"
#include "app/ui/Pages.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/net/FrameFormat.h"
#include "app/ui/GlobalMethod.h"
#include "app/ui/widgets/BottomButton.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "app/ui/widgets/PopListView.h"
#include "app/ui/widgets/ProgressContent.h"
#include "app/ui/widgets/UIEditCellButton.h"
#include "app/ui/widgets/UIEditInfoCellLayout.h"
#include "app/zwave/ZWaveAddDevice.h"
#include "app/zwave/ZWavePages.h"
#include "app/zwave/ZWaveRemoveDevice.h"
#include "engine/ui/Button.h"
#include "engine/ui/ListView.h"

using namespace engine;

namespace {
constexpr int RESET_SECONDS = 120;
constexpr auto SERVER = static_cast<unsigned>(SERVER_ADDR_ID);
} // namespace

ZWaveControllerSettings* ZWaveControllerSettings::create(Size size, unsigned addrId, unsigned homeId) {
    auto page = makeRef<ZWaveControllerSettings>();
    if (!page->init(size, getLangText(TextId::ZWAVE_HUB_TITLE)))
        return nullptr;
    page->m_addrId = addrId;
    page->m_homeId = homeId;
    return page.autorelease();
}

void ZWaveControllerSettings::onEnter() {
    ZWavePage::onEnter();
    MYJson::Value body;
    body["addrId"] = m_addrId;
    request(FrameCommand::CONNECTION_STATE, SERVER, body);
}

void ZWaveControllerSettings::onBack() {
    openZWaveControllers();
}

// ---- Actions

void ZWaveControllerSettings::showLayoutList() {
    addAction(getLangText(TextId::ADD_DEVICE), [this] {
        GlobalMethod::loadMainPart(ZWaveAddDevice::create(VisibleSize, m_addrId, m_homeId), PageId::ZWAVE_ADD_DEVICE);
    });
    addAction(getLangText(TextId::REMOVE_DEVICE), [this] {
        GlobalMethod::loadMainPart(ZWaveRemoveDevice::create(VisibleSize, m_addrId, m_homeId),
                                   PageId::ZWAVE_REMOVE_DEVICE);
    });
    addAction(getLangText(TextId::UPDATE_ZWAVE_NETWORK),
              [this] { request(FrameCommand::ZWAVE_UPDATE_NETWORK, m_addrId); });
    addAction("Discovery", [this] { request(FrameCommand::ZWAVE_DISCOVER, m_addrId); });
    addAction(getLangText(TextId::RESET_CONTROLLER), [this] { addPasswordView(); });
}

void ZWaveControllerSettings::addAction(const std::string& title, const std::function<void()>& onTap) {
    const Size size(getContentSize().width, ROW_HEIGHT);
    addRow(UIEditCellButton::createValueCell(size, title))->setSelectCallback([onTap](Ref*) { onTap(); });
}

void ZWaveControllerSettings::onAnswer(FrameCommand command, bool isSuccess, const MYJson::Value& reply) {
    switch (command) {
    case FrameCommand::CONNECTION_STATE:
        if (!isSuccess)
            showText(TextId::CONTROLLER_OFFLINE);
        else if (getList()->getItems().empty())
            showLayoutList();
        break;
    case FrameCommand::ZWAVE_UPDATE_NETWORK:
        showText(isSuccess ? TextId::UPDATE_COMPLETED : TextId::UPDATE_FAILED);
        break;
    case FrameCommand::ZWAVE_DISCOVER:
        showText(isSuccess ? TextId::OPERATION_SUCCEEDED : TextId::CONTROLLER_OFFLINE);
        break;
    case FrameCommand::USER_CHECK_PASSWORD:
        if (isSuccess && jsonInt(reply, "isVerified") != 0)
            reset();
        else
            showText(TextId::WRONG_PASSWORD);
        break;
    case FrameCommand::ZWAVE_RESET:
        if (!isSuccess)
            showText(TextId::CONTROLLER_OFFLINE);
        break;
    default:
        break;
    }
}

// ---- Reset

void ZWaveControllerSettings::addPasswordView() {
    const Size& size = getContentSize();
    getList()->removeAllItems();
    addRow(createLayoutWithSize({size.width, 0.1f * size.height}));
    m_password = addRow(UIEditInfoCellLayout::create({size.width, ROW_HEIGHT}, getLangText(TextId::INPUT_PASSWORD)));
    m_password->setInputFlag(ui::EditBox::InputFlag::PASSWORD);
    addRow(createLayoutWithSize({size.width, 20}));
    addRow(BottomButton::create({size.width, SMALL_ROW_HEIGHT}, getLangText(TextId::RESET),
                                [this](Ref*) { confirmReset(); }));
}

void ZWaveControllerSettings::confirmReset() {
    const std::string password = m_password->getText();
    if (password.empty())
        return;
    const auto checkPassword = [this, password] {
        MYJson::Value body;
        body["password"] = password;
        requestQuietly(FrameCommand::USER_CHECK_PASSWORD, SERVER, body);
    };
    PopListView::showWarning(this, getLangText(TextId::CONFIRM_CONTROLLER_RESET), checkPassword);
}

void ZWaveControllerSettings::reset() {
    if (requestQuietly(FrameCommand::ZWAVE_RESET, m_addrId))
        showLayoutReset();
}

void ZWaveControllerSettings::showLayoutReset() {
    getList()->removeAllItems();
    m_password = nullptr;
    constexpr char EXPLANATION[] = "Zwave Controller is resetting.\nYou can choose to wait or skip.\n\n";
    addRow(createCountdownContent(getContentSize(), EXPLANATION, RESET_SECONDS, goHome));
    ui::Button* skip = createPageButton("skip", [](Ref*) { goHome(); });
    ui::Layout* row = createLayoutWithSize({getContentSize().width, skip->getContentSize().height});
    skip->setPosition(Vec2(row->getContentSize().width / 2, row->getContentSize().height / 2));
    row->addChild(skip);
    addRow(row);
}
