#pragma once

class CameraController;
class CameraParameters;

/// Selects the camera with its format, and the detections, by the parameters that the service keeps for this device's
/// camera. The format counts from the camera's next start. Main thread only.
void applyCameraParameters(const CameraParameters& parameters, CameraController& controller);

/// Whether a camera with either of them does the same.
bool isSameForCamera(const CameraParameters& first, const CameraParameters& second);
