#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "tests/gallery/scene/Gallery.h"
#include "tests/gallery/scene/Pictures.h"

#include <string>

using namespace engine;
using namespace gallery;

namespace {

constexpr auto FRAMES = ui::Widget::TextureSource::SPRITE_FRAME;

ui::Slider* addSlider(Node& card, float y, int value) {
    ui::Slider* slider = ui::Slider::create();
    slider->loadBarImage(pictures::TRACK, FRAMES);
    slider->loadProgressImage(pictures::PROGRESS, FRAMES);
    slider->loadThumbNormalImage(pictures::THUMB, FRAMES);
    slider->setPosition(Vec2(100, y));
    slider->setPercent(value);
    card.addChild(slider);
    return slider;
}

void hangLooks(Node& card, bool ownPictures) {
    for (int i = 0; i < 3; ++i) {
        ui::Slider* slider = addSlider(card, 98 - 35 * static_cast<float>(i), 25 + 25 * i);
        if (ownPictures)
            slider->loadThumbImages({}, pictures::THUMB_HELD, pictures::THUMB_DISABLED, FRAMES);
        slider->setPressed(i == 1);
        if (i == 2)
            slider->setEnabled(false);
    }
}

void hangValue(Node& card) {
    ui::Slider* slider = addSlider(card, 42, 0);
    slider->setNineSliceEnabled(true);
    slider->setTrackInsets({6, 0, 148, 8});
    slider->setProgressInsets({6, 0, 148, 8});
    slider->setContentSize({140, 8});
    slider->setMaxPercent(23);
    slider->setPercent(7);
    ui::Text* text = ui::Text::create("7 o'clock", "fonts/arial.ttf", 24);
    text->setPosition(Vec2(100, 86));
    card.addChild(text);
    slider->setEventCallback([text](Ref* sender, ui::Slider::EventType) {
        text->setString(std::to_string(static_cast<ui::Slider*>(sender)->getPercent()) + " o'clock");
    });
}

constexpr Exhibit EXHIBITS[] = {
    {"sliders: normal, held, disabled", [](Node& card) { hangLooks(card, false); }},
    {"sliders: a thumb for each look", [](Node& card) { hangLooks(card, true); }},
    {"a slider to move", hangValue},
};

} // namespace

std::span<const Exhibit> gallery::sliders() {
    return EXHIBITS;
}
