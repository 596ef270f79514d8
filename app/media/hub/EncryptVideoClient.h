#pragma once

#include "app/media/serving/RelayClient.h"

#include <string>

/// Relays live pictures: sends the stream of one of this hub's cameras to one viewer, through the service. Main thread
/// only.
class EncryptVideoClient final : public RelayClient {
public:
    /// `url` as from `hubCameraUrl`.
    EncryptVideoClient(std::string url, int viewerAddrId, int cameraId);
    ~EncryptVideoClient() { stop(); }

    void start();

private:
    const std::string m_url;
};
