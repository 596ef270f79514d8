#include "engine/ui/LinearLayoutParameter.h"

#include "engine/core/RefPtr.h"

namespace engine::ui {

LinearLayoutParameter* LinearLayoutParameter::create() {
    return makeRef<LinearLayoutParameter>().autorelease();
}

void LinearLayoutParameter::copyFrom(const LayoutParameter* model) {
    LayoutParameter::copyFrom(model);
    if (const auto* linear = dynamic_cast<const LinearLayoutParameter*>(model))
        m_gravity = linear->m_gravity;
}

} // namespace engine::ui
