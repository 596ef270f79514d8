#include "app/net/CameraData.h"

#include "app/foundation/JsonHelpers.h"
#include "app/foundation/NativeProxy.h"
#include "app/foundation/RandomIds.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/AccountData.h"
#include "app/net/FrameFormat.h"
#include "app/net/LinuxNetMgr.h"
#include "app/net/account/LateReplies.h"
#include "app/net/account/ServerRequests.h"
#include "engine/platform/UserDefault.h"

#include <cstdlib>
#include <mutex>
#include <utility>

using engine::UserDefault;

namespace {

constexpr int DEFAULT_FRAMERATE = 9;
constexpr int DEFAULT_BITRATE = 4;

template <class T>
void complete(CameraSetting<T>& setting, T value) {
    if (!setting.isKnown())
        setting = value;
}

CameraParameters completeParameters(CameraParameters parameters) {
    complete(parameters.savesOnCamera, false);
    complete(parameters.ownVideo.frameRate, DEFAULT_FRAMERATE);
    complete(parameters.ownVideo.bitrate, DEFAULT_BITRATE);
    complete(parameters.hasTorch, isTorchAvailable());
    complete(parameters.torchMode, 1);
    parameters.peerId = AccountData::getInstance()->getPeerId();
    return parameters;
}

/// The first of the lowest pictures; 0 when no size can be read.
int lowestSize(const std::vector<std::string>& sizes) {
    int lowest = 0;
    long lowestHeight = 1'000'000;
    for (std::size_t i = 0; i < sizes.size(); ++i) {
        const std::vector<std::string> parts = splitString(sizes[i], ":");
        const long height = parts.size() == 2 ? std::strtol(parts[1].c_str(), nullptr, 10) : lowestHeight;
        if (height < lowestHeight) {
            lowest = static_cast<int>(i);
            lowestHeight = height;
        }
    }
    return lowest;
}

void setVideoSizes(CameraVideoFormat& video, const std::vector<std::string>& sizes) {
    video.sizes = sizes;
    if (sizes.empty() || video.size.isKnown())
        return;
    const int index = lowestSize(sizes);
    video.size = sizes[static_cast<std::size_t>(index)];
    video.sizeIndex = index;
    video.bitrate = DEFAULT_BITRATE;
    video.frameRate = DEFAULT_FRAMERATE;
}

// What the user chose last at this device itself. The service may hear of it only after the next sign-in, when the
// program has perhaps been started anew: the settings keep it, as a "cameraId" and the chosen "parameters". Among these
// is a name for the choice, by which the service's record of the camera tells whether it has it.

constexpr char OWN_CHOICE[] = "OwnCameraChoice";
constexpr char CHOICE_NAME[] = "own_choice";

MYJson::Value loadChoice() {
    return stringToObject(UserDefault::getInstance()->getString(OWN_CHOICE));
}

void forgetChoice() {
    UserDefault::getInstance()->removeKey(OWN_CHOICE);
}

MYJson::Value parametersOf(const MYJson::Value& camera) {
    return stringToObject(jsonText(camera, "parameters"));
}

void choose(int cameraId, CameraSetting<bool> CameraParameters::*setting, bool value) {
    CameraParameters chosen(jsonText(loadChoice(), "parameters")); // the other setting may be waiting too
    chosen.*setting = value;
    MYJson::Value parameters = stringToObject(chosen.toText());
    parameters[CHOICE_NAME] = makeRandomKey();
    MYJson::Value choice;
    choice["cameraId"] = cameraId;
    choice["parameters"] = jsonToString(parameters);
    UserDefault::getInstance()->setString(OWN_CHOICE, jsonToString(choice));
    UserDefault::getInstance()->flush();
}

bool lacksChoice(const MYJson::Value& camera) {
    const MYJson::Value choice = loadChoice();
    return !choice.empty() && jsonInt(choice, "cameraId") == jsonInt(camera, "id") &&
           jsonText(parametersOf(choice), CHOICE_NAME) != jsonText(parametersOf(camera), CHOICE_NAME);
}

void addChoice(MYJson::Value& camera) {
    const MYJson::Value chosen = parametersOf(loadChoice());
    MYJson::Value parameters = parametersOf(camera);
    for (const std::string& name : chosen.getMemberNames())
        parameters[name] = chosen[name];
    camera["parameters"] = jsonToString(parameters);
}

void tellViewers(const std::string& camera) {
    LinuxNetMgr::getInstance()->sendFrame(FrameCommand::CAMERA_CHANGED, FRAME_REQUEST, camera, FRAME_AES,
                                          VIEWERS_ADDR_ID);
}

} // namespace

struct CameraData::Edit {
    MYJson::Value camera;
    CameraParameters parameters;
};

CameraRecord CameraData::unknownCamera() {
    CameraRecord camera;
    camera.type = OWN_CAMERA;
    return camera;
}

void CameraData::parseCameraInfo(const std::string& text) {
    MYJson::Value camera = jsonMember(stringToJson(text), "cameraInfo");
    if (!camera.isObject())
        return;
    const bool isChoiceNew = lacksChoice(camera);
    if (isChoiceNew)
        addChoice(camera);
    else
        forgetChoice();
    CameraRecord own;
    {
        const std::lock_guard lock(m_lock);
        takeSettings(camera, jsonInt(camera, "id"));
        if (m_record.password.empty()) {
            m_record.username = "brindlecam";
            m_record.password = makeRandomKey();
        }
        own = m_record;
    }
    // The record keeps what was received; the server gets what holds from now on.
    camera["username"] = own.username;
    camera["password"] = own.password;
    camera["ip_address"] = LinuxNetMgr::getInstance()->getLocalAddress();
    camera["rtsp_port"] = 22345;
    camera["parameters"] = completeParameters(own.parameters).toText();
    std::string info = jsonToString(camera);
    camera["cameraId"] = own.id;
    {
        const std::lock_guard lock(m_lock);
        m_cameraInfo = std::move(info);
    }
    const std::string request = jsonToString(camera);
    requestFromServer(FrameCommand::CAMERA_EDIT, request);
    if (isChoiceNew)
        tellViewers(request);
}

void CameraData::updateFromJson(const std::string& text) {
    forgetLateReply(FrameCommand::CAMERA_EDIT);
    forgetChoice(); // this is a newer one
    const MYJson::Value camera = stringToObject(text);
    const std::lock_guard lock(m_lock);
    m_cameraInfo = text;
    takeSettings(camera, jsonInt(camera, camera.isMember("id") ? "id" : "cameraId"));
}

void CameraData::takeSettings(const MYJson::Value& camera, int id) {
    m_record.id = id;
    m_record.name = jsonText(camera, "name");
    m_record.username = jsonText(camera, "username");
    m_record.password = jsonText(camera, "password");
    m_record.parameters = CameraParameters(jsonText(camera, "parameters"));
    m_record.addrId = jsonInt(camera, "addr_id");
    m_record.hubId = jsonInt(camera, "hub_id");
    m_record.macAddress = jsonText(camera, "mac_address");
    m_record.ipAddress = jsonText(camera, "ip_address");
    m_record.rtspPort = jsonInt(camera, "rtsp_port");
    m_record.httpPort = jsonInt(camera, "http_port");
}

CameraData::Edit CameraData::beginEdit() const {
    const std::lock_guard lock(m_lock);
    MYJson::Value camera = stringToObject(m_cameraInfo);
    addChoice(camera);
    CameraParameters parameters(jsonText(camera, "parameters"));
    return {std::move(camera), std::move(parameters)};
}

std::string CameraData::store(Edit edit) {
    forgetLateReply(FrameCommand::CAMERA_EDIT);
    edit.parameters.peerId = AccountData::getInstance()->getPeerId(); // may be new since the sign-in
    const std::string parameters = edit.parameters.toText();
    edit.camera["parameters"] = parameters;
    const std::lock_guard lock(m_lock);
    edit.camera["cameraId"] = m_record.id;
    m_record.parameters = CameraParameters(parameters);
    m_cameraInfo = jsonToString(edit.camera);
    return m_cameraInfo;
}

void CameraData::setLive(bool live) {
    choose(getRecord().id, &CameraParameters::isLive, live);
    const std::string request = store(beginEdit());
    requestFromServer(FrameCommand::CAMERA_EDIT, request);
    tellViewers(request);
}

void CameraData::setUseBackCamera(bool back) {
    choose(getRecord().id, &CameraParameters::usesBackCamera, back);
    requestFromServer(FrameCommand::CAMERA_EDIT, store(beginEdit()));
}

void CameraData::setVideoSizeLists(const std::vector<std::string>& backSizes,
                                   const std::vector<std::string>& frontSizes) {
    Edit edit = beginEdit();
    setVideoSizes(edit.parameters.backVideo, backSizes);
    setVideoSizes(edit.parameters.frontVideo, frontSizes);
    requestFromServer(FrameCommand::CAMERA_EDIT, store(std::move(edit)));
}

CameraRecord CameraData::getRecord() const {
    const std::lock_guard lock(m_lock);
    return m_record;
}

int CameraData::getAlarmMode() const {
    const std::lock_guard lock(m_lock);
    return m_record.parameters.alarmMode;
}

bool CameraData::getDriveFlag() const {
    return AccountData::getInstance()->getSubscriptionByCameraId(getRecord().id).plan == DRIVE_PLAN;
}

void CameraData::clear() {
    forgetChoice();
    const std::lock_guard lock(m_lock);
    m_record = unknownCamera();
    m_cameraInfo.clear();
}
