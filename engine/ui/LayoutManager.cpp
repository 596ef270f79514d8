#include "engine/ui/LayoutManager.h"

#include "engine/core/Node.h"
#include "engine/ui/LayoutParameterProtocol.h"

namespace engine::ui {

LayoutParameter* LayoutManager::findParameter(const Node* element, LayoutParameter::Kind kind) {
    const auto* widget = dynamic_cast<const LayoutParameterProtocol*>(element);
    LayoutParameter* parameter = widget ? widget->getLayoutParameter() : nullptr;
    return parameter && parameter->getKind() == kind ? parameter : nullptr;
}

} // namespace engine::ui
