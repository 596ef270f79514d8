#include "app/ui/widgets/SelectItem.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "engine/ui/Button.h"
#include "engine/ui/ImageView.h"

using namespace engine;

namespace {

constexpr Vec2 LEFT_MIDDLE{0, 0.5f};
constexpr Vec2 RIGHT_MIDDLE{1, 0.5f};
constexpr Vec2 CENTER{0.5f, 0.5f};
constexpr float LIST_ROW_MIDDLE = 30;
constexpr Color3B GREY{166, 166, 166};

} // namespace

RefPtr<SelectItem> SelectItem::createWithSize(const Size& size, const std::string& unselectedImage,
                                              const std::string& selectedImage) {
    auto item = makeRef<SelectItem>();
    if (!item->init())
        return nullptr;
    item->setContentSize(size);

    item->m_background = ui::Button::create();
    item->m_background->setNineSliceEnabled(true);
    item->m_background->setPressedZoom(0);
    item->m_background->setContentSize(size);
    item->m_background->setPosition(Vec2(size.width / 2, size.height / 2));
    item->m_background->setClickCallback([self = item.get()](Ref*) { self->onClick(); });
    item->addChild(item->m_background);

    item->m_unselectedImage = ui::ImageView::create(unselectedImage);
    item->addChild(item->m_unselectedImage);
    item->m_selectedImage = ui::ImageView::create(selectedImage);
    item->m_selectedImage->setVisible(false);
    item->addChild(item->m_selectedImage);
    return item;
}

SelectItem* SelectItem::createRow(const Size& size, const std::string& label, const std::string& unselectedImage,
                                  const std::string& selectedImage) {
    auto item = createWithSize(size, unselectedImage, selectedImage);
    if (!item)
        return nullptr;
    constexpr float LEFT = PAGE_MARGIN;
    item->m_background->setAnchorPoint(LEFT_MIDDLE);
    item->m_background->setPosition(Vec2(LEFT, LIST_ROW_MIDDLE));
    item->placeImages(LEFT_MIDDLE, {LEFT, LIST_ROW_MIDDLE});
    const float imageWidth = item->m_unselectedImage->getContentSize().width;
    addLabel(*item, label, SmallFontSize, {LEFT + 1.1f * imageWidth, LIST_ROW_MIDDLE}, LEFT_MIDDLE);
    return item.autorelease();
}

SelectItem* SelectItem::create(const Size& size, const std::string& label, const std::string& unselectedImage,
                               const std::string& selectedImage) {
    auto item = createWithSize(size, unselectedImage, selectedImage);
    if (!item)
        return nullptr;
    const float middle = size.height / 2;
    const float imageWidth = item->m_unselectedImage->getContentSize().width;
    item->placeImages(CENTER, {PAGE_MARGIN + imageWidth / 2, middle});
    addLabel(*item, label, LargeFontSize, {size.width - PAGE_MARGIN, middle}, RIGHT_MIDDLE);
    return item.autorelease();
}

SelectItem* SelectItem::create(const Size& size, const std::string& unselectedImage, const std::string& selectedImage) {
    auto item = createWithSize(size, unselectedImage, selectedImage);
    if (!item)
        return nullptr;
    item->placeImages(CENTER, {size.width / 2, size.height / 2});
    return item.autorelease();
}

void SelectItem::placeImages(const Vec2& anchor, const Vec2& position) {
    for (ui::ImageView* image : {m_unselectedImage, m_selectedImage}) {
        image->setAnchorPoint(anchor);
        image->setPosition(position);
    }
}

void SelectItem::setSelected(bool selected) {
    if (m_selected == selected)
        return;
    m_selected = selected;
    m_selectedImage->setVisible(selected);
    if (m_swapImages)
        m_unselectedImage->setVisible(!selected);
}

void SelectItem::setNormalTextColor() {
    m_unselectedImage->setColor(GREY);
}

void SelectItem::setHighlightTextColor() {
    m_unselectedImage->setColor(Color3B::WHITE);
}

void SelectItem::onClick() {
    const RefPtr<SelectItem> self(this); // the callback may remove the item
    if (m_clickCallback)
        m_clickCallback(this);
}
