#include "app/events/SchedulesList.h"

#include "app/foundation/LangText.h"

SchedulesList* SchedulesList::create(const engine::Size& size, unsigned cameraId) {
    auto page = engine::makeRef<SchedulesList>();
    return page->init(size, getLangText(32)) ? page.autorelease() : nullptr;
}
