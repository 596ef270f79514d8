#pragma once

#include "app/shell/widgets/PopListView.h"

#include <string>

/// Stands in for the screens where there are none, as in tests of the connection: it gets what code without a screen of
/// its own asks by way of `GlobalMethod` and `PopListView`. Main thread only.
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

    /// @name Pop-ups without a node of their own
    /// False leaves it to the running scene to show them.
    /// @{
    virtual bool showMessage(const std::string& title, const std::string& message,
                             const PopListView::CloseCallback& onClose) {
        return false;
    }
    virtual bool showConfirm(const std::string& title, const PopListView::ButtonCallback& onOk,
                             const PopListView::ButtonCallback& onCancel) {
        return false;
    }
    /// @}
};
