#include "app/zwave/ZWaveDeviceSettings.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/net/zwave/ZWaveData.h"
#include "app/ui/GlobalMethod.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/UIEditCellButton.h"
#include "app/zwave/ZWaveDeviceSetConfiguration.h"
#include "app/zwave/ZWavePages.h"

using namespace engine;

ZWaveDeviceSettings* ZWaveDeviceSettings::create(Size size, unsigned deviceId) {
    auto page = makeRef<ZWaveDeviceSettings>();
    if (!page->init(size, getLangText(TextId::SETTINGS_TITLE)))
        return nullptr;
    page->m_deviceId = deviceId;
    page->loadLayout();
    return page.autorelease();
}

void ZWaveDeviceSettings::loadLayout() {
    const ZWaveData* data = ZWaveData::getInstance();
    const ZWaveData::t_ZWaveDevice device = data->getDevice(m_deviceId);
    const std::string hub = data->getController(device.homeId, device.addrId).hubName;
    const Size rowSize(getContentSize().width, ROW_HEIGHT);
    const auto addText = [this, &rowSize](TextId title, const std::string& text) {
        auto* row = addRow(UIEditCellButton::createValueCell(rowSize, getLangText(title), text));
        row->fitValue();
        row->setEnabled(false);
    };
    addText(TextId::NAME, device.name);
    addText(TextId::HUB, hub);
    addRow(UIEditCellButton::createValueCell(rowSize, getLangText(TextId::CONFIGURATION)))
        ->setSelectCallback([this](Ref*) {
            GlobalMethod::loadMainPart(ZWaveDeviceSetConfiguration::create(VisibleSize, m_deviceId),
                                       PageId::ZWAVE_DEVICE_CONFIGURATION);
        });
}

void ZWaveDeviceSettings::onBack() {
    openZWaveDevice(m_deviceId);
}
