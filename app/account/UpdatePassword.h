#pragma once

#include "app/ui/FormPage.h"
#include "engine/core/RefPtr.h"

class UIEditInfoCellLayout;
enum class TextId;

/// Sets or changes the password of one user. Main thread only.
class UpdatePassword : public FormPage {
public:
    /// -1 means the signed-in user.
    static UpdatePassword* create(engine::Size size, int userId);

    void setBackLayout(BaseLayout* userPage) { m_backLayout = userPage; }

    /// To the page of that user.
    void onBack() override;

protected:
    using FormPage::init;
    virtual bool init(engine::Size size, int userId);

    void onReply(FrameCommand command, const Json::Value& reply) override;
    LateReplyAction getLateAction(FrameCommand command) const override;

private:
    UIEditInfoCellLayout* addPasswordField(TextId placeholderText);

    /// Only administrators set the passwords of others.
    bool isOwnPassword() const;
    void submit();
    void changePassword();

    int m_userId = 0;
    engine::RefPtr<BaseLayout> m_backLayout;

    // Children
    UIEditInfoCellLayout* m_oldPasswordCell = nullptr; // only for users who know one
    UIEditInfoCellLayout* m_newPasswordCell = nullptr;
    UIEditInfoCellLayout* m_confirmPasswordCell = nullptr;
};
