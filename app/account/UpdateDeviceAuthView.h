#pragma once

#include "app/ui/FormPage.h"
#include "engine/core/RefPtr.h"

/// The devices that one user has signed in on, to be removed there. Main thread only.
class UpdateDeviceAuthView : public FormPage {
public:
    static UpdateDeviceAuthView* create(engine::Size size, int userId);

    void setBackLayout(BaseLayout* userPage) { m_backLayout = userPage; }

    void onEnter() override;
    void onBack() override;

protected:
    bool expectsReply(FrameCommand command) const override;
    bool isMeantForAnother(const EventCustonServerFrame& frame, const Json::Value& reply) const override;
    void onReply(FrameCommand command, const Json::Value& reply) override;

private:
    bool init(const engine::Size& size, int userId);
    using FormPage::init;

    void showDevices(const Json::Value& devices);
    void addDevice(const Json::Value& device);
    void addEmptyNote();
    void onDeleteDevice(int addrId);
    void removeDevice(int addrId);

    int m_userId = 0;
    engine::RefPtr<BaseLayout> m_backLayout;
    int m_pendingAddrId = 0; // of the device that the server is asked to remove
};
