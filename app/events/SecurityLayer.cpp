#include "app/events/SecurityLayer.h"
#include "app/net/FrameCommands.h"
#include "app/net/account/ServerRequests.h"
#include "app/ui/Pages.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/net/AccountData.h"
#include "app/net/FrameFormat.h"
#include "app/net/SecurityData.h"
#include "app/ui/GlobalMethod.h"
#include "app/ui/SecurityLook.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "app/ui/widgets/TopBar.h"
#include "engine/ui/Button.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Text.h"

#include <algorithm>

using namespace engine;

namespace {

/// A state that the user can choose.
struct Choice {
    const char* statusWord;
    FrameCommand command;
    TextId text;
    const char* icon;
    const char* picture;
};

constexpr Choice CHOICES[] = {
    Choice{"disarmed", FrameCommand::SECURITY_DISARM, TextId::DISARM, "main-arm-disarm-icon.png",
           "security-disarmed.png"},
    Choice{"armed_away", FrameCommand::SECURITY_AWAY, TextId::ARM_AWAY, "main-arm-away-icon.png", "security-away.png"},
    Choice{"armed_stay", FrameCommand::SECURITY_STAY, TextId::ARM_STAY, "main-arm-stay-icon.png", "security-stay.png"},
};

constexpr char OFFLINE[] = "offline";
constexpr char UNKNOWN_PICTURE[] = "security-unknown.png";
constexpr int REPLY_SECONDS = 60; // the connection's end is told earlier
constexpr float BUTTON_HEIGHT = 100;
constexpr float BUTTON_GAP = 20;
constexpr float BOTTOM_MARGIN = 60;
constexpr float ICON_X = 70;
constexpr int STATE_SIZE = 44;

} // namespace

SecurityLayer* SecurityLayer::create(const Size& size) {
    auto page = makeRef<SecurityLayer>();
    return page->init(size) ? page.autorelease() : nullptr;
}

bool SecurityLayer::init(const Size& size) {
    if (!BaseLayout::init())
        return false;
    setContentSize(size);
    addBackground();
    addTopBar(getLangText(TextId::SECURITY));
    addMenuButton();
    addButtons();
    addState();
    refresh();
    return true;
}

void SecurityLayer::addButtons() {
    const Size size(m_contentSize.width - 2 * PAGE_MARGIN, BUTTON_HEIGHT);
    float y = BOTTOM_MARGIN + BUTTON_HEIGHT / 2;
    for (std::size_t i = std::size(CHOICES); i-- > 0; y += BUTTON_HEIGHT + BUTTON_GAP) {
        const Choice& choice = CHOICES[i];
        auto* button = ui::Button::create("pub_bu_lightblack.png");
        button->setNineSliceEnabled(true);
        button->setContentSize(size);
        button->setPosition(Vec2(m_contentSize.width / 2, y));
        button->setPressedZoom(0.02f);
        button->setName(choice.statusWord);
        button->setClickCallback([this, command = choice.command](Ref*) { requestState(command); });

        auto* icon = ui::ImageView::create(choice.icon);
        icon->setPosition(Vec2(ICON_X, BUTTON_HEIGHT / 2));
        button->addChild(icon);
        addLabel(*button, getLangText(choice.text), LargeFontSize, {size.width / 2, BUTTON_HEIGHT / 2});
        addChild(button);
    }
}

void SecurityLayer::addState() {
    const float middle = m_contentSize.width / 2;
    const float buttonsTop = BOTTOM_MARGIN + std::size(CHOICES) * (BUTTON_HEIGHT + BUTTON_GAP);
    m_stateText = addLabel(*this, "", STATE_SIZE, {middle, buttonsTop + 60});

    const float bottom = buttonsTop + 110;
    const float height = m_contentSize.height - StatusBarHeight - TOP_BAR_HEIGHT - bottom;
    m_picture = ui::ImageView::create(UNKNOWN_PICTURE);
    m_picture->setScale(std::clamp(height / m_picture->getContentSize().height, 0.1f, 1.0f));
    m_picture->setPosition(Vec2(middle, bottom + height / 2));
    addChild(m_picture);
}

void SecurityLayer::refresh() {
    const std::string word = AccountData::getInstance()->getSecurityData()->getStatusWord();
    const std::string title = getSecurityLook(word).title;
    m_stateText->setString(title.empty() ? getLangText(TextId::UNKNOWN) : title);
    const char* picture = word == "alarm" ? "security-alarm.png" : UNKNOWN_PICTURE;
    for (const Choice& choice : CHOICES) {
        const bool isCurrent = word == choice.statusWord;
        auto* button = static_cast<ui::Button*>(getChildByName(choice.statusWord));
        const Size size = button->getContentSize();
        button->loadNormalImage(isCurrent ? BUTTON_BACKGROUND_IMAGE : "pub_bu_lightblack.png");
        button->setContentSize(size); // it took the picture's
        if (isCurrent)
            picture = choice.picture;
    }
    m_picture->loadImage(picture);
    if (word == OFFLINE && isBusy()) {
        endBusy();
        showText(TextId::SERVER_UNREACHABLE);
    }
}

void SecurityLayer::onEnter() {
    BaseLayout::onEnter();
    ovq::EventCustonListenerManager::getInstance()->addListener(this);
}

void SecurityLayer::onExit() {
    BaseLayout::onExit();
    ovq::EventCustonListenerManager::getInstance()->removeListener(this);
}

void SecurityLayer::backView() {
    if (!closeOverlay() && !closeMenu())
        goHome();
}

void SecurityLayer::onMenuKey() {
    toggleMenu();
}

void SecurityLayer::requestState(FrameCommand command) {
    // At once or not at all: nobody reckons with it any more once the connection is back.
    if (!requestFromServer(command))
        return showText(TextId::SERVER_UNREACHABLE);
    showBusy(REPLY_SECONDS);
}

void SecurityLayer::onServerFrameEvent(EventCustonServerFrame* frame) {
    const auto isAsked = [frame](const Choice& choice) { return choice.command == frame->getCommand(); };
    if (frame->getType() != FRAME_REPLY || std::none_of(std::begin(CHOICES), std::end(CHOICES), isAsked))
        return;
    endBusy();
    const MYJson::Value reply = stringToJson(frame->getBody());
    if (jsonInt(reply, "status") != 1)
        showRefusal(reply);
}
