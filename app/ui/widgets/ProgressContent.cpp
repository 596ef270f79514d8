#include "app/ui/widgets/ProgressContent.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/UITemplateLayout.h"
#include "engine/core/actions/RepeatForever.h"
#include "engine/core/actions/RotateBy.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Text.h"

using namespace engine;

namespace {

Vec2 middleOf(const ui::Widget& widget) {
    return {widget.getContentSize().width / 2, widget.getContentSize().height / 2};
}

ui::ImageView* createDisc(float pageWidth) {
    auto* disc = ui::ImageView::create("camera_loading.png");
    disc->setAnchorPoint({0.5f, 0});
    disc->setPosition(Vec2(pageWidth / 2, 0));
    return disc;
}

ui::ImageView* createTurningDisc(float pageWidth) {
    ui::ImageView* disc = createDisc(pageWidth);
    auto* ring = ui::ImageView::create("camera_loading_imperfect.png");
    ring->setPosition(middleOf(*disc));
    ring->runAction(RepeatForever::create(RotateBy::create(1, 360)));
    disc->addChild(ring);
    return disc;
}

ui::Layout* createContent(const Size& page, const std::string& text, ui::ImageView* disc) {
    ui::Layout* content = createLayoutWithSize({page.width, 0});
    content->addChild(createLayoutWithSize({page.width, 0.15f * page.height}));
    content->addChild(disc);
    content->addChild(createLayoutWithSize({page.width, 0.15f * page.height}));
    UITemplateLayout* explanation = UITemplateLayout::create();
    explanation->loadSmallTitle({page.width, 100}, text);
    explanation->setTitleFontSize(static_cast<int>(SmallFontSize) + 2);
    content->addChild(explanation);
    layoutChildrenVertically(content);
    return content;
}

} // namespace

ui::Layout* createProgressContent(const Size& page, const std::string& text) {
    return createContent(page, text, createTurningDisc(page.width));
}

ui::Layout* createCountdownContent(const Size& page, const std::string& text, int seconds,
                                   const std::function<void()>& onEnd) {
    ui::ImageView* disc = createTurningDisc(page.width);
    auto* number = addLabel(*disc, std::to_string(seconds), LargeFontSize - 4, middleOf(*disc));

    const auto count = [number, onEnd, left = seconds](float) mutable {
        number->setString(std::to_string(--left));
        if (left == 0)
            onEnd();
    };
    disc->schedule(count, 1, static_cast<unsigned>(seconds - 1), 0, "countdown");
    return createContent(page, text, disc);
}

ui::Layout* createFailureContent(const Size& page, const std::string& text) {
    return createContent(page, text, createDisc(page.width));
}
