#pragma once

#include "engine/ui/LayoutManager.h"

namespace engine::ui {

/// Places each widget against the layout or against a sibling, which is placed first. Widgets whose targets lead in a
/// circle stay where they are; a widget whose target doesn't exist goes to the layout's lower left corner.
class RelativeLayoutManager : public LayoutManager {
public:
    static RelativeLayoutManager* create();

    void arrange(LayoutProtocol* layout) override;
};

} // namespace engine::ui
