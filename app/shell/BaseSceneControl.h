#pragma once

#include "engine/core/RefPtr.h"
#include "engine/ui/Layout.h"

#include <string>

class PartFunc;

/// The root of the main scene: a pane for the current screen, and panes that slide in from the sides. `GlobalMethod`
/// holds the one in use. Main thread only.
class BaseSceneControl : public engine::ui::Layout {
public:
    static BaseSceneControl* create();

    bool init() override;
    void onEnter() override;
    void onExit() override;

    /// Shows a screen in place of the one before, which lives on until the end of the frame.
    void loadMainPart(engine::Node* screen, const std::string& name, const std::string& title, bool closeSidePanes);
    /// Slides the left pane in with a new content.
    void loadLeftPart(engine::Node* node, const std::string& name, const std::string& title);
    void hideLeftPart(bool atOnce);
    void hideRightPart();
    void hideLeftSupportPart();
    /// Makes room for the left pane.
    void showLeftPart();
    void moveMainPartHome(bool atOnce);

    /// Refreshes the screen of the first pane with that name.
    void refreshPart(const std::string& name);

    /// The menu is open.
    bool isLeftShown() const { return m_leftShown; }

    /// Of the screen last shown in the main pane.
    const std::string& getTitle() const { return m_title; }
    void setTitle(const std::string& title) { m_title = title; }

    // Touches that the controller's own layer has seen before the screens

    bool onTouchBegan(engine::Touch* touch, engine::Event* event) override;
    void onTouchMoved(engine::Touch* touch, engine::Event* event) override;
    void onTouchEnded(engine::Touch* touch, engine::Event* event) override;

private:
    void loadParts();
    void setPartContent(PartFunc* part, engine::Node* node, const std::string& name);

    // Children
    PartFunc* m_topPart = nullptr;
    PartFunc* m_mainPart = nullptr;
    PartFunc* m_secondMainPart = nullptr;
    PartFunc* m_rightPart = nullptr;
    PartFunc* m_leftPart = nullptr;
    PartFunc* m_leftSupportPart = nullptr;

    bool m_leftShown = false;
    bool m_leftSupportShown = false;
    engine::Vec2 m_touchStart;
    bool m_isTracking = false; // the touch may still become a swipe
    std::string m_title;
};
