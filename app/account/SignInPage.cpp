#include "app/account/SignInPage.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/ui/widgets/TopBar.h"
#include "engine/ui/ImageView.h"

using namespace engine;

namespace {

ui::RelativeLayoutParameter* createParameter(ui::RelativeLayoutParameter::Alignment alignment,
                                             const ui::Margin& margin) {
    auto* parameter = ui::RelativeLayoutParameter::create();
    parameter->setAlignment(alignment);
    parameter->setMargin(margin);
    return parameter;
}

} // namespace

bool SignInPage::init() {
    if (!BaseLayout::init())
        return false;
    setContentSize(VisibleSize);
    setLayoutType(LayoutType::RELATIVE);
    add(ui::ImageView::create(BACKGROUND_IMAGE), {.alignment = Alignment::PARENT_CENTER});
    return true;
}

void SignInPage::onEnter() {
    BaseLayout::onEnter();
    ovq::EventCustonListenerManager::getInstance()->addListener(this);
}

void SignInPage::onExit() {
    ovq::EventCustonListenerManager::getInstance()->removeListener(this);
    BaseLayout::onExit();
}

void SignInPage::add(ui::Widget* widget, const Place& place) {
    ui::RelativeLayoutParameter* parameter = createParameter(place.alignment, place.margin);
    parameter->setOwnName(place.name);
    parameter->setTargetName(place.target);
    widget->setLayoutParameter(parameter);
    addChild(widget);
}

void SignInPage::addBelowTop(ui::Widget* widget, float top) {
    add(widget, {.margin = {0, top * HeightScale, 0, 0}});
}

void SignInPage::addTopBar(const std::string& title) {
    BaseLayout::addTopBar(title);
    m_topBar->setLayoutParameter(createParameter(Alignment::PARENT_TOP_CENTER, {0, StatusBarHeight, 0, 0}));
}

void SignInPage::addLogo() {
    addBelowTop(ui::ImageView::create("logoLong-iphone.png"), 250);
}
