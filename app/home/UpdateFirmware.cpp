#include "app/home/UpdateFirmware.h"
#include "app/net/FrameCommands.h"
#include "app/ui/Pages.h"

#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/home/Firmware.h"
#include "app/net/DeviceMode.h"
#include "app/net/FrameFormat.h"
#include "app/ui/GlobalMethod.h"
#include "app/ui/widgets/MessageBoxes.h"

using namespace engine;

UpdateFirmware* UpdateFirmware::create(Size size, const AccountData::CameraRecord& camera) {
    auto page = makeRef<UpdateFirmware>();
    page->m_cameraAddress = camera.addrId;
    return page->init(size) ? page.autorelease() : nullptr;
}

bool UpdateFirmware::init(Size size) {
    if (!BaseLayout::init())
        return false;
    setContentSize(size);
    if (AccountData::getInstance()->getMode() != VIEWER_MODE) // there the page stands before a background
        addBackground();
    addTopBar(getLangText(TextId::UPDATE_FIRMWARE_TITLE));
    loadLayout();
    return true;
}

void UpdateFirmware::loadLayout() {
    ui::Layout* content = createFirmwareProgress(m_contentSize);
    content->setPosition(Vec2(0, m_contentSize.height - content->getContentSize().height));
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

void UpdateFirmware::onBack() {
    goHome();
}

void UpdateFirmware::onServerFrameEvent(EventCustonServerFrame* frame) {
    if (frame->getType() != FRAME_REPLY || frame->getCommand() != FrameCommand::CAMERA_CONTROL ||
        frame->isFromDeviceOtherThan(m_cameraAddress))
        return;
    const MYJson::Value reply = stringToJson(frame->getBody());
    if (jsonInt(reply, "status") != 1) {
        showText(TextId::DEVICE_OFFLINE);
    } else if (jsonInt(reply, "command") == UPDATE_FIRMWARE) {
        showText(TextId::FIRMWARE_UPDATED);
        goHome();
    }
}
