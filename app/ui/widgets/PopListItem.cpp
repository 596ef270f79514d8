#include "app/ui/widgets/PopListItem.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "engine/ui/Button.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Text.h"

using namespace engine;

namespace {
constexpr float HEIGHT = 70;
}

PopListItem* PopListItem::create(const std::string& text) {
    auto item = makeRef<PopListItem>();
    if (!item->init())
        return nullptr;
    item->setText(text);
    return item.autorelease();
}

bool PopListItem::init() {
    return init(Size(PopupWidth, HEIGHT));
}

bool PopListItem::init(const Size& size) {
    if (!Layout::init())
        return false;
    const Vec2 markPosition(0.1f * size.width, size.height / 2);
    setContentSize(size);

    // Takes the touches, or the list would not hear of them.
    m_background = ui::Button::create("Edit_box.png");
    m_background->setNineSliceEnabled(true);
    m_background->setContentSize(size);
    m_background->setPosition(Vec2(size.width / 2, size.height / 2));
    m_background->setPressedZoom(0);
    addChild(m_background);

    ui::ImageView* unselectedMark = ui::ImageView::create("Tools/Tools-unselected.png");
    unselectedMark->setPosition(markPosition);
    addChild(unselectedMark);
    m_selectedMark = ui::ImageView::create("Tools/Tools-selected.png");
    m_selectedMark->setPosition(markPosition);
    m_selectedMark->setVisible(false);
    addChild(m_selectedMark);

    m_text = addLabel(*this, "", SmallFontSize + 6, {0.2f * size.width, size.height / 2}, {0, 0.5f});
    m_text->setTextColor(Color4B::BLACK);
    return true;
}

void PopListItem::setSelected(bool selected) {
    m_selected = selected;
    m_selectedMark->setVisible(selected);
}

void PopListItem::setText(const std::string& text) {
    m_text->setString(text);
}

std::string PopListItem::getText() const {
    return m_text ? m_text->getString() : std::string();
}
