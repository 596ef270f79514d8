#include "app/ui/widgets/BottomButton.h"

#include "app/foundation/GlobalConfiguration.h"
#include "engine/ui/Button.h"
#include "engine/ui/EditBox.h"
#include "engine/ui/Text.h"

using namespace engine;

namespace {

constexpr float RIGHT_EDGE = 0.95f; // of the bar's width
constexpr float GAP = 20;
constexpr float RIGHT_BUTTON_WIDTH = 200;
constexpr float LEFT_BUTTON_PADDING = 60;

ui::Text* addLabel(ui::Button& button, const std::string& text) {
    ui::Text* label = ui::Text::create(text, AppFontFile, LargeFontSize);
    label->setTextColor(Color4B::WHITE);
    button.addChild(label);
    return label;
}

void centerLabel(ui::Text& label, const ui::Button& button) {
    label.setPosition(Vec2(button.getContentSize().width / 2, button.getContentSize().height / 2));
}

} // namespace

BottomButton* BottomButton::create(const Size& size, const std::string& text, const ClickCallback& onClick) {
    return create(size, "", text, {}, onClick);
}

BottomButton* BottomButton::create(const Size& size, const std::string& leftText, const std::string& rightText,
                                   const ClickCallback& onLeft, const ClickCallback& onRight) {
    auto bar = makeRef<BottomButton>();
    if (!bar->init())
        return nullptr;
    bar->m_leftCallback = onLeft;
    bar->m_rightCallback = onRight;
    bar->loadLayout(size, leftText, rightText);
    return bar.autorelease();
}

void BottomButton::loadLayout(const Size& size, const std::string& leftText, const std::string& rightText) {
    setContentSize(size);
    const float end = RIGHT_EDGE * size.width;
    const float middle = size.height / 2;

    ui::Button* right = ui::Button::create(BUTTON_BACKGROUND_IMAGE, BUTTON_BACKGROUND_IMAGE, "pub_bu_lightblack.png");
    right->setNineSliceEnabled(true);
    if (!rightText.empty())
        right->setContentSize({RIGHT_BUTTON_WIDTH, size.height});
    centerLabel(*addLabel(*right, rightText), *right);
    right->setPosition(Vec2(end - right->getContentSize().width / 2, middle));
    addClick(right, &BottomButton::m_rightCallback);
    addChild(right);

    ui::Button* left = ui::Button::create();
    left->setNineSliceEnabled(true);
    ui::Text* leftLabel = addLabel(*left, leftText);
    (rightText.empty() ? left : right)->setName(ui::EditBox::SUBMIT_BUTTON);
    if (!leftText.empty())
        left->setContentSize({leftLabel->getContentSize().width + LEFT_BUTTON_PADDING, size.height});
    centerLabel(*leftLabel, *left);
    const float leftEnd = rightText.empty() ? end : right->getLeftEdge() - GAP;
    left->setPosition(Vec2(leftEnd - left->getContentSize().width / 2, middle));
    addClick(left, &BottomButton::m_leftCallback);
    addChild(left);
}

void BottomButton::addClick(ui::Button* button, ClickCallback BottomButton::*callback) {
    button->setClickCallback([this, callback](Ref*) {
        const RefPtr<BottomButton> self(this); // the callback may remove the bar
        if (this->*callback)
            (this->*callback)(this);
    });
}
