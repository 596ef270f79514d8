#include "app/recordings/StorageCameras.h"

#include "app/foundation/StringHelpers.h"
#include "app/net/account/AccountRecords.h"
#include "app/net/account/Subscription.h"

bool isForCamera(const Subscription& storage, const CameraRecord& camera) {
    const CameraKind& kind = camera.getKind();
    const std::string& serialNumber = camera.parameters.serialNumber;
    const bool isKeptElsewhere = camera.parameters.savesEncrypted || camera.parameters.savesOnCamera;
    const bool isFreeCamera = kind.hasStorage && !isKeptElsewhere;

    const std::string type = storage.groupId.empty() ? storage.type : "";
    if (type == "Lumvex")
        return isFreeCamera;
    if (type == "Mobile")
        return kind.isThisProgram;
    if (type == "Lumvex_type")
        return isFreeCamera && splitString(serialNumber, "-")[0] == storage.subType;
    if (type == "DID_type")
        return isFreeCamera && serialNumber == storage.subType;
    return !kind.hasStorage || isFreeCamera;
}
