#include "app/ui/widgets/ProgressContent.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/UITemplateLayout.h"
#include "engine/core/actions/RepeatForever.h"
#include "engine/core/actions/RotateBy.h"
#include "engine/ui/ImageView.h"

using namespace engine;

ui::Layout* createProgressContent(const Size& page, const std::string& text) {
    ui::Layout* content = createLayoutWithSize({page.width, 0});
    content->addChild(createLayoutWithSize({page.width, 0.15f * page.height}));

    auto* disc = ui::ImageView::create("camera_loading.png");
    disc->setAnchorPoint({0.5f, 0});
    disc->setPosition(Vec2(page.width / 2, 0));
    content->addChild(disc);
    auto* ring = ui::ImageView::create("camera_loading_imperfect.png");
    ring->setPosition(Vec2(disc->getContentSize().width / 2, disc->getContentSize().height / 2));
    ring->runAction(RepeatForever::create(RotateBy::create(1, 360)));
    disc->addChild(ring);

    content->addChild(createLayoutWithSize({page.width, 0.15f * page.height}));
    UITemplateLayout* explanation = UITemplateLayout::create();
    explanation->loadSmallTitle({page.width, 100}, text);
    explanation->setTitleFontSize(static_cast<int>(SmallFontSize) + 2);
    content->addChild(explanation);
    layoutChildrenVertically(content);
    return content;
}
