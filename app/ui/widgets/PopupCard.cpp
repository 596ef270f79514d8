#include "app/ui/widgets/PopupCard.h"

#include "engine/ui/Layout.h"
#include "engine/ui/Scale9Sprite.h"

#include <cstdint>

using namespace engine;

namespace {
constexpr std::uint8_t SHADE_OPACITY = 110;
constexpr float PADDING = 20;
constexpr float SHADOW = 24; // the picture's, on each side
} // namespace

ui::Layout* createShade(const Size& size) {
    ui::Layout* shade = ui::Layout::create();
    shade->setContentSize(size);
    shade->setBackgroundColorType(ui::Layout::BackgroundColorType::SOLID);
    shade->setBackgroundColor(Color3B::BLACK);
    shade->setBackgroundOpacity(SHADE_OPACITY);
    return shade;
}

PopupCard* PopupCard::create() {
    auto card = makeRef<PopupCard>();
    if (!card->init("pop-card.png", TextureSource::LOCAL_FILE))
        return nullptr;
    card->setNineSliceEnabled(true);
    return card.autorelease();
}

void PopupCard::lieUnder(const Rect& contents) {
    setContentSize({contents.size.width + 2 * SHADOW, contents.size.height + 2 * (PADDING + SHADOW)});
    setPosition(contents.origin + Vec2(contents.size.width / 2, contents.size.height / 2));
}
