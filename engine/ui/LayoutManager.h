#pragma once

#include "engine/core/Ref.h"
#include "engine/ui/LayoutParameter.h"

namespace engine {
class Node;
}

namespace engine::ui {

class LayoutProtocol;

/// Sets the positions of a layout's elements, never their sizes. Elements whose current layout parameter is not of the
/// manager's kind stay where they are.
class LayoutManager : public Ref {
public:
    virtual void arrange(LayoutProtocol* layout) = 0;

protected:
    /// The element's current parameter if it is of that kind, else null.
    static LayoutParameter* findParameter(const Node* element, LayoutParameter::Kind kind);
};

} // namespace engine::ui
