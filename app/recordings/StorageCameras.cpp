#include "app/recordings/StorageCameras.h"

#include "app/foundation/JsonHelpers.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/account/AccountRecords.h"
#include "app/net/account/Subscription.h"

bool isForCamera(const Subscription& storage, const CameraRecord& camera) {
    const MYJson::Value parameters = stringToObject(camera.parameters);
    const std::string serialNumber = jsonText(parameters, "serial_number");
    const bool isOwn = camera.type == OWN_CAMERA;
    const bool isPhone = isOwn && !isOwnLineCamera(parameters);
    const bool isKeptElsewhere =
        jsonInt(parameters, "e2ee_storage") != 0 || jsonInt(parameters, "video_save_local") != 0;
    const bool isFreeCamera = isOwn && !isPhone && !isKeptElsewhere;

    const std::string type = storage.groupId.empty() ? storage.type : "";
    if (type == "Lumvex")
        return isFreeCamera;
    if (type == "Mobile")
        return isPhone;
    if (type == "Lumvex_type")
        return isFreeCamera && splitString(serialNumber, "-")[0] == storage.subType;
    if (type == "DID_type")
        return isFreeCamera && serialNumber == storage.subType;
    return !isOwn || isPhone || isFreeCamera;
}
