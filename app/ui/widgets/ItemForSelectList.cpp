#include "app/ui/widgets/ItemForSelectList.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Text.h"

using namespace engine;

namespace {
constexpr float HEIGHT = 100;
}

ItemForSelectList* ItemForSelectList::create(const std::string& label, bool single) {
    auto item = makeRef<ItemForSelectList>();
    if (!item->init("ListView/ListView_Item_B_h100_N.png", "ListView/ListView_Item_B_h100_S.png", "",
                    TextureSource::LOCAL_FILE))
        return nullptr;
    item->m_single = single;
    item->loadItem(label);
    return item.autorelease();
}

void ItemForSelectList::loadItem(const std::string& label) {
    setNineSliceEnabled(true);
    setContentSize({0.8f * VisibleWidth, HEIGHT});

    m_box = ui::ImageView::create();
    m_box->setPosition(Vec2(HEIGHT / 2, HEIGHT / 2));
    m_box->setName("box");
    addChild(m_box);
    refreshMark();

    addLabel(*this, label, SmallFontSize, {HEIGHT, HEIGHT / 2}, {0, 0.5f})->setTextColor(Color4B::BLACK);
}

void ItemForSelectList::setSelected(bool selected) {
    m_selected = selected;
    refreshMark();
}

void ItemForSelectList::setBlocked(bool blocked) {
    m_blocked = blocked;
    refreshMark();
}

void ItemForSelectList::refreshMark() {
    if (m_single)
        m_box->loadImage(m_selected ? "Tools/Tools-selected.png" : "Tools/Tools-unselected.png");
    else if (m_selected)
        m_box->loadImage("Tools/Tools-selected-mutil.png");
    else
        m_box->loadImage(m_blocked ? "Tools/Tools-selected-mutil-mutex.png" : "Tools/Tools-unselected-mutil.png");
}
