#pragma once

#include "app/net/AccountData.h"
#include "app/net/EventCustonListenerManager.h"
#include "app/ui/BaseLayout.h"

/// Waits for a camera that installs new firmware. Main thread only.
class UpdateFirmware : public BaseLayout, public ovq::EventCustomDelegate {
public:
    static UpdateFirmware* create(engine::Size size, const AccountData::CameraRecord& camera);

    void onEnter() override;
    void onExit() override;
    void onBack() override;
    void onServerFrameEvent(EventCustonServerFrame* frame) override;

private:
    bool init(engine::Size size);
    using BaseLayout::init;
    void loadLayout();

    int m_cameraAddress = 0;
};
