#include "engine/ui/LayoutParameter.h"

namespace engine::ui {

LayoutParameter* LayoutParameter::duplicate() const {
    LayoutParameter* clone = createEmptyClone();
    clone->copyFrom(this);
    return clone;
}

void LayoutParameter::copyFrom(const LayoutParameter* model) {
    m_margin = model->m_margin;
}

} // namespace engine::ui
