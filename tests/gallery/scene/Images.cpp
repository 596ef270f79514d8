#include "engine/ui/ImageView.h"
#include "tests/gallery/scene/Gallery.h"
#include "tests/gallery/scene/Pictures.h"

using namespace engine;
using namespace gallery;

namespace {

ui::ImageView* addImage(Node& card, const char* name, const Vec2& position) {
    auto* image = ui::ImageView::create(name, ui::Widget::TextureSource::SPRITE_FRAME);
    image->setPosition(position);
    card.addChild(image);
    return image;
}

void hangScaled(Node& card) {
    for (const Rect& rect : {Rect(14, 23, 120, 80), Rect(146, 23, 40, 80)}) {
        ui::ImageView* image = addImage(card, pictures::HOUSE, rect.origin);
        image->setAnchorPoint({0, 0});
        image->setUseRendererSize(false);
        image->setContentSize(rect.size);
    }
}

void hangStretched(Node& card) {
    for (const Rect& rect : {Rect(14, 45, 36, 36), Rect(60, 45, 126, 36), Rect(60, 12, 126, 26), Rect(60, 88, 60, 28),
                             Rect(126, 88, 60, 28)}) {
        ui::ImageView* image = addImage(card, pictures::FRAME, rect.origin);
        image->setAnchorPoint({0, 0});
        image->setNineSliceEnabled(true);
        image->setInsets({13, 13, 10, 10});
        image->setContentSize(rect.size);
    }
}

void hangTransformed(Node& card) {
    addImage(card, pictures::HOUSE, {54, 63})->setScale(0.6f);
    ui::ImageView* mirrored = addImage(card, pictures::HOUSE, {146, 63});
    mirrored->setScale(0.6f);
    mirrored->setFlippedX(true);
    mirrored->setRotation(-20);
}

void hangTinted(Node& card) {
    addImage(card, pictures::BELL, {40, 63});
    addImage(card, pictures::BELL, {100, 63})->setColor(Color3B(255, 170, 90));
    addImage(card, pictures::BELL, {160, 63})->setOpacity(90);
}

constexpr Exhibit EXHIBITS[] = {
    {"whole, and scaled", hangScaled},
    {"nine slices", hangStretched},
    {"turned and mirrored", hangTransformed},
    {"tinted and faded", hangTinted},
};

} // namespace

std::span<const Exhibit> gallery::images() {
    return EXHIBITS;
}
