#pragma once

class CameraController;
class CameraParameters;

/// Selects the camera with its format, and the detections, by the parameters that the service keeps for this device's
/// camera. The format counts from the camera's next start. Main thread only.
void applyCameraParameters(const CameraParameters& parameters, CameraController& controller);
