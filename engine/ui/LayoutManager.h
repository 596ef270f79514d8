#pragma once

#include "engine/core/Ref.h"

namespace engine::ui {

class LayoutProtocol;

/// Sets the positions of a layout's elements, never their sizes. Elements whose current layout parameter is not of the
/// manager's kind stay where they are.
class LayoutManager : public Ref {
public:
    virtual void arrange(LayoutProtocol* layout) = 0;
};

} // namespace engine::ui
