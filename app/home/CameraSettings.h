#pragma once

struct CameraRecord;

/// Shows the settings page for that kind of camera in the main pane. Main thread only.
///
/// `fromHubEditor` is 1 when the way back leads to the editor of the camera's hub, else 0.
void openCameraSettings(const CameraRecord& camera, int fromHubEditor);

/// The way back from that page in the main pane: to the hub's editor or the camera's live picture.
void leaveCameraSettings(const CameraRecord& camera, int fromHubEditor);
