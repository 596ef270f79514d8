#pragma once

#include "app/ui/PageId.h"
#include "engine/ui/Layout.h"

class BaseLayout;

/// A pane of the main scene. It shows at most one screen. Main thread only.
class PartFunc : public engine::ui::Layout {
public:
    static PartFunc* create();

    /// Shows a screen in place of the one before, which lives on until the end of the frame: most calls come from
    /// inside its own callbacks. The pane stays empty for null, and for a node that has a parent.
    void setScreen(engine::Node* screen, PageId page);
    void removeScreen();
    void refreshScreen();
    /// Null when the pane is empty or shows something else than a screen.
    BaseLayout* getScreen() const;

    /// The page last shown.
    PageId getPage() const { return m_page; }

private:
    PageId m_page = PageId::NONE;
};
