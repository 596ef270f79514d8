#include "app/zwave/EditHubView.h"
#include "app/ui/Pages.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/net/FrameCommands.h"
#include "app/ui/GlobalMethod.h"
#include "app/ui/widgets/BottomButton.h"
#include "app/ui/widgets/ItemPopEditBox.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "app/ui/widgets/UIEditCellButton.h"
#include "app/ui/widgets/UITemplateLayout.h"

using namespace engine;

namespace {

ui::Widget* createCameraRow(const CameraRecord& camera, const Size& size, BaseLayout* editor) {
    const std::string name = ellipsizeText(camera.name, LargeFontSize, size.width - 120);
    auto* row = UIEditCellButton::createValueCell(size, name);
    row->setSelectCallback([camera, editor](Ref*) { openCameraSettings(camera, SettingsOpener::HUB_EDITOR, editor); });
    return row;
}

} // namespace

EditHubView* EditHubView::create(Size size, const AccountData::HubRecord& hub) {
    auto page = makeRef<EditHubView>();
    return page->init(size, hub) ? page.autorelease() : nullptr;
}

bool EditHubView::init(Size size, const AccountData::HubRecord& hub) {
    if (!FormPage::init(size, getLangText(TextId::HUB_SETTINGS_TITLE)))
        return false;
    m_hub = hub;
    m_nameRow = addRow(ItemPopEditBox::create(getLangText(TextId::HUB_NAME), hub.name));
    UITemplateLayout* heading = UITemplateLayout::create();
    heading->loadLeftTextAtMargin({size.width, 80}, getLangText(TextId::CAMERAS));
    heading->setLeftTextFontSize(static_cast<int>(SmallFontSize));
    addRow(heading);

    bool hasCameras = false;
    for (const CameraRecord& camera : AccountData::getInstance()->getCameraList()) {
        if (camera.hubId != hub.id)
            continue;
        hasCameras = true;
        addRow(createCameraRow(camera, {size.width, ROW_HEIGHT}, this));
    }
    if (!hasCameras) {
        UITemplateLayout* none = UITemplateLayout::create();
        none->loadTitle({size.width, ROW_HEIGHT}, getLangText(TextId::NO_CAMERA));
        addRow(none);
    }

    addRow(createLayoutWithSize({size.width, 50}));
    addRow(BottomButton::create({size.width, 80}, getLangText(TextId::SAVE), [this](Ref*) { save(); }));
    return true;
}

HubRecord EditHubView::getEditedHub() const {
    HubRecord hub = AccountData::getInstance()->getHubById(m_hub.id);
    hub.name = m_nameRow->getValue();
    return hub;
}

void EditHubView::onBack() {
    goHome();
}

void EditHubView::save() {
    if (m_nameRow->getValue().empty()) {
        showText(TextId::HUB_NAME_MISSING);
        return;
    }
    MYJson::Value body;
    body["hubId"] = m_hub.id;
    body["name"] = m_nameRow->getValue();
    body["parameters"] = getEditedHub().parameters; // the hub itself may have changed them since the page opened
    request(FrameCommand::HUB_EDIT, body);
}

void EditHubView::onReply(FrameCommand /*command*/, const MYJson::Value& reply) {
    if (jsonInt(reply, "status") == 1)
        goHome();
    else
        showRefusal(reply);
}
