#pragma once

#include "app/account/SignInPage.h"

namespace engine {
class Scene;
}

namespace engine::ui {
class EditBox;
}

/// Has a message mailed with which the user sets a new password. Main thread only.
class SendEmail : public SignInPage {
public:
    static engine::Scene* createScene();

    bool init() override;
    /// To the login screen.
    void onBack() override;
    void onServerFrameEvent(EventCustonServerFrame* frame) override;

private:
    void submit();

    engine::ui::EditBox* m_emailBox = nullptr; // a child
};
