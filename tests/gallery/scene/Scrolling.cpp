#include "engine/ui/ImageView.h"
#include "engine/ui/ListView.h"
#include "engine/ui/PageView.h"
#include "engine/ui/ScrollViewBar.h"
#include "engine/ui/Text.h"
#include "tests/gallery/scene/Gallery.h"
#include "tests/gallery/scene/Pictures.h"

#include <functional>
#include <string>
#include <vector>

using namespace engine;
using namespace gallery;
using ui::Layout;
using ui::ScrollView;

namespace {

constexpr auto FRAMES = ui::Widget::TextureSource::SPRITE_FRAME;
constexpr Rect WINDOW(14, 12, 172, 102);
constexpr Color3B COLORS[] = {{40, 120, 110}, {46, 92, 150}, {140, 104, 40}};

template <typename View>
View* addView(Node& card) {
    View* view = View::create();
    view->setContentSize(WINDOW.size);
    view->setPosition(WINDOW.origin);
    view->setBackgroundColorType(Layout::BackgroundColorType::SOLID);
    view->setBackgroundColor({58, 70, 96});
    card.addChild(view);
    return view;
}

/// A view that enters a scene goes back to its beginning.
void afterFirstFrame(Node& view, const std::function<void()>& callback) {
    view.scheduleOnce([callback](float) { callback(); }, 0, "after the first frame");
}

/// Turns lighter at a tap.
Layout* createTile(int number, const Size& size, const std::string& caption) {
    Layout* tile = Layout::create();
    tile->setContentSize(size);
    tile->setBackgroundColorType(Layout::BackgroundColorType::SOLID);
    tile->setBackgroundColor(COLORS[number % std::size(COLORS)]);
    tile->setTouchEnabled(true);
    tile->setClickCallback([tile](Ref*) { tile->setBackgroundColor({95, 224, 183}); });
    ui::Text* text = ui::Text::create(caption, "fonts/arial.ttf", 16);
    text->setPosition(Vec2(size.width / 2, size.height / 2));
    tile->addChild(text);
    return tile;
}

void hangVerticalList(Node& card) {
    auto* list = addView<ui::ListView>(card);
    list->setItemGravity(ui::ListView::ItemGravity::CENTER_HORIZONTAL);
    list->setItemSpacing(4);
    for (int i = 0; i < 30; ++i)
        list->appendItem(createTile(i, {156, 30}, "row " + std::to_string(i + 1)));
    afterFirstFrame(*list, [list] { list->jumpToVerticalPercent(10); });
}

void hangHorizontalList(Node& card) {
    auto* list = addView<ui::ListView>(card);
    list->setDirection(ScrollView::Direction::HORIZONTAL);
    list->setItemSpacing(4);
    for (int i = 0; i < 30; ++i)
        list->appendItem(createTile(i, {50, 80}, std::to_string(i + 1)));
}

/// The bars follow the content here; a scroll view's own ones stay hidden.
void hangScrollView(Node& card) {
    auto* view = addView<ScrollView>(card);
    view->setDirection(ScrollView::Direction::BOTH);
    view->resizeInnerContainer({340, 300});
    auto* picture = ui::ImageView::create(pictures::HOUSE, FRAMES);
    picture->setPosition(Vec2(170, 150));
    picture->setScale(3);
    view->addChild(picture);

    std::vector<ui::ScrollViewBar*> bars;
    for (const auto direction : {ScrollView::Direction::VERTICAL, ScrollView::Direction::HORIZONTAL}) {
        auto* bar = ui::ScrollViewBar::create(view, direction);
        bar->setCornerOffset({8, 8});
        bar->setThickness(6);
        bar->setColor(Color3B::WHITE);
        bar->setAutoHide(false);
        view->addProtectedChild(bar, 2);
        bars.push_back(bar);
    }
    view->setScrollEventCallback([bars](Ref*, ScrollView::EventType) {
        for (ui::ScrollViewBar* bar : bars)
            bar->followScroll({0, 0});
    });
    afterFirstFrame(*view, [view] { view->jumpInnerContainerTo({-84, -99}); });
}

void hangPageView(Node& card) {
    auto* view = addView<ui::PageView>(card);
    for (int i = 0; i < 3; ++i)
        view->appendPage(createTile(i, WINDOW.size, "page " + std::to_string(i + 1)));
    afterFirstFrame(*view, [view] { view->dragPages({-70, 0}); }); // as if a finger held it there
}

constexpr Exhibit EXHIBITS[] = {
    {"list", hangVerticalList},
    {"horizontal list", hangHorizontalList},
    {"scroll view with bars", hangScrollView},
    {"page view, half turned", hangPageView},
};

} // namespace

std::span<const Exhibit> gallery::scrolling() {
    return EXHIBITS;
}
