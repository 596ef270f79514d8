#include "app/ui/FormPage.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/net/FrameFormat.h"
#include "app/net/ServerChangeMgr.h"
#include "app/ui/widgets/BGTextLayout.h"
#include "app/ui/widgets/LoadingLayer.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "app/ui/widgets/PopListView.h"
#include "app/ui/widgets/TopBar.h"
#include "app/ui/widgets/UITemplateLayout.h"
#include "engine/ui/Button.h"
#include "engine/ui/ListView.h"

using namespace engine;

namespace {
constexpr int REPLY_SECONDS = 120;
} // namespace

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

void FormPage::backView() {
    if (closeOverlay())
        return;
    if (getChildByName(PopListView::NAME))
        removeChildByName(PopListView::NAME);
    else
        onBack(nullptr);
}

void FormPage::addDoneButton() {
    auto* done = ui::Button::create();
    done->setNineSliceEnabled(true);
    done->setContentSize({TOP_BAR_HEIGHT, TOP_BAR_HEIGHT});
    done->setTitleFontName(AppFontFile);
    done->setTitleFontSize(LargeFontSize);
    done->setTitleText(getLangText(TextId::DONE));
    done->setClickCallback([this](Ref*) { onDone(); });
    m_topBar->setRightButton(done, Vec2());
}

// Rows

void FormPage::appendRow(ui::Widget* row) {
    m_list->appendItem(row);
}

void FormPage::addLine() {
    addRow(UITemplateLayout::createLine({m_contentSize.width, 1}, Color3B::WHITE, 100, PAGE_MARGIN));
}

void FormPage::addGap() {
    const int fontSize = static_cast<int>(SmallFontSize);
    addRow(
        BGTextLayout::createFullHeight({m_contentSize.width, STANDARD_ROW_HEIGHT}, LIGHT_GREY, 200, "", fontSize, 0));
}

// Requests

void FormPage::sendRequest(FrameCommand command, const MYJson::Value& body) {
    ServerChangeMgr::getInstance()->sendFrame(command, FRAME_REQUEST, jsonToString(body), FRAME_AES, SERVER_ADDR_ID);
    LoadingLayer::show(false, true, REPLY_SECONDS);
}

void FormPage::onServerFrameEvent(EventCustonServerFrame* frame) {
    if (frame->getType() != FRAME_REPLY || !expectsReply(frame->getCommand()))
        return;
    LoadingLayer::remove();
    onReply(frame->getCommand(), stringToJson(frame->getBody()));
}
