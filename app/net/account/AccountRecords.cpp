#include "app/net/account/AccountRecords.h"

#include "app/foundation/JsonHelpers.h"

CameraRecord readCameraRecord(const MYJson::Value& camera) {
    CameraRecord record;
    record.id = jsonInt(camera, "id");
    record.cameraHandlerId = jsonInt(camera, "camera_handler_id");
    record.type = jsonInt(camera, "type");
    record.name = jsonText(camera, "name");
    record.username = jsonText(camera, "username");
    record.password = jsonText(camera, "password");
    record.macAddress = jsonText(camera, "mac_address");
    record.ipAddress = jsonText(camera, "ip_address");
    record.httpPort = jsonInt(camera, "http_port");
    record.rtspPort = jsonInt(camera, "rtsp_port");
    record.parameters = CameraParameters(jsonText(camera, "parameters"));
    record.dateCreated = jsonText(camera, "date_created");
    record.dateUpdated = jsonText(camera, "date_updated");
    record.addrId = jsonInt(camera, "addr_id");
    record.hubId = jsonInt(camera, "hub_id");
    record.json = jsonToString(camera);
    return record;
}

HubRecord readHubRecord(const MYJson::Value& hub) {
    HubRecord record;
    record.id = jsonInt(hub, "id");
    record.accountId = jsonInt(hub, "account_id");
    record.type = jsonInt(hub, "type");
    record.name = jsonText(hub, "name");
    record.parameters = jsonText(hub, "parameters");
    record.addrId = jsonInt(hub, "addr_id");
    record.activated = jsonInt(hub, "is_activated");
    return record;
}

UserRecord readUserRecord(const MYJson::Value& user) {
    UserRecord record;
    record.id = jsonInt(user, "id");
    record.accountId = jsonInt(user, "account_id");
    record.authKey = jsonText(user, "auth_key");
    record.activated = jsonInt(user, "is_activated");
    record.role = jsonText(user, "role");
    record.firstName = jsonText(user, "first_name");
    record.lastName = jsonText(user, "last_name");
    record.username = jsonText(user, "username");
    record.mobile = jsonText(user, "mobile");
    record.phone = jsonText(user, "phone");
    record.email = jsonText(user, "email");
    record.contactEmail = jsonText(user, "contact_email");
    record.hasPassword = jsonInt(user, "password") != 0;
    record.verified = jsonInt(user, "is_verify");
    record.dateCreated = jsonText(user, "date_created");
    record.dateUpdated = jsonText(user, "date_updated");
    return record;
}
