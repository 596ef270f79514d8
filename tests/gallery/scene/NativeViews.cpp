#include "engine/ui/EditBox.h"
#include "engine/ui/Text.h"
#include "engine/ui/WebView.h"
#include "tests/gallery/scene/Gallery.h"
#include "tests/gallery/scene/Pictures.h"

using namespace engine;
using namespace gallery;
using engine::experimental::ui::WebView;

namespace {

ui::EditBox* addEditBox(Node& card, float y, const char* placeholder) {
    auto* box = ui::EditBox::create({180, 44}, pictures::BUTTON_DISABLED, ui::Widget::TextureSource::SPRITE_FRAME);
    box->setPosition(Vec2(100, y));
    box->setFontSize(20);
    box->setPlaceholderFontSize(20);
    box->setPlaceholderFontColor(Color3B(150, 160, 180));
    box->setPlaceholder(placeholder);
    card.addChild(box);
    return box;
}

void hangEditBoxes(Node& card) {
    addEditBox(card, 92, "")->setText("Front door");
    addEditBox(card, 34, "Name");
}

void hangRestrictedEditBoxes(Node& card) {
    ui::EditBox* password = addEditBox(card, 92, "Password");
    password->setInputFlag(ui::EditBox::InputFlag::PASSWORD);
    password->setText("secret");
    ui::EditBox* code = addEditBox(card, 34, "4 digits");
    code->setInputMode(ui::EditBox::InputMode::NUMERIC);
    code->setMaxLength(4);
}

void hangWebPage(Node& card) {
    ui::Text* message = ui::Text::create("A page of its own", "fonts/arial.ttf", 13);
    message->setPosition(Vec2(100, 15));
    card.addChild(message);

    WebView* page = WebView::create();
    page->setContentSize({184, 90});
    page->setPosition(Vec2(100, 74));
    page->setOnShouldStartLoading([message](WebView*, const std::string& url) {
        const bool isOwn = url.starts_with("gallery:");
        if (isOwn)
            message->setString("Refused: " + url);
        return !isOwn;
    });
    page->loadUrl("data:text/html,<meta name=viewport content='width=device-width'>"
                  "<body style='font:12px sans-serif'>A web page<p><a href='gallery:hello'>with a link</a>");
    card.addChild(page);
}

constexpr Exhibit EXHIBITS[] = {
    {"edit boxes", hangEditBoxes},
    {"edit boxes: password and limit", hangRestrictedEditBoxes},
    {"web view", hangWebPage},
};

} // namespace

std::span<const Exhibit> gallery::nativeViews() {
    return EXHIBITS;
}
