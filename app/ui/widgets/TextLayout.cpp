#include "app/ui/widgets/TextLayout.h"

#include "app/foundation/GlobalConfiguration.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Text.h"

using namespace engine;

ui::Layout* createTextLayout(const Size& size, const std::string& text) {
    ui::Layout* layout = ui::Layout::create();
    layout->setContentSize(size);
    ui::Text* paragraph = ui::Text::create(text, AppFontFile, 24);
    paragraph->setUseRendererSize(false);
    paragraph->setLabelDimensions(size);
    paragraph->setAnchorPoint({0, 0.5f});
    paragraph->setPosition(Vec2(0, size.height / 2));
    layout->addChild(paragraph);
    return layout;
}
