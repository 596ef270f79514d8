#pragma once

#include "app/net/AccountData.h"
#include "app/ui/FormPage.h"

class ItemPopEditBox;

/// The hub editor: the hub's name, and the cameras that it serves. Main thread only.
class EditHubView : public FormPage {
public:
    static EditHubView* create(engine::Size size, const AccountData::HubRecord& hub);

    /// As the account knows it now, with the name that was entered.
    AccountData::HubRecord getEditedHub() const;

    void onBack() override;

protected:
    void onReply(FrameCommand command, const Json::Value& reply) override;

private:
    bool init(engine::Size size, const AccountData::HubRecord& hub);
    using FormPage::init;
    void save();

    AccountData::HubRecord m_hub;
    ItemPopEditBox* m_nameRow = nullptr; // within the page's list
};
