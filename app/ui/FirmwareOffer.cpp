#include "app/ui/FirmwareOffer.h"
#include "app/net/account/ServerRequests.h"
#include "app/ui/Pages.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/net/AccountData.h"
#include "app/ui/widgets/PopListView.h"

using namespace engine;

bool offerFirmwareUpdate(const CameraRecord& camera, FirmwareUpdate update) {
    const std::string& firmware = camera.parameters.firmware;
    const std::string& serial = camera.parameters.serialNumber;
    const std::string type = serial.substr(0, serial.find('-'));
    if (AccountData::getInstance()->isFirmwareUpdateAvailable(firmware, type) != static_cast<int>(update))
        return false;

    const auto install = [camera] {
        MYJson::Value body;
        body["command"] = UPDATE_FIRMWARE;
        queueForCamera(camera.addrId, FrameCommand::CAMERA_CONTROL, jsonToString(body));
        openFirmwareUpdate(camera);
    };
    const std::string newest = jsonText(FirmwareVersionTable, type.c_str());
    PopListView::showOffer(PopListView::NOBODY, describeFirmware(firmware, newest), getLangText(TextId::UPDATE_NOW),
                           install);
    return true;
}

std::string describeFirmware(const std::string& current, const std::string& newest) {
    return getLangText(TextId::CURRENT_FIRMWARE) + current + '\n' + getLangText(TextId::LATEST_FIRMWARE) + newest + ' ';
}
