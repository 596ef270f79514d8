#include "app/zwave/EditHubView.h"

#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/home/CameraSettings.h"
#include "app/net/FrameFormat.h"
#include "app/net/ServerChangeMgr.h"
#include "app/shell/GlobalConfiguration.h"
#include "app/shell/GlobalMethod.h"
#include "app/shell/widgets/BottomButton.h"
#include "app/shell/widgets/ItemPopEditBox.h"
#include "app/shell/widgets/LayoutHelpers.h"
#include "app/shell/widgets/LoadingLayer.h"
#include "app/shell/widgets/PopListView.h"
#include "app/shell/widgets/UIEditCellButton.h"
#include "app/shell/widgets/UITemplateLayout.h"
#include "engine/ui/ListView.h"

using namespace engine;

namespace {

constexpr int SAVE_HUB = 114;
constexpr int REPLY_SECONDS = 120;
constexpr float ROW_HEIGHT = 100;

ui::Widget* createCameraRow(const CameraRecord& camera, float width) {
    const std::string name = ellipsizeText(camera.name, AppFontFile, static_cast<int>(LargeFontSize), width - 120);
    auto* row = UIEditCellButton::createValueCell({width, ROW_HEIGHT}, name, "", UIEditCellButton::Callback(), true);
    row->setSelectCallback([camera](Ref*) { openCameraSettings(camera, 1); });
    return row;
}

} // namespace

EditHubView* EditHubView::create(Size size, const AccountData::HubRecord& hub) {
    auto page = makeRef<EditHubView>();
    return page->init(size, hub) ? page.autorelease() : nullptr;
}

bool EditHubView::init(Size size, const AccountData::HubRecord& hub) {
    if (!BaseLayout::init())
        return false;
    m_hub = hub;
    setContentSize(size);
    addBackground();
    addTopBar(getLangText(364));

    auto* list = ui::ListView::create();
    list->setContentSize({size.width, size.height - TopBarHeight - StatusBarHeight});
    addChild(list);

    m_nameRow = ItemPopEditBox::create(getLangText(365), hub.name, "");
    list->appendItem(m_nameRow);
    UITemplateLayout* heading = UITemplateLayout::create();
    heading->loadLeftTextAtMargin({size.width, 80}, getLangText(367));
    heading->setLeftTextFontSize(static_cast<int>(SmallFontSize));
    list->appendItem(heading);

    bool hasCameras = false;
    for (const CameraRecord& camera : AccountData::getInstance()->getCameraList()) {
        if (camera.hubId != hub.id)
            continue;
        hasCameras = true;
        list->appendItem(createCameraRow(camera, size.width));
    }
    if (!hasCameras) {
        UITemplateLayout* none = UITemplateLayout::create();
        none->loadTitle({size.width, ROW_HEIGHT}, getLangText(368));
        list->appendItem(none);
    }

    list->appendItem(createLayoutWithSize({size.width, 50}));
    list->appendItem(BottomButton::create({size.width, 80}, "", getLangText(15), BottomButton::ClickCallback(),
                                          [this](Ref*) { save(); }));
    return true;
}

void EditHubView::onEnter() {
    BaseLayout::onEnter();
    ovq::EventCustonListenerManager::getInstance()->addListener(this);
}

void EditHubView::onExit() {
    BaseLayout::onExit();
    ovq::EventCustonListenerManager::getInstance()->removeListener(this);
}

void EditHubView::onBack(Ref* /*sender*/) {
    GlobalMethod::goHome();
}

void EditHubView::save() {
    if (m_nameRow->getValue().empty()) {
        PopListView::showMessage(getLangText(370), "", PopListView::CloseCallback());
        return;
    }
    MYJson::Value request;
    request["hubId"] = m_hub.id;
    request["name"] = m_nameRow->getValue();
    request["parameters"] = m_hub.parameters;
    ServerChangeMgr::getInstance()->sendFrame(SAVE_HUB, FrameRequest, jsonToString(request), FrameAES, ServerAddrId);
    LoadingLayer::show(false, true, REPLY_SECONDS);
}

void EditHubView::onServerFrameEvent(EventCustonServerFrame* frame) {
    if (frame->getType() != FrameReply || frame->getCommand() != SAVE_HUB)
        return;
    LoadingLayer::remove();
    const MYJson::Value reply = stringToJson(frame->getBody());
    if (jsonInt(reply, "status") == 1)
        GlobalMethod::goHome();
    else
        PopListView::showMessage(jsonText(reply, "message"), "", PopListView::CloseCallback());
}
