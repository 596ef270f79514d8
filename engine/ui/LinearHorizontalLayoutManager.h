#pragma once

#include "engine/ui/LayoutManager.h"

namespace engine::ui {

/// Stacks the elements from the left. Top margins shift an element downwards whatever its gravity; bottom margins have
/// no effect.
class LinearHorizontalLayoutManager : public LayoutManager {
public:
    static LinearHorizontalLayoutManager* create();

    void arrange(LayoutProtocol* layout) override;
};

} // namespace engine::ui
