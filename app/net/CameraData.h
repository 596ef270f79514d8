#pragma once

#include "app/foundation/LinuxLock.h"
#include "app/net/account/AccountRecords.h"

#include <string>
#include <vector>

namespace Json {
class Value;
}

/// What raises an alarm; nothing with any other number.
enum AlarmMode { ALARM_BY_MOTION = 1, ALARM_BY_SOUND = 2, ALARM_BY_BOTH = 3, ALARM_BY_PEOPLE = 4 };

// What such a mode asks for. Any movement is an alarm, unless it is people that are sought.

constexpr bool isAlarmByPeople(int mode) {
    return mode == ALARM_BY_PEOPLE;
}

constexpr bool isAlarmByMotion(int mode) {
    return mode == ALARM_BY_MOTION || mode == ALARM_BY_BOTH;
}

constexpr bool needsPictures(int mode) {
    return isAlarmByMotion(mode) || isAlarmByPeople(mode);
}

constexpr bool needsSound(int mode) {
    return mode == ALARM_BY_SOUND || mode == ALARM_BY_BOTH;
}

/// The camera record that the service keeps for this phone when it works as a camera. Any thread may read; the main
/// thread writes, and tells the server each change of a setting.
class CameraData {
public:
    /// From the "cameraInfo" of a text that holds such an object: completes the parameters and sends them back.
    void parseCameraInfo(const std::string& text);
    /// From the camera object itself. Sends nothing.
    void updateFromJson(const std::string& camera);

    void setLive(bool live);
    void setUseBackCamera(bool back);
    /// What each of the phone's cameras can record, as "1280:720". Until a size is chosen, the lowest counts.
    void setVideoSizeLists(const std::vector<std::string>& backSizes, const std::vector<std::string>& frontSizes);

    CameraRecord getRecord() const;
    /// An `AlarmMode`.
    int getAlarmMode() const;

    /// Whether the camera's recordings go to Google Drive.
    bool getDriveFlag() const;

    void clear();

private:
    static CameraRecord unknownCamera();
    /// The stored camera object and its parameters, to be changed.
    struct Edit;

    /// From the object itself, but for the id.
    void takeSettings(const Json::Value& camera, int id);

    Edit beginEdit() const;
    /// Keeps the changed parameters and gives the request that tells the server.
    std::string store(Edit edit);

    mutable LinuxLock m_lock;
    CameraRecord m_record = unknownCamera(); // guarded by m_lock, as is the next
    std::string m_cameraInfo;
};
