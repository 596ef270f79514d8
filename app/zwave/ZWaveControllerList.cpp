#include "app/zwave/ZWaveControllerList.h"
#include "app/ui/Pages.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/net/zwave/ZWaveData.h"
#include "app/ui/widgets/UIEditCellButton.h"
#include "app/ui/widgets/UITemplateLayout.h"
#include "app/zwave/ZWavePages.h"
#include "engine/ui/ListView.h"

using namespace engine;

ZWaveControllerList* ZWaveControllerList::create(Size size) {
    auto page = makeRef<ZWaveControllerList>();
    if (!page->init(size, getLangText(TextId::ZWAVE_DEVICE)))
        return nullptr;
    page->loadLayout();
    return page.autorelease();
}

void ZWaveControllerList::loadLayout() {
    getList()->removeAllItems();
    const Size rowSize(getContentSize().width, ROW_HEIGHT);
    const auto& controllers = ZWaveData::getInstance()->getControllers();
    for (const ZWaveData::t_ZWaveController& controller : controllers) {
        auto* row = addRow(UIEditCellButton::createValueCell(rowSize, controller.hubName));
        row->setSelectCallback([addrId = controller.addrId, homeId = controller.homeId](Ref*) { //
            openZWaveController(addrId, homeId);
        });
    }
    if (controllers.empty())
        addRow(UITemplateLayout::create())->loadTitle(rowSize, getLangText(TextId::NO_ZWAVE_HUB));
}

void ZWaveControllerList::onBack() {
    goHome();
}
