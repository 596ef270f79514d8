#include "app/addcamera/WizardPage.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/TopBar.h"
#include "engine/ui/Button.h"
#include "engine/ui/ListView.h"

#include <algorithm>

using namespace engine;

namespace {
constexpr float GAP = 20;
constexpr float ROOM_BELOW_CONTENT = 250; // so that the button of a short step stands low on the page
} // namespace

void WizardPage::showContent(TextId title, ui::Widget* content, std::optional<TextId> buttonText) {
    m_topBar->setTitle(getLangText(title));
    layoutChildrenVertically(content);
    getList()->removeAllItems();
    getList()->appendItem(content);
    if (buttonText) {
        // Apart from the content, which a step may show again.
        ui::Layout* footer = createContent();
        const float room = m_contentSize.height - TOP_BAR_HEIGHT - ROOM_BELOW_CONTENT;
        footer->addChild(
            createLayoutWithSize({m_contentSize.width, std::max(room - content->getContentSize().height, GAP)}));
        ui::Button* next = createPageButton(getLangText(*buttonText), [this](Ref*) { onNext(); });
        next->setAnchorPoint({1, 0});
        next->setPosition(Vec2(m_contentSize.width - PAGE_MARGIN, 0));
        footer->addChild(next);
        footer->addChild(createLayoutWithSize({m_contentSize.width, GAP}));
        layoutChildrenVertically(footer);
        getList()->appendItem(footer);
    }
    getList()->refreshItems();
    getList()->jumpToVerticalPercent(0);
}

ui::Layout* WizardPage::createContent() const {
    return createLayoutWithSize({m_contentSize.width, 0});
}
