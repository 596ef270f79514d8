#include "engine/core/IMEDispatcher.h"

#include "engine/core/IMEDelegate.h"

#include <algorithm>
#include <utility>

namespace engine {

IMEDispatcher* IMEDispatcher::getInstance() {
    // Never destroyed: delegates owned by other static objects still unregister at exit.
    static auto* const instance = new IMEDispatcher();
    return instance;
}

void IMEDispatcher::addDelegate(IMEDelegate* delegate) {
    if (delegate && !isRegistered(delegate))
        m_delegates.push_back(delegate);
}

void IMEDispatcher::removeDelegate(IMEDelegate* delegate) {
    if (delegate && delegate == m_attachedDelegate)
        m_attachedDelegate = nullptr;
    std::erase(m_delegates, delegate);
}

bool IMEDispatcher::attachDelegateWithIME(IMEDelegate* delegate) {
    if (!isRegistered(delegate))
        return false;
    if (m_attachedDelegate && !m_attachedDelegate->canDetachWithIME())
        return false;
    if (!delegate->canAttachWithIME())
        return false;
    if (IMEDelegate* previous = std::exchange(m_attachedDelegate, nullptr))
        previous->didDetachWithIME();
    m_attachedDelegate = delegate;
    delegate->didAttachWithIME();
    return true;
}

bool IMEDispatcher::detachDelegateWithIME(IMEDelegate* delegate) {
    if (!delegate || delegate != m_attachedDelegate || !delegate->canDetachWithIME())
        return false;
    m_attachedDelegate = nullptr;
    delegate->didDetachWithIME();
    return true;
}

void IMEDispatcher::dispatchInsertText(const char* text, std::size_t length) {
    if (m_attachedDelegate && text && length > 0)
        m_attachedDelegate->insertText(text, length);
}

void IMEDispatcher::dispatchDeleteBackward() {
    if (m_attachedDelegate)
        m_attachedDelegate->deleteBackward();
}

void IMEDispatcher::dispatchKeyboardWillShow(IMEKeyboardNotificationInfo& info) {
    notifyDelegates(&IMEDelegate::keyboardWillShow, info);
}

void IMEDispatcher::dispatchKeyboardDidShow(IMEKeyboardNotificationInfo& info) {
    notifyDelegates(&IMEDelegate::keyboardDidShow, info);
}

void IMEDispatcher::dispatchKeyboardWillHide(IMEKeyboardNotificationInfo& info) {
    notifyDelegates(&IMEDelegate::keyboardWillHide, info);
}

void IMEDispatcher::dispatchKeyboardDidHide(IMEKeyboardNotificationInfo& info) {
    notifyDelegates(&IMEDelegate::keyboardDidHide, info);
}

bool IMEDispatcher::isRegistered(const IMEDelegate* delegate) const {
    return std::find(m_delegates.begin(), m_delegates.end(), delegate) != m_delegates.end();
}

void IMEDispatcher::notifyDelegates(KeyboardNotice notice, IMEKeyboardNotificationInfo& info) {
    // A notice may close a screen and so destroy delegates that are still to be told.
    const std::vector<IMEDelegate*> delegates = m_delegates;
    for (auto delegate = delegates.rbegin(); delegate != delegates.rend(); ++delegate)
        if (isRegistered(*delegate))
            ((*delegate)->*notice)(info);
}

} // namespace engine
