#include "app/ui/widgets/ProgressContent.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/UITemplateLayout.h"
#include "engine/core/actions/RepeatForever.h"
#include "engine/core/actions/RotateBy.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Text.h"

#include <string>

using namespace engine;

namespace {

ui::ImageView* createDisc() {
    auto* disc = ui::ImageView::create("camera_loading.png");
    disc->setAnchorPoint({0.5f, 0});
    return disc;
}

void addInMiddle(ui::ImageView& disc, Node* node) {
    node->setPosition(Vec2(disc.getContentSize().width / 2, disc.getContentSize().height / 2));
    disc.addChild(node);
}

ui::ImageView* createTurningDisc() {
    ui::ImageView* disc = createDisc();
    auto* ring = ui::ImageView::create("camera_loading_imperfect.png");
    ring->runAction(RepeatForever::create(RotateBy::create(1, 360)));
    addInMiddle(*disc, ring);
    return disc;
}

ui::Layout* createContent(const Size& page, ui::ImageView* disc, const std::string& text) {
    ui::Layout* content = createLayoutWithSize({page.width, 0});
    content->addChild(createLayoutWithSize({page.width, 0.15f * page.height}));
    disc->setPosition(Vec2(page.width / 2, 0));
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
    return createContent(page, createTurningDisc(), text);
}

ui::Layout* createCountdownContent(const Size& page, const std::string& text, int seconds) {
    ui::ImageView* disc = createTurningDisc();
    auto* label = ui::Text::create(std::to_string(seconds), AppFontFile, LargeFontSize - 4);
    label->schedule(
        [label, left = seconds](float) mutable {
            if (left > 0)
                label->setString(std::to_string(--left));
        },
        1, "countdown");
    addInMiddle(*disc, label);
    return createContent(page, disc, text);
}

ui::Layout* createFailureContent(const Size& page, const std::string& text) {
    return createContent(page, createDisc(), text);
}
