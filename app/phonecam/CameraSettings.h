#pragma once

namespace Json {
class Value;
}

class CameraController;

/// Selects the camera with its format, and the detections, by the parameters that the service keeps for this device's
/// camera. The format counts from the camera's next start. Main thread only.
void applyCameraParameters(const Json::Value& parameters, CameraController& controller);
