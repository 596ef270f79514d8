#pragma once

#include "engine/ui/ScrollView.h"

namespace engine::ui {

class LinearLayoutParameter;

/// A scroll view whose children, the items, stand one after the other. Main thread only.
///
/// The list replaces the margins of its items and sizes the content to them. Changes take effect with the next frame,
/// or at once with `refreshItems` or `layoutNow`.
class ListView : public ScrollView {
public:
    /// Where the items stand across the direction of the list. What doesn't apply there leaves them their own gravity.
    enum class ItemGravity {
        LEFT = 0,
        RIGHT = 1,
        CENTER_HORIZONTAL = 2,
        TOP = 3,
        BOTTOM = 4,
        CENTER_VERTICAL = 5,
    };
    enum class EventType {
        SELECTION_BEGAN = 0, ///< a widget in an item was touched
        SELECTION_ENDED = 1, ///< and released without having scrolled the list
    };
    using EventCallback = std::function<void(Ref* sender, EventType type)>;

    /// Vertical.
    static ListView* create();

    ListView();
    ~ListView() override;

    bool init() override;
    std::string getDescription() const override;

    /// @name Items
    /// Widgets that are added as children become items too.
    /// @{
    void appendItem(Widget* item);
    /// The index is at most the number of items.
    void insertItem(Widget* item, std::ptrdiff_t index);
    void removeAllItems() { removeAllChildren(); }
    /// Null when there is no such index.
    Widget* getItem(std::ptrdiff_t index) const;
    const Vector<Widget*>& getItems() const { return m_items; }
    /// -1 when the widget isn't an item.
    std::ptrdiff_t getIndex(Widget* item) const { return m_items.getIndex(item); }

    void setItemGravity(ItemGravity gravity);
    /// Points between neighbours.
    void setItemSpacing(float spacing);

    /// To be called when items have changed their size.
    void requestRefresh() { m_refreshRequested = true; }
    /// Brings the items' parameters and the content's size up to date.
    void refreshItems();
    /// @}

    /// @name Selection
    /// @{
    /// The generic event callback hears of the same events.
    void setEventCallback(const EventCallback& callback) { m_eventCallback = callback; }
    bool hasEventCallback() const { return static_cast<bool>(m_eventCallback); }
    /// The item that was last touched, -1 for none.
    std::ptrdiff_t getSelectedIndex() const { return m_selectedIndex; }
    void interceptChildTouch(TouchEventType type, Widget* sender, Touch* touch) override;
    /// @}

    void setDirection(Direction direction) override;

    using ScrollView::addChild;
    void addChild(Node* child, int localZOrder, int tag) override;
    void addChild(Node* child, int localZOrder, const std::string& name) override;
    void removeChild(Node* child, bool cleanup = true) override;
    void removeAllChildren() override;
    void removeAllChildrenWithCleanup(bool cleanup) override;

    void layoutNow() override;
    void applyLayout() override;

protected:
    void onSizeChanged() override;
    Widget* createEmptyClone() const override;
    void copyOwnProperties(Widget* model) override;
    void cloneChildrenFrom(Widget* model) override;

private:
    void refreshIfRequested();
    /// The first item has no gap before it.
    void applyItemLayoutParameter(Widget* item, std::ptrdiff_t index) const;
    void updateContentSize();
    Widget* findItemOf(Widget* widget) const;
    void fireSelectionEvent(TouchEventType type);

    Vector<Widget*> m_items;
    ItemGravity m_itemGravity = ItemGravity::CENTER_VERTICAL;
    float m_itemSpacing = 0;
    std::ptrdiff_t m_selectedIndex = -1;
    bool m_refreshRequested = true;
    EventCallback m_eventCallback;
};

} // namespace engine::ui
