#include "engine/ui/RelativeLayoutManager.h"

#include "engine/core/Node.h"
#include "engine/core/RefPtr.h"
#include "engine/ui/LayoutProtocol.h"
#include "engine/ui/RelativeLayoutParameter.h"

#include <string_view>
#include <unordered_map>
#include <vector>

namespace engine::ui {

namespace {

using Alignment = RelativeLayoutParameter::Alignment;

/// Where an element stands along one axis: outside the target or inside, at one of its edges. x grows to the right and
/// y upwards.
enum class Place { BEFORE, START, CENTER, END, AFTER };

struct Placement {
    Place x;
    Place y;
};

constexpr Placement PLACEMENTS[] = {
    // by Alignment
    {Place::START, Place::END},     // NONE
    {Place::START, Place::END},     // PARENT_TOP_LEFT
    {Place::CENTER, Place::END},    // PARENT_TOP_CENTER
    {Place::END, Place::END},       // PARENT_TOP_RIGHT
    {Place::START, Place::CENTER},  // PARENT_LEFT_CENTER
    {Place::CENTER, Place::CENTER}, // PARENT_CENTER
    {Place::END, Place::CENTER},    // PARENT_RIGHT_CENTER
    {Place::START, Place::START},   // PARENT_BOTTOM_LEFT
    {Place::CENTER, Place::START},  // PARENT_BOTTOM_CENTER
    {Place::END, Place::START},     // PARENT_BOTTOM_RIGHT
    {Place::START, Place::AFTER},   // ABOVE_LEFT
    {Place::CENTER, Place::AFTER},  // ABOVE_CENTER
    {Place::END, Place::AFTER},     // ABOVE_RIGHT
    {Place::BEFORE, Place::END},    // LEFT_OF_TOP
    {Place::BEFORE, Place::CENTER}, // LEFT_OF_CENTER
    {Place::BEFORE, Place::START},  // LEFT_OF_BOTTOM
    {Place::AFTER, Place::END},     // RIGHT_OF_TOP
    {Place::AFTER, Place::CENTER},  // RIGHT_OF_CENTER
    {Place::AFTER, Place::START},   // RIGHT_OF_BOTTOM
    {Place::START, Place::BEFORE},  // BELOW_LEFT
    {Place::CENTER, Place::BEFORE}, // BELOW_CENTER
    {Place::END, Place::BEFORE},    // BELOW_RIGHT
};

/// The lower edge of an element of that size. A margin pushes away from the edge that the element is placed against.
float place(Place place, float targetStart, float targetSize, float size, float startMargin, float endMargin) {
    switch (place) {
    case Place::BEFORE:
        return targetStart - size - endMargin;
    case Place::START:
        return targetStart + startMargin;
    case Place::CENTER:
        return targetStart + (targetSize - size) / 2;
    case Place::END:
        return targetStart + targetSize - size - endMargin;
    case Place::AFTER:
        return targetStart + targetSize + startMargin;
    }
    return 0;
}

Rect rectOf(const Node& element) {
    const Size& size = element.getContentSize();
    const Vec2& anchor = element.getAnchorPoint();
    const Vec2& position = element.getPosition();
    return {position.x - anchor.x * size.width, position.y - anchor.y * size.height, size.width, size.height};
}

class Arrangement {
public:
    explicit Arrangement(const Size& layoutSize) : m_layoutRect(Vec2(), layoutSize) {}

    void add(Node* element, const RelativeLayoutParameter* parameter) {
        if (!parameter->getOwnName().empty())
            m_byName.emplace(parameter->getOwnName(), m_items.size()); // the first of a name counts
        m_items.push_back({element, parameter});
    }

    void placeAll() {
        for (std::size_t item = 0; item < m_items.size(); ++item)
            placeWithTargets(item);
    }

private:
    static constexpr std::size_t NO_ITEM = -1;

    enum class State { WAITING, IN_CHAIN, PLACED };

    struct Item {
        Node* element;
        const RelativeLayoutParameter* parameter;
        State state = State::WAITING;
    };

    static bool needsTarget(const Item& item) { return item.parameter->getAlignment() >= Alignment::ABOVE_LEFT; }

    std::size_t findTarget(const Item& item) const {
        if (!needsTarget(item))
            return NO_ITEM;
        const auto found = m_byName.find(item.parameter->getTargetName());
        return found == m_byName.end() ? NO_ITEM : found->second;
    }

    /// Follows the targets up to one that has its place, and comes back placing. Whatever leads into a circle stays
    /// IN_CHAIN for good.
    void placeWithTargets(std::size_t item) {
        m_chain.clear();
        while (item != NO_ITEM && m_items[item].state == State::WAITING) {
            m_items[item].state = State::IN_CHAIN;
            m_chain.push_back(item);
            item = findTarget(m_items[item]);
        }
        if (item != NO_ITEM && m_items[item].state == State::IN_CHAIN)
            return;
        for (auto next = m_chain.rbegin(); next != m_chain.rend(); ++next) {
            placeOne(m_items[*next], item);
            item = *next;
        }
    }

    void placeOne(Item& item, std::size_t target) {
        Rect targetRect = m_layoutRect;
        Size size = item.element->getContentSize();
        Vec2 anchor = item.element->getAnchorPoint();
        if (needsTarget(item)) {
            if (target == NO_ITEM) {
                // The anchor point itself goes to the corner.
                targetRect = Rect();
                size = Size();
            } else {
                targetRect = rectOf(*m_items[target].element);
            }
        }
        const Placement placement = PLACEMENTS[static_cast<std::size_t>(item.parameter->getAlignment())];
        const Margin& margin = item.parameter->getMargin();
        const float left =
            place(placement.x, targetRect.origin.x, targetRect.size.width, size.width, margin.left, margin.right);
        const float bottom =
            place(placement.y, targetRect.origin.y, targetRect.size.height, size.height, margin.bottom, margin.top);
        item.element->setPosition({left + anchor.x * size.width, bottom + anchor.y * size.height});
        item.state = State::PLACED;
    }

    Rect m_layoutRect;
    std::vector<Item> m_items;
    std::unordered_map<std::string_view, std::size_t> m_byName;
    std::vector<std::size_t> m_chain;
};

} // namespace

RelativeLayoutManager* RelativeLayoutManager::create() {
    return makeRef<RelativeLayoutManager>().autorelease();
}

void RelativeLayoutManager::arrange(LayoutProtocol* layout) {
    const Vector<Node*> elements = layout->getLayoutElements();
    Arrangement arrangement(layout->getLayoutContentSize());
    for (Node* element : elements)
        if (const auto* parameter =
                static_cast<RelativeLayoutParameter*>(findParameter(element, LayoutParameter::Kind::RELATIVE)))
            arrangement.add(element, parameter);
    arrangement.placeAll();
}

} // namespace engine::ui
