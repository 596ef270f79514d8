#include "app/ui/widgets/LayoutHelpers.h"

#include "app/foundation/GlobalConfiguration.h"
#include "engine/core/Director.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/EventListenerTouchOneByOne.h"
#include "engine/core/Scene.h"
#include "engine/core/Touch.h"
#include "engine/platform/GLView.h"
#include "engine/platform/SurfaceView.h"
#include "engine/renderer/Label.h"
#include "engine/ui/Button.h"
#include "engine/ui/EditBox.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Text.h"

#include <algorithm>
#include <vector>

using namespace engine;

namespace {

/// Of UTF-8 text.
std::vector<std::size_t> characterEnds(const std::string& text) {
    const auto isContinuation = [](char byte) { return (static_cast<unsigned char>(byte) & 0xC0) == 0x80; };
    std::vector<std::size_t> ends;
    for (std::size_t end = 1; end <= text.size(); ++end)
        if (end == text.size() || !isContinuation(text[end]))
            ends.push_back(end);
    return ends;
}

} // namespace

ui::Layout* createLayoutWithSize(const Size& size) {
    ui::Layout* layout = ui::Layout::create();
    layout->setContentSize(size);
    return layout;
}

ui::Layout* createColoredLayout(const Size& size, const Color3B& color, std::uint8_t opacity) {
    ui::Layout* layout = createLayoutWithSize(size);
    layout->setBackgroundColorType(ui::Layout::BackgroundColorType::SOLID);
    layout->setBackgroundColor(color);
    layout->setBackgroundOpacity(opacity);
    layout->setTouchEnabled(true);
    return layout;
}

void layoutChildrenVertically(Node* node) {
    if (!node)
        return;
    int height = 0;
    for (const Node* child : node->getChildren())
        height = static_cast<int>(static_cast<float>(height) + child->getContentSize().height);
    node->setContentSize(Size(node->getContentSize().width, static_cast<float>(height)));

    int y = height;
    for (Node* child : node->getChildren()) {
        y = static_cast<int>(static_cast<float>(y) - child->getContentSize().height);
        child->setPositionY(static_cast<float>(y));
    }
}

ui::Text* addLabel(Node& parent, const std::string& text, float fontSize, const Vec2& position, const Vec2& anchor) {
    ui::Text* label = ui::Text::create(text, AppFontFile, fontSize);
    label->setAnchorPoint(anchor);
    label->setPosition(position);
    parent.addChild(label);
    return label;
}

std::string ellipsizeText(std::string text, float fontSize, float maxWidth) {
    Label* label = Label::createWithTTF(text, AppFontFile, fontSize);
    if (!label || label->getContentSize().width <= maxWidth)
        return text;
    const auto measure = [label](const std::string& string) {
        label->setString(string);
        return label->getContentSize().width;
    };
    const float limit = maxWidth - measure("000");

    const std::vector<std::size_t> ends = characterEnds(text);
    const auto cut = std::partition_point(ends.begin(), ends.end(), [&](std::size_t end) {
        return measure(text.substr(0, end)) <= limit; // few are tried, for lists measure many names at once
    });
    return text.substr(0, cut == ends.begin() ? 0 : cut[-1]) + "...";
}

ui::Button* createPageButton(const std::string& title, const std::function<void(Ref*)>& onClick) {
    ui::Button* button = ui::Button::create(BUTTON_BACKGROUND_IMAGE);
    button->setNineSliceEnabled(true);
    button->setContentSize({200, 80});
    button->setTitleFontName(AppFontFile);
    button->setTitleFontSize(LargeFontSize);
    button->setTitleText(title);
    button->setClickCallback(onClick);
    button->setName(ui::EditBox::SUBMIT_BUTTON);
    return button;
}

void closeOnTouchBeside(Node& popUp, const Rect& area) {
    const auto isOutside = [&popUp, area](Touch* touch) {
        return !area.containsPoint(popUp.convertTouchToNodeSpace(touch));
    };
    EventListenerTouchOneByOne* listener = EventListenerTouchOneByOne::create();
    listener->setConsumesTouches(true);
    listener->onTouchBegan = [isOutside](Touch* touch, Event*) { return isOutside(touch); };
    listener->onTouchEnded = [&popUp, isOutside](Touch* touch, Event*) {
        if (isOutside(touch))
            popUp.removeFromParent();
    };
    popUp.getEventDispatcher()->addListenerWithNodePriority(listener, &popUp);
}

Scene* createSceneWith(Node* page) {
    Scene* scene = Scene::create();
    scene->addChild(page);
    return scene;
}

void turnWindow(bool sideways) {
    const GLView* view = Director::getInstance()->getOpenGLView();
    if (SurfaceView* surface = view ? view->getNativeView() : nullptr)
        surface->setSideways(sideways);
}
