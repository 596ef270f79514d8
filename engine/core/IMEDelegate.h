#pragma once

#include "engine/core/Geometry.h"

#include <cstddef>
#include <string>

namespace engine {

/// Frames are in GL coordinates, the duration of the keyboard's animation in seconds.
struct IMEKeyboardNotificationInfo {
    Rect begin;
    Rect end;
    float duration = 0;
};

/// Something that can take text from the keyboard. It is known to the IME dispatcher for as
/// long as it lives; text reaches it only while it is attached.
class IMEDelegate {
public:
    IMEDelegate();
    virtual ~IMEDelegate();
    IMEDelegate(const IMEDelegate&) = delete;
    IMEDelegate& operator=(const IMEDelegate&) = delete;

    /// Both return whether the keyboard changed hands.
    virtual bool attachWithIME();
    virtual bool detachWithIME();

    virtual bool canAttachWithIME() { return false; }
    virtual void didAttachWithIME() {}
    virtual bool canDetachWithIME() { return false; }
    virtual void didDetachWithIME() {}

    /// UTF-8 text with its length in bytes.
    virtual void insertText(const char* text, std::size_t length) {}
    virtual void deleteBackward() {}
    virtual const std::string& getContentText();

    virtual void keyboardWillShow(IMEKeyboardNotificationInfo& info) {}
    virtual void keyboardDidShow(IMEKeyboardNotificationInfo& info) {}
    virtual void keyboardWillHide(IMEKeyboardNotificationInfo& info) {}
    virtual void keyboardDidHide(IMEKeyboardNotificationInfo& info) {}
};

} // namespace engine
