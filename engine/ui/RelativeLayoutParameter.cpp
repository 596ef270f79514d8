#include "engine/ui/RelativeLayoutParameter.h"

#include "engine/core/RefPtr.h"

namespace engine::ui {

RelativeLayoutParameter* RelativeLayoutParameter::create() {
    return makeRef<RelativeLayoutParameter>().autorelease();
}

void RelativeLayoutParameter::copyFrom(const LayoutParameter* model) {
    LayoutParameter::copyFrom(model);
    if (const auto* relative = dynamic_cast<const RelativeLayoutParameter*>(model)) {
        m_alignment = relative->m_alignment;
        m_targetName = relative->m_targetName;
        m_ownName = relative->m_ownName;
    }
}

} // namespace engine::ui
