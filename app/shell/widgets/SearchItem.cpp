#include "app/shell/widgets/SearchItem.h"

#include "app/shell/GlobalConfiguration.h"
#include "engine/ui/Button.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Text.h"

using namespace engine;

SearchItem* SearchItem::create(const Size& size, const std::string& text) {
    auto item = makeRef<SearchItem>();
    if (!item->init(size))
        return nullptr;
    item->m_label->setString(text);
    return item.autorelease();
}

bool SearchItem::init(const Size& size) {
    if (!Layout::init())
        return false;
    setContentSize(size);

    ui::Button* button = ui::Button::create("Edit_box.png");
    button->setNineSliceEnabled(true);
    button->setContentSize(size);
    button->setPosition(Vec2(size.width / 2, size.height / 2));
    button->setPressedZoom(0);
    button->setClickCallback([this](Ref*) {
        const RefPtr<SearchItem> self(this); // the callback may remove the row
        if (m_clickCallback)
            m_clickCallback(this);
    });
    addChild(button);

    const Vec2 markPosition(0.1f * size.width, size.height / 2);
    ui::ImageView* unselectedMark = ui::ImageView::create("Tools/Tools-unselected.png");
    unselectedMark->setPosition(markPosition);
    addChild(unselectedMark);
    m_selectedMark = ui::ImageView::create("Tools/Tools-selected.png");
    m_selectedMark->setPosition(markPosition);
    m_selectedMark->setVisible(false);
    addChild(m_selectedMark);

    m_label = ui::Text::create({}, AppFontFile, SmallFontSize + 6);
    m_label->setAnchorPoint({0, 0.5f});
    m_label->setTextColor(Color4B::BLACK);
    m_label->setPosition(Vec2(0.2f * size.width, size.height / 2));
    addChild(m_label);
    return true;
}

std::string SearchItem::getText() const {
    return m_label ? m_label->getString() : std::string();
}

void SearchItem::setSelected(bool selected) {
    m_selected = selected;
    m_selectedMark->setVisible(selected);
}
