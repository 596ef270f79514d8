#pragma once

#include "app/account/UserForm.h"

/// Adds a user to the account. Main thread only.
class AddUsers : public UserForm {
public:
    static AddUsers* create(engine::Size size);

    void onBack() override;

protected:
    void onDone() override;
    void onReply(FrameCommand command, const Json::Value& reply) override;
    LateReplyAction getLateAction(FrameCommand command) const override;

private:
    bool init(const engine::Size& size);
    using UserForm::init;
    bool checkPassword() const;

    // Rows
    UIEditInfoCellLayout* m_passwordRow = nullptr;
    UIEditInfoCellLayout* m_codeRow = nullptr;
};
