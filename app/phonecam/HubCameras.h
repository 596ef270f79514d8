#pragma once

#include "app/media/serving/RecordingTarget.h"

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

class EncryptVideoB2Client;
class EncryptVideoClient;
struct CameraRecord;

/// The IP cameras that have this device as their hub: relays them to viewers, records them, and knows which have
/// noticed something. Main thread only.
class HubCameras {
public:
    HubCameras();
    /// Ends every stream, and waits for that.
    ~HubCameras();
    HubCameras(const HubCameras&) = delete;
    HubCameras& operator=(const HubCameras&) = delete;

    void update(float dt);
    /// Follows the account's cameras and their storages.
    void checkRecorders();
    /// Access to the storage, from the service's reply with that number.
    void setUploadUrl(int sequence, const std::string& uploadUrl, const std::string& token);

    /// For the next three seconds.
    void setMotionDetected(int cameraId);
    bool isMotionDetected(int cameraId) const { return m_motions.contains(cameraId); }
    /// Or watched, where nothing records it.
    bool isRecording(int cameraId) const;

    /// Who gets a camera's stream at present.
    std::optional<int> findViewer(int cameraId) const;
    /// True when a stream begins. One that runs already goes on: it must be the same viewer's.
    bool startRelay(const CameraRecord& camera, int viewerAddrId);
    /// The viewer is still there.
    void keepRelay(int cameraId);
    void stopRelay(int cameraId);

private:
    EncryptVideoClient* findRelay(int cameraId) const;

    std::vector<std::unique_ptr<EncryptVideoClient>> m_relays; // with those that haven't quite ended
    std::map<int, std::unique_ptr<EncryptVideoB2Client>> m_recorders;
    std::map<int, float> m_motions; // the seconds that are left
};
