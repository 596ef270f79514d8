#include "app/zwave/ZWaveMainIcon.h"

std::vector<engine::ui::Widget*> ZWaveMainIcon::createIconList() {
    return {}; // no controller is known yet
}
