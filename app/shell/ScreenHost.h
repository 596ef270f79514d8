#pragma once

#include "app/shell/widgets/PopListView.h"

#include <string>

/// Carries out what code without a screen of its own asks of the screens, by way of `GlobalMethod` and `PopListView`.
/// Without a host nothing is shown. Main thread only.
class ScreenHost {
public:
    static ScreenHost* getInstance();
    /// The caller keeps the object alive until another, or null, is set.
    static void setInstance(ScreenHost* host);

    virtual ~ScreenHost() = default;

    virtual std::string getMainTitle() = 0;
    virtual void refreshPart(const std::string& name) = 0;
    virtual void goToLogin() = 0;
    virtual void autoLoginOrLogin() = 0;

    virtual void showMessage(const std::string& title, const std::string& message,
                             const PopListView::CloseCallback& onClose) = 0;
    virtual void showConfirm(const std::string& title, const PopListView::ButtonCallback& onOk,
                             const PopListView::ButtonCallback& onCancel) = 0;
};
