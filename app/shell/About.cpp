#include "app/shell/About.h"
#include "app/ui/Pages.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/ui/GlobalMethod.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Text.h"

using namespace engine;

About* About::create(const Size& size) {
    auto page = makeRef<About>();
    if (!page->init())
        return nullptr;
    page->setContentSize(size);
    page->loadLayout();
    return page.autorelease();
}

void About::loadLayout() {
    constexpr float LINE_HEIGHT = 60;
    const Vec2 middle(m_contentSize.width / 2, 0.75f * m_contentSize.height);
    addTopBar(getLangText(TextId::ABOUT));

    auto* logo = ui::ImageView::create("logoLong-iphone.png");
    logo->setPosition(middle);
    addChild(logo);

    const auto addText = [this](const std::string& text, const Vec2& anchor, const Vec2& position) {
        return addLabel(*this, text, LargeFontSize + 2, position, anchor);
    };
    const float y = middle.y - logo->getContentSize().height - 20;
    const auto* byline = addText(getLangText(TextId::BYLINE), {0.5f, 0.5f}, Vec2(middle.x, y));
    const float left = byline->getLeftEdge();
    addText(getLangText(TextId::VERSION) + " " + APP_VERSION, {0, 0.5f}, Vec2(left, y - LINE_HEIGHT));
    addText(APP_BUILD, {0, 0.5f}, Vec2(left, y - 2 * LINE_HEIGHT));
}

void About::onBack() {
    goHome();
}
