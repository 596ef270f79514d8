#pragma once

#include <string>
#include <utility>
#include <vector>

namespace Json {
class Value;
}

/// One of a camera's settings. Reads as its value; what is assigned will be written.
template <class T>
class CameraSetting {
public:
    CameraSetting() = default;
    explicit CameraSetting(T first) : m_value(std::move(first)) {}
    CameraSetting& operator=(T value) {
        m_value = std::move(value);
        m_source = Source::ASSIGNED;
        return *this;
    }
    /// Back to nothing, also in the text.
    void remove() {
        m_value = T{};
        m_source = Source::REMOVED;
    }
    /// As the camera's text has it: needs no writing.
    void load(T value) {
        m_value = std::move(value);
        m_source = Source::TEXT;
    }

    const T& get() const { return m_value; }
    operator const T&() const { return m_value; }
    /// False when this is but the first value.
    bool isKnown() const { return m_source == Source::TEXT || m_source == Source::ASSIGNED; }
    bool isAssigned() const { return m_source == Source::ASSIGNED; }
    bool isRemoved() const { return m_source == Source::REMOVED; }

    /// Whether both stand for the same in the camera's text.
    bool isSameAs(const CameraSetting& other) const { return isKnown() == other.isKnown() && m_value == other.m_value; }

private:
    enum class Source { NONE, TEXT, ASSIGNED, REMOVED };

    T m_value{};
    Source m_source = Source::NONE;
};

/// Where an alarm's sensor stands, a camera or a Z-Wave device. The service and the lists to choose from use the same
/// numbers.
enum SensorType { PERIMETER_SENSOR = 0, INTERIOR_SENSOR = 1, BYPASSED_SENSOR = 2 };

/// How a camera records pictures when the user chooses that by himself. Rates are places in the lists of choices.
struct CameraVideoFormat {
    CameraSetting<std::vector<std::string>> sizes; // what the camera offers, as "1280:720"
    CameraSetting<int> sizeIndex;                  // in `sizes`
    CameraSetting<std::string> size;
    CameraSetting<int> bitrate;
    CameraSetting<int> frameRate;
};

/// The settings of a camera, which the service keeps as a JSON text and hands on to every device. First values are what
/// holds when the text has none. A plain value: each thread reads its own copy.
///
/// To add a setting, declare it here and give it its name in the source.
class CameraParameters {
public:
    CameraParameters() = default;
    /// Of any text: one that holds no object has no settings.
    explicit CameraParameters(std::string text);

    /// The text with what was assigned since. Everything else stays in it as it came, known here or not.
    std::string toText() const;
    /// Only what was assigned, as members of that object.
    void writeTo(Json::Value& object) const;

    /// A phone has a format for each of its two cameras, others have one.
    const CameraVideoFormat& getVideo() const;
    CameraVideoFormat& getVideo();

    // The device

    CameraSetting<std::string> serialNumber; // begins with the model, up to the first "-"
    CameraSetting<std::string> firmware;
    CameraSetting<unsigned> peerId; // by which viewers reach a phone directly
    CameraSetting<bool> isLive;     // switched on
    CameraSetting<bool> hasAudio;
    CameraSetting<bool> isFlipped;
    CameraSetting<int> videoStandard; // 1 PAL, 2 NTSC

    // A phone's lenses and light

    CameraSetting<bool> usesBackCamera;
    CameraSetting<bool> hasTorch;
    CameraSetting<int> torchMode; // 0 by itself at night, 1 by hand

    // Detection

    CameraSetting<bool> detectsMotion{true};
    CameraSetting<int> motionSensitivity;
    CameraSetting<bool> detectsSound{true};
    CameraSetting<int> soundSensitivity;
    CameraSetting<int> alarmMode;  // an `AlarmMode`
    CameraSetting<int> sensorType; // a `SensorType`

    // Recording

    CameraSetting<int> recordingMode;
    CameraSetting<bool> recordsContinuously;
    CameraSetting<std::string> recordingLabel; // in place of the last one for an IP camera: as shown to the user
    CameraSetting<bool> savesOnCamera;
    CameraSetting<bool> savesEncrypted; // from end to end, in the storage that comes with the camera

    // Pictures

    CameraSetting<int> bandwidthMode; // 0 by the level, otherwise by the format
    CameraSetting<int> videoLevel;
    CameraVideoFormat ownVideo;
    CameraVideoFormat backVideo;
    CameraVideoFormat frontVideo;

    // Where an IP camera is found

    CameraSetting<std::string> videoProtocol; // "rtsp", "http" or "https"
    CameraSetting<std::string> videoAddress;  // see app/net/VideoAddress.h, as for the next
    CameraSetting<std::string> writtenVideoAddress;
    CameraSetting<std::string> snapshotUrl;
    CameraSetting<int> snapshotPort;
    CameraSetting<std::string> localAddress; // in its own network
    CameraSetting<int> localPort;
    CameraSetting<std::string> publicAddress; // that of its router
    CameraSetting<int> publicPort;
    CameraSetting<int> hubId;
    CameraSetting<int> hubAddrId;
    CameraSetting<std::string> onvifPort;
    CameraSetting<std::string> onvifServicePath;
    CameraSetting<std::string> onvifMediaPath;
    CameraSetting<bool> onvifNeedsPassword;

private:
    std::string m_text;
};
