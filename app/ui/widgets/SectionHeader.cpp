#include "app/ui/widgets/SectionHeader.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/ui/widgets/BGTextLayout.h"
#include "engine/ui/Text.h"

using namespace engine;

ui::Widget* createSectionHeader(TextId title, float height) {
    auto* header = BGTextLayout::createLeft({VisibleSize.width, height}, getLangText(title), SmallFontSize);
    header->getText()->setTextColor(Color4B::BLACK);
    return header;
}
