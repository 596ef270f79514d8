#pragma once

#include "app/ui/PageToCome.h"

/// The scenes of the automation. Main thread only.
class SceneListLayout : public PageToCome {
public:
    enum class Mode { MENU = 0 };

    static SceneListLayout* create(const engine::Size& size, Mode mode);
};
