#include "app/home/Firmware.h"

#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/ui/widgets/ProgressContent.h"
#include "engine/core/Geometry.h"

using namespace engine;

FirmwareVersion findFirmware(const MYJson::Value& versionsReply, const std::string& serialNumber) {
    const std::string model = serialNumber.substr(0, serialNumber.find('-'));
    const MYJson::Value& versions = jsonMember(versionsReply, "versions");
    for (unsigned i = 0; versions.isArray() && i < versions.size(); ++i) {
        const MYJson::Value& entry = versions[i];
        if (jsonText(entry, "type") == model)
            return {jsonText(entry, "version_number"), jsonText(entry, "url"), jsonText(entry, "md5")};
    }
    return {};
}

ui::Layout* createFirmwareProgress(const Size& page) {
    return createProgressContent(page, getLangText(TextId::KEEP_CAMERA_POWERED));
}
