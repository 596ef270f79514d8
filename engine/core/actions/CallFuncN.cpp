#include "engine/core/actions/CallFuncN.h"

#include "engine/core/RefPtr.h"

namespace engine {

CallFuncN* CallFuncN::create(const std::function<void(Node*)>& function) {
    return RefPtr<CallFuncN>::adopt(new CallFuncN(function)).autorelease();
}

void CallFuncN::execute() {
    if (m_function)
        m_function(m_target);
}

} // namespace engine
