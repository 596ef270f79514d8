#pragma once

#include "app/foundation/LanguageManager.h"
#include "app/shell/GlobalConfiguration.h"
#include "tests/support/FingerTest.h"
#include "tests/support/TemporaryHome.h"

/// A test of the program's own widgets: an English phone after the launch.
class ShellTest : private TemporaryHome, public FingerTest {
protected:
    ShellTest() {
        VisibleSize = {640, 1138};
        VisibleWidth = VisibleSize.width;
        VisibleHeight = VisibleSize.height;
        HeightScale = VisibleHeight / 1136;
        PopupWidth = VisibleWidth - 80;
        StatusBarHeight = 40;
        LanguageManager::getInstance()->setLanguage(LanguageManager::English);
    }
};
