#pragma once

#include <cstddef>
#include <vector>

namespace engine {

class IMEDelegate;
struct IMEKeyboardNotificationInfo;

/// Hands typed text to the one delegate that holds the keyboard, and the keyboard's
/// comings and goings to all of them.
class IMEDispatcher {
public:
    static IMEDispatcher* getInstance();

    void addDelegate(IMEDelegate* delegate);

    /// A delegate that holds the keyboard loses it without being told.
    void removeDelegate(IMEDelegate* delegate);

    /// Asks the present holder, then the new one; returns whether the delegate now holds the keyboard.
    bool attachDelegateWithIME(IMEDelegate* delegate);
    bool detachDelegateWithIME(IMEDelegate* delegate);

    /// UTF-8 text with its length in bytes.
    void dispatchInsertText(const char* text, std::size_t length);
    void dispatchDeleteBackward();

    void dispatchKeyboardWillShow(IMEKeyboardNotificationInfo& info);
    void dispatchKeyboardDidShow(IMEKeyboardNotificationInfo& info);
    void dispatchKeyboardWillHide(IMEKeyboardNotificationInfo& info);
    void dispatchKeyboardDidHide(IMEKeyboardNotificationInfo& info);

private:
    using KeyboardNotice = void (IMEDelegate::*)(IMEKeyboardNotificationInfo&);

    IMEDispatcher() = default;

    bool isRegistered(const IMEDelegate* delegate) const;
    void notifyDelegates(KeyboardNotice notice, IMEKeyboardNotificationInfo& info);

    std::vector<IMEDelegate*> m_delegates; // in order of registration; notices go from last to first
    IMEDelegate* m_attachedDelegate = nullptr;
};

} // namespace engine
