#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/ui/widgets/BottomButton.h"
#include "app/ui/widgets/CurrentTimeText.h"
#include "app/ui/widgets/TopBar.h"
#include "app/ui/widgets/UIEditInfoCellLayout.h"
#include "app/ui/widgets/UITemplateLayout.h"
#include "engine/ui/Button.h"
#include "tests/gallery/scene/Gallery.h"

using namespace engine;

namespace {

constexpr float WIDTH = 640;

void add(Node& page, Node* node, float y) {
    node->setPosition(0, y);
    page.addChild(node);
}

void addCell(Node& page, Node* cell, float y) {
    add(page, cell, y);
    add(page, UITemplateLayout::createSeparator(WIDTH), y);
}

void addText(Node& page, void (UITemplateLayout::*load)(const Size&, const std::string&), const Size& size, TextId text,
             float y) {
    UITemplateLayout* layout = UITemplateLayout::create();
    (layout->*load)(size, getLangText(text));
    add(page, layout, y);
}

} // namespace

void gallery::fillBarRoom(Node& page) {
    TopBar* bar = TopBar::create(getLangText(TextId::ALERT));
    bar->setLeftButton(ui::Button::create("pub_back.png"));
    bar->setRightButton(ui::Button::create("toolBar_menu.png"));
    add(page, bar, 950);

    addText(page, &UITemplateLayout::loadTitle, {WIDTH, 60}, TextId::CONSOLE_MODE_DESCRIPTION, 860);
    addText(page, &UITemplateLayout::loadSmallTitle, {WIDTH, 40}, TextId::CAMERA_MODE_DESCRIPTION, 790);
    addText(page, &UITemplateLayout::loadLeftTextAtMargin, {WIDTH, 26}, TextId::CONSOLE_MODE_DESCRIPTION, 710);

    const Size row(WIDTH, 100);
    const std::string name = getLangText(TextId::USERNAME_OR_EMAIL);
    addCell(page, UIEditInfoCellLayout::create(row, name), 590);
    addCell(page, UIEditInfoCellLayout::createWithTitle(row, getLangText(TextId::EMAIL), "nora@lindqvist.example"),
            480);
    addCell(
        page,
        UIEditInfoCellLayout::createWithIcon(row, "account-mail-icon.png", name, UIEditInfoCellLayout::Input::REQUIRED),
        370);
    UIEditInfoCellLayout* password = UIEditInfoCellLayout::createWithIcon(row, "account-password-icon.png", "",
                                                                          UIEditInfoCellLayout::Input::OPTIONAL);
    password->setText("lighthouse7");
    password->setInputFlag(ui::EditBox::InputFlag::PASSWORD);
    addCell(page, password, 260);

    add(page, BottomButton::create({WIDTH, 70}, getLangText(TextId::CANCEL), getLangText(TextId::OK), {}, {}), 130);
    CurrentTimeText* clock = CurrentTimeText::create(AppFontFile, SmallFontSize);
    clock->setAnchorPoint({0, 0.5f});
    add(page, clock, 60);
    clock->setPositionX(PAGE_MARGIN);
}
