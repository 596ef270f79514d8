#include "app/ui/widgets/MainIcon.h"

bool MainIcon::init() {
    if (!Button::init())
        return false;
    setNineSliceEnabled(true);
    setContentSize({180, 180});
    return true;
}
