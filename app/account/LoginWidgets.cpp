#include "app/account/LoginWidgets.h"

#include "app/shell/GlobalConfiguration.h"
#include "engine/renderer/Sprite.h"
#include "engine/ui/EditBox.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Text.h"

using namespace engine;

ui::EditBox* createLoginInputBox(const std::string& placeholder, bool password) {
    constexpr char IMAGE[] = "loginLayer/login_input_box.png";
    const int fontSize = static_cast<int>(LargeFontSize);
    const Sprite* image = Sprite::create(IMAGE);
    ui::EditBox* box = ui::EditBox::create(image ? image->getContentSize() : Size(), IMAGE);
    box->setFontName(AppFontFile);
    box->setFontSize(fontSize);
    box->setFontColor(Color3B::WHITE);
    box->setPlaceholder(placeholder);
    box->setPlaceholderFont(AppFontFile, fontSize);
    box->setPlaceholderFontColor(Color4B(255, 255, 255, 128));
    box->setInputMode(ui::EditBox::InputMode::SINGLE_LINE);
    box->setInputFlag(password ? ui::EditBox::InputFlag::PASSWORD : ui::EditBox::InputFlag::SENSITIVE);
    return box;
}

ui::Layout* createTextPanel(const std::string& text, const Size& size) {
    ui::Layout* panel = ui::Layout::create();
    panel->setContentSize(size);
    ui::Text* label = ui::Text::create(text, AppFontFile, SmallFontSize);
    label->setUseRendererSize(false);
    label->setContentSize(size);
    label->setAnchorPoint({0, 0.5f});
    label->setPosition(Vec2(0, size.height / 2));
    panel->addChild(label);
    return panel;
}
