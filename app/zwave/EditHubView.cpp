#include "app/zwave/EditHubView.h"

#include "app/foundation/LangText.h"

EditHubView* EditHubView::create(engine::Size size, const AccountData::HubRecord& hub) {
    auto page = engine::makeRef<EditHubView>();
    return page->init(size, hub.name) ? page.autorelease() : nullptr;
}
