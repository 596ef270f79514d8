#pragma once

#include "engine/ui/Layout.h"

class BaseSceneControl;

/// Lies invisibly over the panes of the main scene, so that their controller sees a touch before the screens do. Main
/// thread only.
class BaseSceneTouchLayout : public engine::ui::Layout {
public:
    /// The controller is to become the parent.
    static BaseSceneTouchLayout* create(BaseSceneControl* control);

    void onEnter() override;
    void onExit() override;

private:
    void registerEvent();

    BaseSceneControl* m_control = nullptr;
};
