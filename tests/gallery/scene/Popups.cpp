#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/shell/platform/CallBar.h"
#include "app/ui/widgets/ListViewForSelectList.h"
#include "app/ui/widgets/LoadingLayer.h"
#include "app/ui/widgets/PopEditBox.h"
#include "app/ui/widgets/PopListView.h"
#include "engine/core/Director.h"
#include "engine/core/Scene.h"
#include "engine/ui/Button.h"
#include "tests/gallery/scene/Gallery.h"

using namespace engine;

namespace {

Scene* stage() {
    return Director::getInstance()->getRunningScene();
}

void showError() {
    PopListView::showMessage("");
}

void showShortMessage() {
    PopListView::showMessage(getLangText(TextId::PLEASE_TRY_AGAIN), getLangText(TextId::ALERT));
}

void showLongMessage() {
    PopListView::showMessage(getLangText(TextId::ALERT), getLangText(TextId::CONSOLE_MODE_DESCRIPTION) + " " +
                                                             getLangText(TextId::CAMERA_MODE_DESCRIPTION));
}

void showLongTitle() {
    PopListView::showMessage(getLangText(TextId::CONSOLE_MODE_DESCRIPTION));
}

void showQuestion() {
    PopListView::showConfirm(stage(), getLangText(TextId::PLEASE_TRY_AGAIN), {});
}

void showChoices() {
    PopListView* list = PopListView::create();
    for (const TextId text : {TextId::ENGLISH, TextId::JAPANESE, TextId::CHINESE, TextId::PASSWORD, TextId::EMAIL,
                              TextId::USERNAME_OR_EMAIL})
        list->addItem(getLangText(text));
    list->selectItem(1);
    list->refreshLayout();
    stage()->addChild(list);
}

void showTicks() {
    ListViewForSelectList::create(stage(),
                                  {getLangText(TextId::PASSWORD), getLangText(TextId::EMAIL),
                                   getLangText(TextId::USERNAME_OR_EMAIL), getLangText(TextId::SHOW_PASSWORD),
                                   getLangText(TextId::ENGLISH)},
                                  {{1}, {0}, {}, {}, {}}, {0, 1, 2, 3, 4}, {0, 2}, {});
}

void showBusy() {
    stage()->addChild(LoadingLayer::create(10, LoadingLayer::OnTimeout::LEAVE));
}

void ring() {
    const auto close = [] { stage()->removeChildByName(CallBar::NAME); };
    stage()->addChild(CallBar::create("Door Bell", "Front Door", close, close));
}

void editText() {
    PopEditBox::show(*stage(), {}, "Front door", getLangText(TextId::EMAIL),
                     getLangText(TextId::CONSOLE_MODE_DESCRIPTION), PopEditBox::Input::TEXT);
}

void editPassword() {
    PopEditBox::show(*stage(), {}, "lighthouse7", getLangText(TextId::PASSWORD),
                     getLangText(TextId::CAMERA_MODE_DESCRIPTION), PopEditBox::Input::VIEWABLE_PASSWORD);
}

constexpr Popup POPUPS[] = {
    {"Error", showError},
    {"Message", showShortMessage},
    {"Long message", showLongMessage},
    {"Long title", showLongTitle},
    {"Question", showQuestion},
    {"Choice list", showChoices},
    {"Ticks", showTicks},
    {"Busy for 10 s", showBusy},
    {"Edit a text", editText},
    {"Edit a password", editPassword},
    {"Door bell", ring},
};

} // namespace

std::span<const Popup> gallery::popups() {
    return POPUPS;
}

void gallery::fillPopupRoom(Node& page) {
    float y = 960;
    for (const Popup& popup : POPUPS) {
        ui::Button* button = ui::Button::create(BUTTON_BACKGROUND_IMAGE);
        button->setNineSliceEnabled(true);
        button->setContentSize({360, 64});
        button->setTitleFontName(AppFontFile);
        button->setTitleFontSize(SmallFontSize + 4);
        button->setTitleText(popup.name);
        button->setPosition(Vec2(320, y));
        button->setClickCallback([&popup](Ref*) { popup.open(); });
        page.addChild(button);
        y -= 84;
    }
}
