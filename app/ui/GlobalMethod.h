#pragma once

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

    // Panes of the main scene. The name is what `refreshPart` looks for.

    static void loadMainPart(BaseLayout* screen, const std::string& name, const std::string& title,
                             bool closeSidePanes = true);
    static void loadLeftPart(engine::Node* node, const std::string& name);
    static void hideLeftPart();
    static void resetMainPart();
    static void showLeftPart();
    static void refreshPart(const std::string& name);
    /// Title of the screen last shown in the main pane; empty without a main scene.
    static std::string getMainTitle();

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
