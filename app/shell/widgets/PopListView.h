#pragma once

#include <functional>
#include <string>

namespace engine {
class Node;
class Ref;
} // namespace engine

/// The program's one modal pop-up: message box and confirmation. Main thread only.
///
/// Without a running scene nothing is shown and no callback runs. A pop-up that is closed by `close`, by the back key
/// or by a newer message box runs no callback either.
class PopListView {
public:
    enum class ButtonType { Cancel = 0, OK = 1 };

    using CloseCallback = std::function<void(engine::Ref*)>;
    using ButtonCallback = std::function<void(engine::Ref*, ButtonType)>;

    /// One OK button. `onClose` runs once when the user closes the box in any way.
    static void showMessage(const std::string& title, const std::string& message, const CloseCallback& onClose);
    /// The same on a node instead of the running scene.
    static void showMessage(const std::string& title, const std::string& message, engine::Node* node,
                            const CloseCallback& onClose);
    /// `onOk` runs for the button alone, not for a touch beside the box.
    static void showMessage(const std::string& title, const std::string& message, const ButtonCallback& onOk,
                            const std::string& okTitle);

    /// OK and Cancel under the title; the message is not shown. Neither callback runs for a touch beside the buttons.
    /// A null parent means the running scene.
    static void showConfirm(const std::string& title, const std::string& message, engine::Node* parent,
                            const ButtonCallback& onOk, const ButtonCallback& onCancel);

    /// Removes the pop-up of the running scene.
    static void close();
};
