#include "app/zwave/ZWaveDeviceView.h"
#include "app/ui/Pages.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/TopBar.h"
#include "app/ui/widgets/UITemplateLayout.h"
#include "app/zwave/ZWaveDeviceModel.h"
#include "app/zwave/ZWavePages.h"
#include "engine/ui/Button.h"
#include "engine/ui/ListView.h"

using namespace engine;

ZWaveDeviceView* ZWaveDeviceView::create(Size size, unsigned deviceId) {
    auto page = makeRef<ZWaveDeviceView>();
    const std::string name = ZWaveData::getInstance()->getDevice(deviceId).name;
    if (!page->init(size, ellipsizeText(name, LargeFontSize, size.width - 240))) // beside both buttons
        return nullptr;
    page->loadLayout(deviceId);
    return page.autorelease();
}

void ZWaveDeviceView::loadLayout(unsigned deviceId) {
    auto* settings = ui::Button::create("video-setting-icon.png");
    settings->setClickCallback([deviceId](Ref*) { openZWaveDeviceSettings(deviceId); });
    m_topBar->setRightButton(settings);

    getList()->setItemGravity(ui::ListView::ItemGravity::CENTER_HORIZONTAL);
    for (const unsigned model : ZWaveData::getInstance()->getDevice(deviceId).models) {
        auto* tile = ZWaveDeviceModel::createByModelType(model, static_cast<int>(deviceId));
        if (!tile)
            continue;
        addRow(createLayoutWithSize({getContentSize().width, PAGE_MARGIN}));
        addRow(tile);
    }
    if (getList()->getItems().empty())
        addRow(UITemplateLayout::create())
            ->loadTitle({getContentSize().width, ROW_HEIGHT}, getLangText(TextId::NOTHING_FOUND));
}

void ZWaveDeviceView::onBack() {
    goHome();
}
