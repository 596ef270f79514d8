#include "app/zwave/ZWaveRemoveDevice.h"

#include "app/foundation/JsonHelpers.h"
#include "app/net/zwave/ZWaveData.h"
#include "app/ui/widgets/PopListView.h"
#include "app/zwave/ZWavePages.h"

using namespace engine;

ZWaveRemoveDevice* ZWaveRemoveDevice::create(Size size, unsigned addrId, unsigned homeId) {
    constexpr Way EXCLUSION{FrameCommand::ZWAVE_START_EXCLUSION, 4, TextId::PRESS_BIND_TO_REMOVE,
                            TextId::REMOVING_DEVICE, TextId::DEVICE_REMOVAL_TIMEOUT};
    auto page = makeRef<ZWaveRemoveDevice>();
    return page->init(size, addrId, homeId, EXCLUSION) ? page.autorelease() : nullptr;
}

void ZWaveRemoveDevice::onFinished() {
    showState(State::DONE);
    PopListView::showMessage(this, getLangText(TextId::DEVICE_REMOVED),
                             [addrId = getAddrId(), homeId = getHomeId()] { openZWaveController(addrId, homeId); });
}

void ZWaveRemoveDevice::onNotice(const MYJson::Value& notice) {
    ZWavePairingPage::onNotice(notice);
    if (jsonInt(notice, "type") != DEVICE_DELETED)
        return;
    if (getState() == State::WORKING)
        showState(State::DONE);
    showDeletion(notice);
}
