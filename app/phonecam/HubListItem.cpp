#include "app/phonecam/HubListItem.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/UITemplateLayout.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Text.h"

using namespace engine;

HubListItem* HubListItem::create(const Size& size, const std::string& name, const std::string& place) {
    constexpr float NAME_LEFT = PAGE_MARGIN + 64;
    constexpr float GAP = 10;
    constexpr float ACTIVITY_WIDTH = 130;

    auto item = makeRef<HubListItem>();
    if (!item->init())
        return nullptr;
    item->setContentSize(size);
    item->setTouchEnabled(true);
    ui::ImageView* icon = ui::ImageView::create("camera-camera-icon.png");
    icon->setAnchorPoint({0, 0.5f});
    icon->setPosition(Vec2(PAGE_MARGIN, size.height / 2));
    item->addChild(icon);

    ui::Text* placeText = item->addText(place, SmallFontSize, 0, 0);
    placeText->setColor({240, 240, 240});
    const float room =
        size.width - NAME_LEFT - GAP - placeText->getContentSize().width - GAP - ACTIVITY_WIDTH - PAGE_MARGIN;
    const ui::Text* nameText = item->addText(ellipsizeText(name, LargeFontSize, room), LargeFontSize, 0, NAME_LEFT);
    placeText->setPositionX(nameText->getRightEdge() + GAP);

    item->m_activity = item->addText({}, LargeFontSize - 4, 1, size.width - PAGE_MARGIN);
    item->m_activity->setColor(LIGHT_GREY);
    item->addChild(UITemplateLayout::createSeparator(size.width));
    return item.autorelease();
}

void HubListItem::setActivity(const std::string& activity) {
    m_activity->setString(activity);
}

ui::Text* HubListItem::addText(const std::string& string, float fontSize, float anchorX, float x) {
    return addLabel(*this, string, fontSize, {x, m_contentSize.height / 2}, {anchorX, 0.5f});
}
