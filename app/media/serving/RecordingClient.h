#pragma once

#include "app/media/serving/RelayClient.h"

/// Relays live pictures, no recordings: sends this device's own stream to one viewer, through the service. Main thread
/// only.
///
/// Its end by destruction tells nobody: a viewer who heard of it would ask again at once, and end the relay that takes
/// this one's place.
class RecordingClient final : public RelayClient {
public:
    RecordingClient(int viewerAddrId, int cameraId) : RelayClient(viewerAddrId, cameraId) {}

    void start();
    /// Also ends the media connection of a viewer who has vanished.
    void update(float dt);
};
