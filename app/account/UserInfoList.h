#pragma once

#include "app/net/AccountData.h"
#include "app/ui/FormPage.h"

#include <vector>

/// The users and contacts of the account, for its administrators. Main thread only.
class UserInfoList : public FormPage {
public:
    static UserInfoList* create(engine::Size size);

    void onEnter() override;
    void onBack() override;

protected:
    bool expectsReply(FrameCommand command) const override;
    void onReply(FrameCommand command, const Json::Value& reply) override;

private:
    bool init(const engine::Size& size);
    using FormPage::init;
    void addAddButton();

    /// Administrators first.
    void readUsers(const Json::Value& userList);
    void reloadRows();

    std::vector<UserRecord> m_users;
};
