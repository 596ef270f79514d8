#include "app/ui/widgets/SelectTimeView.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/SelectTimeItem.h"
#include "engine/core/EventDispatcher.h"
#include "engine/ui/ImageView.h"

using namespace engine;

namespace {
constexpr int NO_TIME = -1;
constexpr Size ITEM{120, 120};
constexpr float SLACK = 5; // above and below, still inside
} // namespace

SelectTimeView* SelectTimeView::create() {
    auto view = makeRef<SelectTimeView>();
    return view->init() ? view.autorelease() : nullptr;
}

bool SelectTimeView::init() {
    if (!Layout::init())
        return false;
    ui::ImageView* background = ui::ImageView::create("video-select-time-bg-icon.png");
    background->setAnchorPoint({0, 0});
    addChild(background, -1, 100);
    const Size size = background->getContentSize();
    setContentSize(size);

    addLabel(*this, getLangText(TextId::TIMELAPSE), LargeFontSize, {size.width / 2, size.height - 25}, {0.5f, 1});

    const struct {
        TextId caption;
        int seconds;
        float x;
    } choices[] = {{TextId::ONE_MINUTE, 60, 0},
                   {TextId::THIRTY_SECONDS, 30, (size.width - ITEM.width) / 2},
                   {TextId::TEN_SECONDS, 10, size.width - 130}};
    for (const auto& choice : choices) {
        SelectTimeItem* item = SelectTimeItem::create(ITEM, getLangText(choice.caption));
        item->setTag(choice.seconds);
        item->setPosition(Vec2(choice.x, 20));
        item->setSelectCallback([this](Ref* sender) { onItemSelected(static_cast<SelectTimeItem*>(sender)); });
        background->addChild(item);
    }
    return true;
}

int SelectTimeView::getSelectedTag() const {
    return m_selectedItem ? m_selectedItem->getTag() : NO_TIME;
}

void SelectTimeView::onItemSelected(SelectTimeItem* item) {
    if (m_selectedItem)
        m_selectedItem->setSelected(false);
    m_selectedItem = item;
    item->setSelected(true);
    const RefPtr<SelectTimeView> self(this); // the callback may remove the view
    if (m_callback)
        m_callback(this);
}

void SelectTimeView::onEnter() {
    Layout::onEnter();
    closeOnTouchBeside(*this, {0, -SLACK, getContentSize().width, getContentSize().height + 2 * SLACK});
}

void SelectTimeView::onExit() {
    Layout::onExit();
    getEventDispatcher()->removeListenersForNode(this);
}
