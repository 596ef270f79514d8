#include "app/ui/widgets/SelectTimeItem.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "engine/ui/Button.h"
#include "engine/ui/ImageView.h"

using namespace engine;

SelectTimeItem* SelectTimeItem::create(const Size& size, const std::string& caption) {
    auto item = makeRef<SelectTimeItem>();
    return item->init(size, caption) ? item.autorelease() : nullptr;
}

bool SelectTimeItem::init(const Size& size, const std::string& caption) {
    if (!Layout::init())
        return false;
    setContentSize(size);
    const Vec2 center(size.width / 2, size.height / 2);

    ui::Button* button = ui::Button::create();
    button->setNineSliceEnabled(true);
    button->setContentSize(size);
    button->setPosition(center);
    button->setPressedZoom(0);
    button->setClickCallback([this](Ref*) {
        const RefPtr<SelectTimeItem> self(this); // the callback may remove the item
        if (m_clickCallback)
            m_clickCallback(this);
    });
    addChild(button);

    ui::ImageView* unselectedMark = ui::ImageView::create("tool-unselect-icon.png");
    unselectedMark->setPosition(center);
    addChild(unselectedMark);
    m_selectedMark = ui::ImageView::create("tool-select-icon.png");
    m_selectedMark->setPosition(center);
    m_selectedMark->setVisible(false);
    addChild(m_selectedMark);

    addLabel(*this, caption, SmallFontSize, {center.x, 20});
    return true;
}

void SelectTimeItem::setSelected(bool selected) {
    m_selected = selected;
    m_selectedMark->setVisible(selected);
}
