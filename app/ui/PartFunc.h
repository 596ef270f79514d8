#pragma once

#include "engine/ui/Layout.h"

#include <string>

class BaseLayout;

/// A pane of the main scene. It shows at most one screen. Main thread only.
class PartFunc : public engine::ui::Layout {
public:
    static PartFunc* create();

    /// Shows a screen in place of the one before, which lives on until the end of the frame: most calls come from
    /// inside its own callbacks. The pane stays empty for null, and for a node that has a parent.
    void setScreen(engine::Node* screen, const std::string& name);
    void removeScreen();
    void refreshScreen();
    /// Null when the pane is empty or shows something else than a screen.
    BaseLayout* getScreen() const;

    /// Of the screen last shown; apart from the node's own name.
    const std::string& getPartName() const { return m_partName; }

private:
    std::string m_partName;
};
