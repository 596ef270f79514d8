#include "app/ui/widgets/SearchItem.h"

#include "engine/ui/Button.h"

using namespace engine;

SearchItem* SearchItem::create(const Size& size, const std::string& text) {
    auto item = makeRef<SearchItem>();
    if (!item->init(size))
        return nullptr;
    item->setText(text);
    return item.autorelease();
}

bool SearchItem::init(const Size& size) {
    if (!PopListItem::init(size))
        return false;
    m_background->setClickCallback([this](Ref*) {
        const RefPtr<SearchItem> self(this); // the callback may remove the row
        if (m_clickCallback)
            m_clickCallback(this);
    });
    return true;
}
