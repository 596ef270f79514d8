#include "engine/ui/ListView.h"

#include "engine/core/ObjectFactory.h"
#include "engine/ui/LinearLayoutParameter.h"

namespace engine::ui {

namespace {

const ObjectFactory::TypeInfo LIST_VIEW_TYPE("ListView", [] { return static_cast<Ref*>(ListView::create()); });

constexpr std::ptrdiff_t NO_INDEX = -1;

} // namespace

ListView* ListView::create() {
    auto view = makeRef<ListView>();
    return view->init() ? view.autorelease() : nullptr;
}

ListView::ListView() = default;
ListView::~ListView() = default;

bool ListView::init() {
    if (!ScrollView::init())
        return false;
    setLayoutType(LayoutType::VERTICAL);
    return true;
}

std::string ListView::getDescription() const {
    return "ListView";
}

void ListView::setDirection(Direction direction) {
    switch (direction) {
    case Direction::VERTICAL:
        setLayoutType(LayoutType::VERTICAL);
        break;
    case Direction::HORIZONTAL:
        setLayoutType(LayoutType::HORIZONTAL);
        break;
    case Direction::NONE:
    case Direction::BOTH:
        break;
    default: // a number from outside
        return;
    }
    ScrollView::setDirection(direction);
}

// Items

void ListView::appendItem(Widget* item) {
    applyItemLayoutParameter(item, NO_INDEX);
    addChild(item);
    requestRefresh();
}

void ListView::insertItem(Widget* item, std::ptrdiff_t index) {
    if (m_selectedIndex != NO_INDEX && index <= m_selectedIndex)
        ++m_selectedIndex;
    m_items.insert(index, item);
    ScrollView::addChild(item, item->getLocalZOrder(), item->getName());
    applyItemLayoutParameter(item, index);
    requestRefresh();
}

Widget* ListView::getItem(std::ptrdiff_t index) const {
    return index >= 0 && index < std::ssize(m_items) ? m_items[index] : nullptr;
}

void ListView::addChild(Node* child, int localZOrder, int tag) {
    ScrollView::addChild(child, localZOrder, tag);
    if (auto* widget = dynamic_cast<Widget*>(child))
        m_items.pushBack(widget);
}

void ListView::addChild(Node* child, int localZOrder, const std::string& name) {
    ScrollView::addChild(child, localZOrder, name);
    if (auto* widget = dynamic_cast<Widget*>(child))
        m_items.pushBack(widget);
}

void ListView::removeChild(Node* child, bool cleanup) {
    const RefPtr<Node> removed = child;
    const std::ptrdiff_t index = getIndex(dynamic_cast<Widget*>(child));
    if (index != NO_INDEX) {
        if (index < m_selectedIndex)
            --m_selectedIndex;
        else if (index == m_selectedIndex)
            m_selectedIndex = NO_INDEX;
        m_items.erase(index);
    }
    ScrollView::removeChild(child, cleanup);
}

void ListView::removeAllChildren() {
    removeAllChildrenWithCleanup(true);
}

void ListView::removeAllChildrenWithCleanup(bool cleanup) {
    ScrollView::removeAllChildrenWithCleanup(cleanup);
    m_items.clear();
    m_selectedIndex = NO_INDEX;
}

void ListView::setItemGravity(ItemGravity gravity) {
    if (m_itemGravity != gravity) {
        m_itemGravity = gravity;
        requestRefresh();
    }
}

void ListView::setItemSpacing(float spacing) {
    if (m_itemSpacing != spacing) {
        m_itemSpacing = spacing;
        requestRefresh();
    }
}

// Layout

void ListView::onSizeChanged() {
    ScrollView::onSizeChanged();
    requestRefresh();
}

void ListView::applyLayout() {
    ScrollView::applyLayout();
    refreshIfRequested();
}

void ListView::layoutNow() {
    refreshIfRequested();
    innerContainer()->layoutNow();
}

void ListView::refreshIfRequested() {
    if (m_refreshRequested) {
        refreshItems();
        m_refreshRequested = false;
    }
}

void ListView::refreshItems() {
    for (std::ptrdiff_t i = 0; i < std::ssize(m_items); ++i) {
        m_items[i]->setLocalZOrder(static_cast<int>(i));
        applyItemLayoutParameter(m_items[i], i);
    }
    updateContentSize();
}

void ListView::updateContentSize() {
    Size total;
    for (const Widget* item : m_items)
        total = total + item->getContentSize();
    const float gaps = m_items.empty() ? 0 : m_itemSpacing * static_cast<float>(m_items.size() - 1);
    if (getDirection() == Direction::VERTICAL)
        resizeInnerContainer({m_contentSize.width, total.height + gaps});
    else if (getDirection() == Direction::HORIZONTAL)
        resizeInnerContainer({total.width + gaps, m_contentSize.height});
}

void ListView::applyItemLayoutParameter(Widget* item, std::ptrdiff_t index) const {
    RefPtr<LinearLayoutParameter> parameter = dynamic_cast<LinearLayoutParameter*>(item->getLayoutParameter());
    if (!parameter) {
        parameter = LinearLayoutParameter::create();
        item->setLayoutParameter(parameter);
    }
    using Gravity = LinearLayoutParameter::Gravity;
    const float gap = index == 0 ? 0 : m_itemSpacing;
    if (getDirection() == Direction::VERTICAL) {
        parameter->setMargin({0, gap, 0, 0});
        if (m_itemGravity == ItemGravity::LEFT)
            parameter->setGravity(Gravity::LEFT);
        else if (m_itemGravity == ItemGravity::RIGHT)
            parameter->setGravity(Gravity::RIGHT);
        else if (m_itemGravity == ItemGravity::CENTER_HORIZONTAL)
            parameter->setGravity(Gravity::CENTER_HORIZONTAL);
    } else if (getDirection() == Direction::HORIZONTAL) {
        parameter->setMargin({gap, 0, 0, 0});
        if (m_itemGravity == ItemGravity::TOP)
            parameter->setGravity(Gravity::TOP);
        else if (m_itemGravity == ItemGravity::BOTTOM)
            parameter->setGravity(Gravity::BOTTOM);
        else if (m_itemGravity == ItemGravity::CENTER_VERTICAL)
            parameter->setGravity(Gravity::CENTER_VERTICAL);
    }
}

// Selection

void ListView::interceptChildTouch(TouchEventType type, Widget* sender, Touch* touch) {
    ScrollView::interceptChildTouch(type, sender, touch);
    if (type == TouchEventType::MOVED || !isTouchEnabled())
        return;
    if (Widget* item = findItemOf(sender))
        m_selectedIndex = getIndex(item);
    if (sender->isPressed())
        fireSelectionEvent(type);
}

Widget* ListView::findItemOf(Widget* widget) const {
    while (widget && widget->getParent() != innerContainer())
        widget = dynamic_cast<Widget*>(widget->getParent());
    return widget;
}

void ListView::fireSelectionEvent(TouchEventType type) {
    const EventType event = type == TouchEventType::BEGAN ? EventType::SELECTION_BEGAN : EventType::SELECTION_ENDED;
    if (const EventCallback callback = m_eventCallback)
        callback(this, event);
    if (const GenericEventCallback callback = m_genericEventCallback)
        callback(this, static_cast<int>(event));
}

// Duplication

Widget* ListView::createEmptyClone() const {
    return create();
}

void ListView::copyOwnProperties(Widget* model) {
    const auto* list = dynamic_cast<ListView*>(model);
    if (!list)
        return;
    ScrollView::copyOwnProperties(model);
    setItemSpacing(list->m_itemSpacing);
    setItemGravity(list->m_itemGravity);
    m_eventCallback = list->m_eventCallback;
}

void ListView::cloneChildrenFrom(Widget* model) {
    for (Widget* item : static_cast<ListView*>(model)->m_items)
        appendItem(item->duplicate());
}

} // namespace engine::ui
