#pragma once

#include "app/ui/PageId.h"
#include "engine/ui/Layout.h"

class PartFunc;

/// The root of the main scene: a pane for the current screen, and one for the menu, which slides in from the left while
/// the screen makes room. `GlobalMethod` holds the one in use. Main thread only.
class BaseSceneControl : public engine::ui::Layout {
public:
    static BaseSceneControl* create();

    bool init() override;
    void onEnter() override;
    void onExit() override;

    /// Shows a screen in place of the one before. An open menu is closed on request, but the main pane stays aside.
    void loadMainPart(engine::Node* screen, PageId page, bool closeSidePanes);
    /// Slides the left pane in with a new content. A page that it shows already stays, and comes back if it was on
    /// its way out.
    void loadLeftPart(engine::Node* node, PageId page);
    void hideLeftPart(bool atOnce);
    /// Makes room for the left pane.
    void showLeftPart();
    void moveMainPartHome(bool atOnce);

    /// Refreshes that page if it is shown.
    void refreshPart(PageId page);
    PartFunc* getMainPart() const { return m_mainPart; }

    /// The menu is open; not yet while it slides in.
    bool isLeftShown() const { return m_leftShown; }

    // Touches that the controller's own layer has seen before the screens. With the menu open they belong to the
    // controller, except on the menu and on the band at the top.

    bool onTouchBegan(engine::Touch* touch, engine::Event* event) override;
    void onTouchMoved(engine::Touch* touch, engine::Event* event) override;
    void onTouchEnded(engine::Touch* touch, engine::Event* event) override;

private:
    void slideLeftPartIn();
    void closeMenu();
    bool isLeftFullyOpen() const;

    PartFunc* m_mainPart = nullptr; // children
    PartFunc* m_leftPart = nullptr;

    bool m_leftShown = false;
    engine::Vec2 m_touchStart;
    bool m_isTracking = false; // the touch may still become a swipe
};
