#include "app/home/UpdateFirmware.h"

#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/net/FrameFormat.h"
#include "app/shell/GlobalConfiguration.h"
#include "app/shell/GlobalMethod.h"
#include "app/shell/widgets/LayoutHelpers.h"
#include "app/shell/widgets/LoadingLayer.h"
#include "app/shell/widgets/PopListView.h"
#include "app/shell/widgets/UITemplateLayout.h"
#include "engine/core/actions/RepeatForever.h"
#include "engine/core/actions/RotateBy.h"
#include "engine/ui/ImageView.h"

using namespace engine;

namespace {
constexpr int CAMERA_FIRMWARE = 88;
constexpr int INSTALL = 2; // of that command's parts
constexpr int VIEWER_MODE = 1;
} // namespace

UpdateFirmware* UpdateFirmware::create(Size size, const AccountData::CameraRecord& /*camera*/) {
    auto page = makeRef<UpdateFirmware>();
    return page->init(size) ? page.autorelease() : nullptr;
}

bool UpdateFirmware::init(Size size) {
    if (!BaseLayout::init())
        return false;
    setContentSize(size);
    if (AccountData::getInstance()->getMode() != VIEWER_MODE) // there the page stands before a background
        addBackground();
    addTopBar(getLangText(331));
    loadLayout();
    return true;
}

void UpdateFirmware::loadLayout() {
    const Size& size = m_contentSize;
    ui::Layout* content = createLayoutWithSize({size.width, 0});
    content->addChild(createLayoutWithSize({size.width, 0.15f * size.height}));

    auto* disc = ui::ImageView::create("camera_loading.png");
    disc->setAnchorPoint({0.5f, 0});
    disc->setPosition(Vec2(size.width / 2, 0));
    content->addChild(disc);
    auto* ring = ui::ImageView::create("camera_loading_imperfect.png");
    ring->setPosition(Vec2(disc->getContentSize().width / 2, disc->getContentSize().height / 2));
    ring->runAction(RepeatForever::create(RotateBy::create(1, 360)));
    disc->addChild(ring);

    content->addChild(createLayoutWithSize({size.width, 0.15f * size.height}));
    UITemplateLayout* warning = UITemplateLayout::create();
    warning->loadSmallTitle({size.width, 100}, getLangText(333));
    warning->setTitleFontSize(static_cast<int>(SmallFontSize) + 2);
    content->addChild(warning);

    layoutChildrenVertically(content);
    content->setPosition(Vec2(0, size.height - content->getContentSize().height));
    addChild(content);
}

void UpdateFirmware::onEnter() {
    BaseLayout::onEnter();
    ovq::EventCustonListenerManager::getInstance()->addListener(this);
}

void UpdateFirmware::onExit() {
    BaseLayout::onExit();
    ovq::EventCustonListenerManager::getInstance()->removeListener(this);
}

void UpdateFirmware::onBack(Ref* /*sender*/) {
    GlobalMethod::goHome();
}

void UpdateFirmware::onServerFrameEvent(EventCustonServerFrame* frame) {
    if (frame->getType() != FrameReply || frame->getCommand() != CAMERA_FIRMWARE)
        return;
    LoadingLayer::remove();
    const MYJson::Value reply = stringToJson(frame->getBody());
    if (jsonInt(reply, "status") != 1) {
        PopListView::showMessage(getLangText(339), "", PopListView::CloseCallback());
    } else if (jsonInt(reply, "command") == INSTALL) {
        PopListView::showMessage(getLangText(346), "", PopListView::CloseCallback());
        GlobalMethod::goHome();
    }
}
