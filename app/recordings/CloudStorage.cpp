#include "app/recordings/CloudStorage.h"

#include "app/foundation/LangText.h"

CloudStorage* CloudStorage::create(const engine::Size& size) {
    auto page = engine::makeRef<CloudStorage>();
    return page->init(size, getLangText(36)) ? page.autorelease() : nullptr;
}
