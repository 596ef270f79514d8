#include "engine/core/IMEDelegate.h"

#include "engine/core/IMEDispatcher.h"

namespace engine {

IMEDelegate::IMEDelegate() {
    IMEDispatcher::getInstance()->addDelegate(this);
}

IMEDelegate::~IMEDelegate() {
    IMEDispatcher::getInstance()->removeDelegate(this);
}

bool IMEDelegate::attachWithIME() {
    return IMEDispatcher::getInstance()->attachDelegateWithIME(this);
}

bool IMEDelegate::detachWithIME() {
    return IMEDispatcher::getInstance()->detachDelegateWithIME(this);
}

const std::string& IMEDelegate::getContentText() {
    static const std::string empty;
    return empty;
}

} // namespace engine
