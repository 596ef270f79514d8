#include "app/shell/widgets/PopListView.h"

#include "app/shell/ScreenHost.h"

void PopListView::showMessage(const std::string& title, const std::string& message, const CloseCallback& onClose) {
    if (ScreenHost* host = ScreenHost::getInstance())
        host->showMessage(title, message, onClose);
}

void PopListView::showConfirm(const std::string& title, const std::string& /*message*/, engine::Node* /*parent*/,
                              const ButtonCallback& onOk, const ButtonCallback& onCancel) {
    if (ScreenHost* host = ScreenHost::getInstance())
        host->showConfirm(title, onOk, onCancel);
}
