#pragma once

#include "app/ui/PageId.h"
#include "engine/core/RefPtr.h"

#include <string>

namespace engine {
class Node;
}

class BaseLayout;
class BaseSceneControl;

/// How every screen moves around, and the checks of what users type into account forms. Main thread only.
///
/// Operations on panes do nothing while there is no main scene.
class GlobalMethod {
public:
    static GlobalMethod* getInstance();

    /// The root of the main scene; null until that is entered.
    BaseSceneControl* getSceneControl() const;
    void setSceneControl(BaseSceneControl* control);

    // Panes of the main scene

    static void loadMainPart(BaseLayout* screen, PageId page, bool closeSidePanes = true);
    static void loadLeftPart(engine::Node* node, PageId page);
    static void hideLeftPart();
    static void resetMainPart();
    static void showLeftPart();
    static void refreshPart(PageId page);
    /// The page last shown in the main pane; `NONE` without a main scene.
    static PageId getMainPage();

    // Input checks: true when the whole text is not of the form asked for

    static bool isInvalidEmail(const std::string& text);
    /// Seven or more characters without blanks, with a letter and a digit among them.
    static bool isInvalidPassword(const std::string& text);
    /// 1 to 16 letters, digits and underscores.
    static bool isInvalidUserName(const std::string& text);

private:
    GlobalMethod();

    engine::RefPtr<BaseSceneControl> m_sceneControl;
};
