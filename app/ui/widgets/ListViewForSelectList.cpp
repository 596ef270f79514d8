#include "app/ui/widgets/ListViewForSelectList.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/ui/widgets/ItemForSelectList.h"
#include "app/ui/widgets/PopListView.h"
#include "app/ui/widgets/PopupCard.h"
#include "app/ui/widgets/PopupOwner.h"
#include "engine/core/Director.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/EventListenerTouchOneByOne.h"
#include "engine/core/Scene.h"
#include "engine/platform/SurfaceView.h"
#include "engine/renderer/Sprite.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/ListView.h"

#include <algorithm>
#include <utility>

using namespace engine;

namespace {

constexpr float ROW = 100;
constexpr float WIDTH = 0.8f; // of the visible area's
constexpr Vec2 TOP_LEFT{0, 1};

float getFrameHeight() {
    const Sprite* titleBar = Sprite::create("ListView/TopBar_BG.png");
    return VisibleHeight - (titleBar ? titleBar->getContentSize().height : 0);
}

} // namespace

ListViewForSelectList* ListViewForSelectList::create(Node* owner, std::vector<std::string> texts,
                                                     std::vector<std::vector<unsigned>> exclusions,
                                                     std::vector<unsigned> choiceIds, std::vector<int> selected,
                                                     SelectionCallback callback) {
    auto list = makeRef<ListViewForSelectList>();
    if (!list->init())
        return nullptr;
    list->loadList(std::move(texts), std::move(exclusions), std::move(choiceIds), std::move(selected),
                   std::move(callback), false);
    Director::getInstance()->getRunningScene()->addChild(list, 10, PopListView::LIST_NAME);
    tieToOwner(*list, *owner);
    return list.autorelease();
}

bool ListViewForSelectList::init() {
    if (!Layout::init())
        return false;
    setContentSize(VisibleSize);
    addChild(createShade(VisibleSize));
    return true;
}

void ListViewForSelectList::loadList(std::vector<std::string> texts, std::vector<std::vector<unsigned>> exclusions,
                                     std::vector<unsigned> choiceIds, std::vector<int> selected,
                                     SelectionCallback callback, bool single) {
    m_single = single;
    m_exclusions = std::move(exclusions);
    m_choiceIds = std::move(choiceIds);
    m_callback = std::move(callback);

    const int count = static_cast<int>(texts.size());
    addFrameAndList(count);
    if (!single)
        addDoneButton();
    for (const std::string& text : texts)
        addRow(text);

    if (single && count > 0) {
        const int position = std::clamp(selected.empty() ? 0 : selected.front(), 0, count - 1);
        m_items[static_cast<std::size_t>(position)]->setSelected(true);
        return;
    }
    for (const int position : selected)
        if (position >= 0 && position < count && !m_items[static_cast<std::size_t>(position)]->isSelected())
            toggle(static_cast<std::size_t>(position));
}

void ListViewForSelectList::addFrameAndList(int count) {
    const float frameHeight = getFrameHeight();
    const int rowsThatFit = static_cast<int>((0.8f * frameHeight - ROW) / ROW);
    const float listHeight = ROW * static_cast<float>(std::min(count, rowsThatFit));
    const Vec2 position(0.1f * VisibleWidth, 0.9f * frameHeight);

    PopupCard* card = PopupCard::create();
    card->lieUnder({position.x, position.y - listHeight - ROW, WIDTH * VisibleWidth, listHeight + ROW});
    addChild(card);
    ui::ImageView* frame = ui::ImageView::create("Tools/Tools-popBoxBG.png");
    frame->setNineSliceEnabled(true);
    frame->setContentSize({WIDTH * VisibleWidth, listHeight + ROW});
    frame->setAnchorPoint(TOP_LEFT);
    frame->setPosition(position);
    addChild(frame);

    m_listView = ui::ListView::create();
    m_listView->setContentSize({WIDTH * VisibleWidth, listHeight});
    m_listView->setAnchorPoint(TOP_LEFT);
    m_listView->setPosition(position);
    m_listView->setItemGravity(ui::ListView::ItemGravity::CENTER_HORIZONTAL);
    m_listView->setClippingEnabled(true);
    m_listView->setClippingType(ClippingType::STENCIL);
    addChild(m_listView);
}

void ListViewForSelectList::addDoneButton() {
    ui::Button* done = ui::Button::create("ListView/ListView_Item_B_h100_N.png", "ListView/ListView_Item_B_h100_S.png");
    done->setAnchorPoint(TOP_LEFT);
    done->setNineSliceEnabled(true);
    done->setContentSize({WIDTH * VisibleWidth, ROW});
    done->setTitleFontName(AppFontFile);
    done->setTitleFontSize(LargeFontSize);
    done->setTitleColor(Color3B::BLACK);
    done->setTitleText(getLangText(TextId::DONE));
    done->setPosition(m_listView->getPosition() - Vec2(0, m_listView->getContentSize().height));
    done->setClickCallback([this](Ref*) { finish(); });
    addChild(done);
}

void ListViewForSelectList::addRow(const std::string& text) {
    ItemForSelectList* item = ItemForSelectList::create(text, m_single);
    const std::size_t position = m_items.size();
    item->setTag(static_cast<int>(position));
    item->setClickCallback([this, position](Ref*) {
        if (m_single)
            pick(position);
        else
            toggle(position);
    });
    m_listView->appendItem(item);
    m_items.push_back(item);
}

void ListViewForSelectList::pick(std::size_t position) {
    for (std::size_t i = 0; i < m_items.size(); ++i)
        m_items[i]->setSelected(i == position);
    finish();
}

void ListViewForSelectList::toggle(std::size_t position) {
    ItemForSelectList& item = *m_items[position];
    const std::vector<std::size_t> excluded = findExcluded(position);
    if (!item.isSelected() && item.isBlocked() && !excluded.empty())
        return;
    item.setSelected(!item.isSelected());
    if (item.isSelected())
        for (const std::size_t other : excluded)
            m_items[other]->setSelected(false);
    refreshBlockedRows();
}

void ListViewForSelectList::refreshBlockedRows() {
    std::vector<bool> blocked(m_items.size());
    for (std::size_t i = 0; i < m_items.size(); ++i) {
        if (m_items[i]->isSelected())
            for (const std::size_t other : findExcluded(i))
                blocked[other] = true;
    }
    for (std::size_t i = 0; i < m_items.size(); ++i)
        if (m_items[i]->isBlocked() != blocked[i])
            m_items[i]->setBlocked(blocked[i]);
}

std::vector<std::size_t> ListViewForSelectList::findExcluded(std::size_t position) const {
    std::vector<std::size_t> excluded;
    if (position >= m_exclusions.size())
        return excluded;
    const std::vector<unsigned>& ids = m_exclusions[position];
    for (std::size_t other = 0; other < std::min(m_items.size(), m_choiceIds.size()); ++other)
        if (other != position && std::find(ids.begin(), ids.end(), m_choiceIds[other]) != ids.end())
            excluded.push_back(other);
    return excluded;
}

std::vector<int> ListViewForSelectList::getSelected() const {
    std::vector<int> selected;
    for (const ItemForSelectList* item : m_items)
        if (item->isSelected())
            selected.push_back(item->getTag());
    return selected;
}

void ListViewForSelectList::finish() {
    const RefPtr<ListViewForSelectList> self(this); // the callback may remove the list
    if (m_callback)
        m_callback(getSelected());
    removeFromParent();
}

void ListViewForSelectList::onEnter() {
    Layout::onEnter();
    SurfaceView::endTextEditingIfAny();
    registerEvent();
    if (m_single && m_items.size() > 1) {
        // On the next frame, when the list has placed its rows.
        const auto showSelected = [this](float) {
            const auto last = static_cast<float>(m_items.size() - 1);
            m_listView->jumpToVerticalPercent(static_cast<float>(getSelected().front()) * 100 / last);
        };
        scheduleOnce(showSelected, 0, "listPos");
    }
}

void ListViewForSelectList::onExit() {
    getEventDispatcher()->removeListenersForNode(this);
    unschedule("listPos");
    Layout::onExit();
}

void ListViewForSelectList::registerEvent() {
    EventListenerTouchOneByOne* listener = EventListenerTouchOneByOne::create();
    listener->setConsumesTouches(true);
    listener->onTouchBegan = [](Touch*, Event*) { return true; };
    listener->onTouchEnded = [this](Touch*, Event*) { removeFromParent(); };
    getEventDispatcher()->addListenerWithNodePriority(listener, this);
}
