#include "app/ui/widgets/SettingsRow.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/UITemplateLayout.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Text.h"

using namespace engine;

namespace {
constexpr Color3B GREY{166, 166, 166};
constexpr Vec2 RIGHT_MIDDLE{1, 0.5f};
} // namespace

bool SettingsRow::init() {
    if (!Layout::init())
        return false;
    setContentSize({VisibleSize.width, HEIGHT});
    return true;
}

void SettingsRow::addTitle(const std::string& title) {
    m_titleText = addLabel(*this, title, LargeFontSize, {PAGE_MARGIN, HEIGHT / 2}, {0, 0.5f});
}

void SettingsRow::addValue(const std::string& value) {
    m_valueText = addLabel(*this, value, LargeFontSize - 4, {getContentSize().width - 2.5f * PAGE_MARGIN, HEIGHT / 2},
                           RIGHT_MIDDLE);
    m_valueText->setColor(GREY);
}

void SettingsRow::addArrow() {
    m_arrow = ui::ImageView::create("video-setting-arrow-icon.png");
    m_arrow->setAnchorPoint(RIGHT_MIDDLE);
    m_arrow->setPosition(Vec2(getContentSize().width - PAGE_MARGIN - 4, HEIGHT / 2));
    addChild(m_arrow);
}

void SettingsRow::addSeparator() {
    addChild(UITemplateLayout::createSeparator(getContentSize().width));
}

std::string SettingsRow::fitValue(const std::string& value) const {
    const float width = getContentSize().width - 3.5f * PAGE_MARGIN - m_titleText->getContentSize().width;
    return ellipsizeText(value, LargeFontSize - 4, width);
}
