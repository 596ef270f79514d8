#include "app/ui/FormPage.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/net/FrameFormat.h"
#include "app/net/LinuxNetMgr.h"
#include "app/net/ServerChangeMgr.h"
#include "app/net/account/ServerRequests.h"
#include "app/ui/widgets/BGTextLayout.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "app/ui/widgets/SearchListView.h"
#include "app/ui/widgets/TopBar.h"
#include "app/ui/widgets/UITemplateLayout.h"
#include "engine/ui/Button.h"
#include "engine/ui/EditBox.h"
#include "engine/ui/ListView.h"

#include <utility>

using namespace engine;

namespace {
constexpr int PICK_LIST = 1000; // its tag, and its place above all else
}

bool FormPage::init(const Size& size, const std::string& title) {
    if (!BaseLayout::init())
        return false;
    setContentSize(size);
    addTopBar(title);
    m_list = ui::ListView::create();
    m_list->setContentSize({size.width, size.height - TOP_BAR_HEIGHT - StatusBarHeight});
    addChild(m_list);
    return true;
}

void FormPage::onEnter() {
    BaseLayout::onEnter();
    ovq::EventCustonListenerManager::getInstance()->addListener(this);
}

void FormPage::onExit() {
    ovq::EventCustonListenerManager::getInstance()->removeListener(this);
    BaseLayout::onExit();
}

void FormPage::addDoneButton() {
    auto* done = ui::Button::create();
    done->setNineSliceEnabled(true);
    done->setContentSize({TOP_BAR_HEIGHT, TOP_BAR_HEIGHT});
    done->setTitleFontName(AppFontFile);
    done->setTitleFontSize(LargeFontSize);
    done->setName(ui::EditBox::SUBMIT_BUTTON);
    done->setTitleText(getLangText(TextId::DONE));
    done->setClickCallback([this](Ref*) { onDone(); });
    m_topBar->setRightButton(done);
}

// Rows

void FormPage::appendRow(ui::Widget* row) {
    m_list->appendItem(row);
}

void FormPage::addLine() {
    addRow(UITemplateLayout::createSeparator(m_contentSize.width));
}

void FormPage::addGap() {
    addRow(BGTextLayout::createFullHeight({m_contentSize.width, STANDARD_ROW_HEIGHT}, "", SmallFontSize));
}

void FormPage::addLogoutRow(const std::function<void()>& logout) {
    auto* row = addRow(UITemplateLayout::create());
    row->loadTitle({m_contentSize.width, STANDARD_ROW_HEIGHT}, getLangText(TextId::LOGOUT));
    row->setTouchEnabled(true);
    row->setClickCallback([logout](Ref*) { logout(); });
}

// A list to pick from

void FormPage::showPickList(SearchListView* list) {
    list->setAnchorPoint({0.5f, 0.5f});
    list->setPosition(Vec2(m_contentSize.width / 2, m_list->getContentSize().height / 2));
    addChild(list, PICK_LIST, PICK_LIST);
}

void FormPage::backView() {
    if (!getChildByTag(PICK_LIST))
        BaseLayout::backView();
    else if (!closeOverlay())
        removeChildByTag(PICK_LIST);
}

// Requests

void FormPage::request(FrameCommand command, const MYJson::Value& body) {
    queueForServer(command, jsonToString(body));
    showBusyUntil(command);
}

void FormPage::showBusyUntil(FrameCommand command) {
    if (command != FrameCommand::SUBSCRIPTION_LIST) // which replaces nothing: whoever waits for it can take this one
        forgetLateReply(command);
    awaitReply(command);
    m_keepingBusy.insert(command);
    showBusy();
}

void FormPage::awaitReply(FrameCommand command) {
    awaitReply(command, LinuxNetMgr::getInstance()->getNextSequence());
}

void FormPage::awaitReply(FrameCommand command, int request) {
    m_awaited.try_emplace(command, request);
}

void FormPage::stopWaiting() {
    for (const FrameCommand command : m_keepingBusy)
        if (ServerChangeMgr::getInstance()->isQueued(command))
            ServerChangeMgr::getInstance()->withdraw(command);
        else if (const LateReplyAction action = getLateAction(command))
            expectLateReply(command, action);
    m_awaited.clear();
    m_keepingBusy.clear();
    BaseLayout::stopWaiting();
}

void FormPage::onServerFrameEvent(EventCustonServerFrame* frame) {
    if (frame->getType() != FRAME_REPLY || !expectsReply(frame->getCommand()))
        return;
    const auto awaited = m_awaited.find(frame->getCommand());
    const bool isLate = awaited != m_awaited.end() && frame->isLateFor(awaited->second);
    const MYJson::Value reply = stringToJson(frame->getBody());
    if (isLate || isMeantForAnother(*frame, reply))
        return;
    m_awaited.erase(frame->getCommand());
    if (m_keepingBusy.erase(frame->getCommand()) && m_keepingBusy.empty())
        endBusy();
    onReply(frame->getCommand(), reply);
}
