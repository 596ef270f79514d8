#pragma once

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LanguageManager.h"
#include "app/shell/ClientScreens.h"

/// What the program's launch finds on a phone of 640 x 1138 points. The language is kept in the settings, so the caller
/// has a home of its own.
inline void setLaunchValues(int language = LanguageManager::ENGLISH) {
    VisibleSize = {640, 1138};
    VisibleWidth = VisibleSize.width;
    VisibleHeight = VisibleSize.height;
    HeightScale = VisibleHeight / 1136;
    PopupWidth = VisibleWidth - 80;
    StatusBarHeight = 40;
    static ClientScreens screens;
    ClientDelegate::setInstance(&screens);
    LanguageManager::getInstance()->setLanguage(language);
}
