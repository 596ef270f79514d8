#include "app/ui/widgets/LoginWidgets.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/NativeProxy.h"
#include "engine/renderer/Sprite.h"
#include "engine/ui/Button.h"
#include "engine/ui/EditBox.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Text.h"

using namespace engine;

namespace {

constexpr char INPUT_BOX_IMAGE[] = "loginLayer/login_input_box.png";

void addProvider(ui::Layout* row, const std::string& image, float x, const ClickCallback& onClick) {
    ui::Button* button = ui::Button::create(image);
    button->setClickCallback(onClick);
    button->setPosition(Vec2(x, row->getContentSize().height / 2));
    row->addChild(button);
}

} // namespace

Size getLoginInputBoxSize() {
    const Sprite* image = Sprite::create(INPUT_BOX_IMAGE);
    return image ? image->getContentSize() : Size();
}

ui::EditBox* createLoginInputBox(const std::string& placeholder) {
    const int fontSize = static_cast<int>(LargeFontSize);
    ui::EditBox* box = ui::EditBox::create(getLoginInputBoxSize(), INPUT_BOX_IMAGE);
    box->setFontName(AppFontFile);
    box->setFontSize(fontSize);
    box->setFontColor(Color3B::WHITE);
    box->setPlaceholder(placeholder);
    box->setPlaceholderFont(AppFontFile, fontSize);
    box->setPlaceholderFontColor(toHintColor(Color3B::WHITE));
    box->setInputMode(ui::EditBox::InputMode::SINGLE_LINE);
    box->setInputFlag(ui::EditBox::InputFlag::SENSITIVE);
    return box;
}

ui::EditBox* createLoginPasswordBox(const std::string& placeholder) {
    ui::EditBox* box = createLoginInputBox(placeholder);
    box->setInputFlag(ui::EditBox::InputFlag::PASSWORD);
    return box;
}

ui::Button* createTitleButton(const std::string& title, const ClickCallback& onClick) {
    return createLoginButton("", title, onClick);
}

ui::Button* createSubmitButton(const std::string& title, const ClickCallback& onClick) {
    ui::Button* button = createLoginButton("loginLayer/Login_Submit_button.png", title, onClick);
    button->setName(ui::EditBox::SUBMIT_BUTTON);
    return button;
}

ui::Button* createLoginButton(const std::string& image, const std::string& title, const ClickCallback& onClick) {
    ui::Button* button = ui::Button::create(image);
    button->setTitleFontName(AppFontFile);
    button->setTitleFontSize(LargeFontSize);
    button->setTitleText(title);
    button->setClickCallback(onClick);
    return button;
}

ui::Layout* createOauthButtonRow(const ClickCallback& onFacebook, const ClickCallback& onTwitter,
                                 const ClickCallback& onGoogle) {
    constexpr char FACEBOOK_IMAGE[] = "loginLayer/Login_Facebook_button.png";
    constexpr char TWITTER_IMAGE[] = "loginLayer/Login_Twitter_button.png";
    ui::Layout* row = ui::Layout::create();
    const float width = getLoginInputBoxSize().width;
    row->setContentSize({width, 120});
    if (getSystemVersionFloat() < 9) {
        addProvider(row, FACEBOOK_IMAGE, 0.3F * width, onFacebook);
        addProvider(row, TWITTER_IMAGE, 0.7F * width, onTwitter);
        return row;
    }
    constexpr float DISTANCE = 170; // a button's width and a gap of 70
    addProvider(row, FACEBOOK_IMAGE, width / 2 - DISTANCE, onFacebook);
    addProvider(row, TWITTER_IMAGE, width / 2, onTwitter);
    addProvider(row, "loginLayer/Login_G_Plus_button.png", width / 2 + DISTANCE, onGoogle);
    return row;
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
