#pragma once

#include "engine/ui/LayoutManager.h"

namespace engine::ui {

/// Stacks the elements from the top. Left margins shift an element to the right whatever its gravity; right margins
/// have no effect.
class LinearVerticalLayoutManager : public LayoutManager {
public:
    static LinearVerticalLayoutManager* create();

    void arrange(LayoutProtocol* layout) override;
};

} // namespace engine::ui
