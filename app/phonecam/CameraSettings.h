#pragma once

namespace Json {
class Value;
}

class CameraController;

/// What raises an alarm, by the parameter "alarm_mode"; nothing with any other number.
enum AlarmMode { ALARM_BY_MOTION = 1, ALARM_BY_SOUND = 2, ALARM_BY_BOTH = 3, ALARM_BY_PEOPLE = 4 };

/// Selects the camera with its format, and the detections, by the parameters that the service keeps for this device's
/// camera. The format counts from the camera's next start. Main thread only.
void applyCameraParameters(const Json::Value& parameters, CameraController& controller);
