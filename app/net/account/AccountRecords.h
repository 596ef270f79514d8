#pragma once

#include "app/net/account/CameraKind.h"
#include "app/net/account/CameraParameters.h"

#include <string>

namespace Json {
class Value;
}

/// A camera of the account. As constructed it stands for a camera that doesn't exist.
struct CameraRecord {
    int id = 0;
    int cameraHandlerId = 0;
    int type = IP_CAMERA; // a `CameraType`; `getKind` says what that means
    std::string name;
    std::string username; // of the camera's own login
    std::string password;
    std::string macAddress;
    std::string ipAddress;
    int httpPort = 0;
    int rtspPort = 0;
    CameraParameters parameters;
    std::string dateCreated;
    std::string dateUpdated;
    int addrId = 0; // destination of commands that the server hands on
    int hubId = 0;
    std::string json; // the whole object as received

    const CameraKind& getKind() const { return findCameraKind(*this); }
    bool isOn() const { return !getKind().hasSwitch || parameters.isLive; }
};

/// A camera hub of the account. As constructed it stands for a hub that doesn't exist.
struct HubRecord {
    int id = -1;
    int accountId = 0;
    int type = 0;
    std::string name;
    std::string parameters; // a JSON object as text
    int addrId = 0;
    int activated = 0;
    bool siren = false; // set for the phone's own hub alone
};

/// A maker of cameras that the service knows.
struct VendorEntry {
    int id = -1; // its place in the service's list
    std::string name;
};

/// Someone who may sign in to the account.
struct UserRecord {
    int id = 0;
    int accountId = 0;
    std::string authKey;
    int activated = 0;
    std::string role;
    std::string firstName;
    std::string lastName;
    std::string username;
    std::string mobile;
    std::string phone;
    std::string email;
    std::string contactEmail;
    bool hasPassword = false;
    int verified = 0;
    std::string dateCreated;
    std::string dateUpdated;

    bool isAdmin() const { return role == "admin"; }
};

CameraRecord readCameraRecord(const Json::Value& camera);
HubRecord readHubRecord(const Json::Value& hub);
UserRecord readUserRecord(const Json::Value& user);
