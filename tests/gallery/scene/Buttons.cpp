#include "engine/ui/Button.h"
#include "tests/gallery/scene/Gallery.h"
#include "tests/gallery/scene/Pictures.h"

using namespace engine;
using namespace gallery;

namespace {

constexpr auto FRAMES = ui::Widget::TextureSource::SPRITE_FRAME;

void addTitle(ui::Button& button, const char* title) {
    button.setTitleFontName("fonts/arial.ttf");
    button.setTitleFontSize(17);
    button.setTitleText(title);
}

/// Puts three buttons into the three looks.
void showLooks(Node& card, ui::Button* (*create)(const char* title), const Vec2& first, const Vec2& step) {
    const char* titles[] = {"Normal", "Pressed", "Disabled"};
    for (int i = 0; i < 3; ++i) {
        ui::Button* button = create(titles[i]);
        button->setPosition(first + step * static_cast<float>(i));
        button->setPressed(i == 1);
        if (i == 2)
            button->setEnabled(false);
        card.addChild(button);
    }
}

void hangPictureForEachLook(Node& card) {
    const auto create = [](const char* title) {
        auto* button =
            ui::Button::create(pictures::BUTTON, pictures::BUTTON_PRESSED, pictures::BUTTON_DISABLED, FRAMES);
        button->setNineSliceEnabled(true);
        button->setContentSize({150, 36});
        addTitle(*button, title);
        return button;
    };
    showLooks(card, create, {100, 102}, {0, -39});
}

void hangOnePicture(Node& card) {
    showLooks(card, [](const char*) { return ui::Button::create(pictures::BELL, {}, {}, FRAMES); }, {38, 63}, {62, 0});
}

void hangTitles(Node& card) {
    const auto create = [](const char* title) {
        ui::Button* button = ui::Button::create();
        addTitle(*button, title);
        button->setTitleFontSize(22);
        button->setTitleColor({95, 224, 183});
        return button;
    };
    showLooks(card, create, {100, 98}, {0, -35});
}

constexpr Exhibit EXHIBITS[] = {
    {"buttons: a picture for each look", hangPictureForEachLook},
    {"buttons: one picture for all", hangOnePicture},
    {"buttons: a title alone", hangTitles},
};

} // namespace

std::span<const Exhibit> gallery::buttons() {
    return EXHIBITS;
}
