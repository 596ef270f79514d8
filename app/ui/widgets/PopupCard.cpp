#include "app/ui/widgets/PopupCard.h"

#include "engine/ui/Scale9Sprite.h"

using namespace engine;

namespace {
constexpr float PADDING = 20;
constexpr float SHADOW = 24; // the picture's, on each side
} // namespace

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
