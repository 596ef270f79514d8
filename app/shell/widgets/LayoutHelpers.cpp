#include "app/shell/widgets/LayoutHelpers.h"

#include "engine/core/Scene.h"
#include "engine/renderer/Label.h"
#include "engine/ui/Layout.h"

using namespace engine;

namespace {

float measureWidth(const std::string& text, const std::string& fontName, int fontSize) {
    return Label::createWithSystemFont(text, fontName, static_cast<float>(fontSize))->getContentSize().width;
}

/// The start of the UTF-8 character before `end`.
std::size_t previousCharacter(const std::string& text, std::size_t end) {
    const auto isContinuation = [](char byte) { return (static_cast<unsigned char>(byte) & 0xC0) == 0x80; };
    while (end > 0 && isContinuation(text[end - 1]))
        --end;
    return end > 0 ? end - 1 : 0;
}

} // namespace

ui::Layout* createLayoutWithSize(const Size& size) {
    ui::Layout* layout = ui::Layout::create();
    layout->setContentSize(size);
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

std::string ellipsizeText(std::string text, const std::string& fontName, int fontSize, float maxWidth) {
    if (measureWidth(text, fontName, fontSize) <= maxWidth)
        return text;
    const float limit = maxWidth - measureWidth("000", fontName, fontSize);
    do {
        text.resize(previousCharacter(text, text.size()));
    } while (!text.empty() && measureWidth(text, fontName, fontSize) > limit);
    return text + "...";
}

Scene* createSceneWith(Node* page) {
    Scene* scene = Scene::create();
    scene->addChild(page);
    return scene;
}
