#include "app/net/account/CameraParameters.h"

#include "app/foundation/JsonHelpers.h"

namespace {

/// How a switch is written. Either is read.
enum class Form { NUMBER, BOOLEAN };

void parse(const MYJson::Value& value, bool& result) {
    result = jsonInt(value) == 1;
}

void parse(const MYJson::Value& value, int& result) {
    result = jsonInt(value);
}

void parse(const MYJson::Value& value, unsigned& result) {
    result = jsonUint(value);
}

void parse(const MYJson::Value& value, std::string& result) {
    result = jsonText(value);
}

void parse(const MYJson::Value& value, std::vector<std::string>& result) {
    for (unsigned i = 0; value.isArray() && i < value.size(); ++i)
        result.push_back(jsonText(value[i]));
}

template <class T>
MYJson::Value compose(const T& value, Form /*form*/) {
    return {value};
}

MYJson::Value compose(bool value, Form form) {
    return form == Form::BOOLEAN ? MYJson::Value(value) : MYJson::Value(value ? 1 : 0);
}

MYJson::Value compose(const std::vector<std::string>& texts, Form /*form*/) {
    MYJson::Value list(MYJson::arrayValue);
    for (const std::string& text : texts)
        list.append(text);
    return list;
}

// Each calls `visit` with the name, the setting and the form of every setting of its kind.

template <class Parameters, class Visitor>
void visitDevice(Parameters& parameters, const Visitor& visit) {
    visit("serial_number", parameters.serialNumber);
    visit("firmware", parameters.firmware);
    visit("peerId", parameters.peerId);
    visit("is_live", parameters.isLive);
    visit("has_audio", parameters.hasAudio);
    visit("IsOvertrunCamera", parameters.isFlipped, Form::BOOLEAN);
    visit("ntsc_pal", parameters.videoStandard);

    visit("use_back_camera", parameters.usesBackCamera);
    visit("flash_light", parameters.hasTorch, Form::BOOLEAN);
    visit("torch_mode", parameters.torchMode);
}

template <class Parameters, class Visitor>
void visitRecording(Parameters& parameters, const Visitor& visit) {
    visit("motion_detect", parameters.detectsMotion);
    visit("motion_sensitivity", parameters.motionSensitivity);
    visit("sound_detect", parameters.detectsSound);
    visit("sound_sensitivity", parameters.soundSensitivity);
    visit("alarm_mode", parameters.alarmMode);
    visit("sensor_type", parameters.sensorType);

    visit("recording", parameters.recordingMode);
    visit("recording_type", parameters.recordsContinuously);
    visit("recording_type", parameters.recordingLabel);
    visit("video_save_local", parameters.savesOnCamera);
    visit("e2ee_storage", parameters.savesEncrypted, Form::BOOLEAN);
}

template <class Parameters, class Visitor>
void visitPictures(Parameters& parameters, const Visitor& visit) {
    visit("video_bandwidth", parameters.bandwidthMode);
    visit("video_level", parameters.videoLevel);

    visit("cameraVideoSizes", parameters.ownVideo.sizes);
    visit("video_quality", parameters.ownVideo.sizeIndex);
    visit("video_size", parameters.ownVideo.size);
    visit("video_bitrate", parameters.ownVideo.bitrate);
    visit("video_framerate", parameters.ownVideo.frameRate);

    visit("backVideoSizes", parameters.backVideo.sizes);
    visit("back_video_index", parameters.backVideo.sizeIndex);
    visit("back_video_size", parameters.backVideo.size);
    visit("back_video_bitrate", parameters.backVideo.bitrate);
    visit("back_video_framerate", parameters.backVideo.frameRate);

    visit("frontVideoSizes", parameters.frontVideo.sizes);
    visit("front_video_index", parameters.frontVideo.sizeIndex);
    visit("front_video_size", parameters.frontVideo.size);
    visit("front_video_bitrate", parameters.frontVideo.bitrate);
    visit("front_video_framerate", parameters.frontVideo.frameRate);
}

template <class Parameters, class Visitor>
void visitAddresses(Parameters& parameters, const Visitor& visit) {
    visit("video_protocol", parameters.videoProtocol);
    visit("videoAddress", parameters.videoAddress);
    visit("videoAddressWritten", parameters.writtenVideoAddress);
    visit("snapshot_url", parameters.snapshotUrl);
    visit("snapshot_port", parameters.snapshotPort);
    visit("cameraIP", parameters.localAddress);
    visit("cameraPort", parameters.localPort);
    visit("cameraPublicIP", parameters.publicAddress);
    visit("cameraPublicPort", parameters.publicPort);
    visit("cameraHubId", parameters.hubId);
    visit("cameraHubSRC", parameters.hubAddrId);
    visit("onvifPort", parameters.onvifPort);
    visit("onvifServiceUrl", parameters.onvifServicePath);
    visit("onvifOnvifUrl", parameters.onvifMediaPath);
    visit("isNeedPassword", parameters.onvifNeedsPassword, Form::BOOLEAN);
}

template <class Parameters, class Visitor>
void visitAll(Parameters& parameters, const Visitor& visit) {
    visitDevice(parameters, visit);
    visitRecording(parameters, visit);
    visitPictures(parameters, visit);
    visitAddresses(parameters, visit);
}

} // namespace

CameraParameters::CameraParameters(std::string text) : m_text(std::move(text)) {
    const MYJson::Value object = stringToObject(m_text);
    visitAll(*this, [&object]<class T>(const char* name, CameraSetting<T>& setting, Form /*form*/ = Form::NUMBER) {
        if (!object.isMember(name))
            return;
        T value{};
        parse(object[name], value);
        setting.load(std::move(value));
    });
}

void CameraParameters::writeTo(MYJson::Value& object) const {
    visitAll(*this, [&object]<class T>(const char* name, const CameraSetting<T>& setting, Form form = Form::NUMBER) {
        if (setting.isAssigned())
            object[name] = compose(setting.get(), form);
        else if (setting.isRemoved())
            object.removeMember(name);
    });
    if (videoAddress.isAssigned()) // it has a second name, which only others read
        object["video_url"] = videoAddress.get();
}

std::string CameraParameters::toText() const {
    MYJson::Value object = stringToObject(m_text);
    writeTo(object);
    return jsonToString(object);
}

const CameraVideoFormat& CameraParameters::getVideo() const {
    if (ownVideo.sizes.isKnown())
        return ownVideo;
    return usesBackCamera ? backVideo : frontVideo;
}

CameraVideoFormat& CameraParameters::getVideo() {
    return const_cast<CameraVideoFormat&>(std::as_const(*this).getVideo());
}
