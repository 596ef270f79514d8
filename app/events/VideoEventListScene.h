#pragma once

#include "app/events/EventListPage.h"

/// What one camera has noticed. Main thread only.
class VideoEventListScene : public EventListPage {
public:
    static VideoEventListScene* create(const engine::Size& size, const CameraRecord& camera);

    /// To the camera.
    void onBack() override;

private:
    CameraRecord m_camera;
};
