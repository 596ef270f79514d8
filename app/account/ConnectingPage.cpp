#include "app/account/ConnectingPage.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/net/ConnectionValues.h"
#include "app/net/LinuxNetMgr.h"
#include "app/net/ServerChangeMgr.h"
#include "app/ui/widgets/LoginWidgets.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "app/ui/widgets/PopListView.h"
#include "engine/core/Director.h"
#include "engine/core/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"

using namespace engine;

namespace {

constexpr float NETWORK_LIMIT = 15; // seconds
constexpr float SIGN_IN_LIMIT = 30;

constexpr char NETWORK[] = "net"; // scheduled steps
constexpr char SIGN_IN[] = "login";

/// Not while the connection still goes to the server from before a change.
bool isConnected() {
    const LinuxNetMgr* connection = LinuxNetMgr::getInstance();
    return connection->GetConnectState() == ConnectState::CONNECTED &&
           connection->getLiveServer() == getCurrentServer();
}

} // namespace

bool ConnectingPage::init() {
    if (!SignInPage::init())
        return false;
    addLogo();
    m_statusText = ui::Text::create(getLangText(TextId::LOADING), AppFontFile, LargeFontSize);
    add(m_statusText, {.margin = {0, VisibleHeight / 2 + 80, 0, 0}});
    m_retryButton = createSubmitButton(getLangText(TextId::TRY_AGAIN), [this](Ref*) { connectToGateway(); });
    m_retryButton->setVisible(false);
    add(m_retryButton, {.alignment = Alignment::PARENT_BOTTOM_RIGHT, .margin = {0, 0, 100, 190 * HeightScale}});
    return true;
}

void ConnectingPage::connect() {
    m_waited = 0;
    m_statusText->setVisible(true);
    m_retryButton->setVisible(false);
    showBusy(LoadingLayer::REPLY_SECONDS, LoadingLayer::OnTimeout::STAY);
    schedule([this](float seconds) { waitForNetwork(seconds); }, NETWORK);
}

void ConnectingPage::connectToGateway() {
    ServerChangeMgr::getInstance()->resetToGateway();
    connect();
}

void ConnectingPage::waitForNetwork(float seconds) {
    if (isConnected()) {
        unschedule(NETWORK);
        m_waited = 0;
        schedule([this](float frame) { waitForSignIn(frame); }, SIGN_IN);
        requestSignIn();
    } else if (hasExpired(seconds, NETWORK_LIMIT)) {
        giveUp();
    }
}

void ConnectingPage::waitForSignIn(float seconds) {
    if (hasExpired(seconds, SIGN_IN_LIMIT))
        giveUp();
}

bool ConnectingPage::hasExpired(float seconds, float limit) {
    m_waited += seconds;
    return m_waited > limit;
}

void ConnectingPage::endWaiting() {
    unschedule(NETWORK);
    unschedule(SIGN_IN);
    endBusy();
    m_statusText->setVisible(false);
}

void ConnectingPage::giveUp() {
    endWaiting();
    m_retryButton->setVisible(true);
    // A box that is open already has more to tell.
    if (!Director::getInstance()->getRunningScene()->getChildByName(PopListView::NAME))
        showText(TextId::PLEASE_TRY_AGAIN);
}
