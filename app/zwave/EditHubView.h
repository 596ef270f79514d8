#pragma once

#include "app/net/AccountData.h"
#include "app/net/EventCustonListenerManager.h"
#include "app/shell/BaseLayout.h"

class ItemPopEditBox;

/// The hub editor: the hub's name, and the cameras that it serves. Main thread only.
class EditHubView : public BaseLayout, public ovq::EventCustomDelegate {
public:
    static EditHubView* create(engine::Size size, const AccountData::HubRecord& hub);

    void onEnter() override;
    void onExit() override;
    void onBack(engine::Ref* sender) override;
    void onServerFrameEvent(EventCustonServerFrame* frame) override;

private:
    bool init(engine::Size size, const AccountData::HubRecord& hub);
    using BaseLayout::init;
    void save();

    AccountData::HubRecord m_hub;
    ItemPopEditBox* m_nameRow = nullptr; // within the page's list
};
