#include "tests/gallery/scene/Gallery.h"

#include "app/foundation/GlobalConfiguration.h"
#include "engine/core/Director.h"
#include "engine/core/LayerGradient.h"
#include "engine/core/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Text.h"
#include "tests/gallery/scene/Pictures.h"

#include <vector>

using namespace engine;
using namespace gallery;
using ui::Widget;

namespace {

constexpr int COLUMNS = 3;
constexpr float GAP = 10;
constexpr float CAPTION = 24;
constexpr float TOP = 1138;
constexpr float HEADER = 92;
constexpr const char* FONT = "fonts/arial.ttf";

struct Room {
    const char* name;
    std::vector<std::span<const Exhibit>> exhibits;
    void (*fillPage)(Node& page) = nullptr; // in place of exhibits, below the header
};

const std::vector<Room>& getRooms() {
    static const std::vector<Room> ROOMS = {
        {"Drawing", {layers(), shapes(), texts(), images()}},
        {"Widgets", {buttons(), sliders(), layouts(), nativeViews()}},
        {"Scrolling", {scrolling()}},
        {"Settings", {}, fillSettingsRoom},
        {"Rows", {}, fillRowRoom},
        {"Pop-ups", {}, fillPopupRoom},
        {"Bars and cells", {}, fillBarRoom},
    };
    return ROOMS;
}

ui::Text* addText(Node& parent, const char* string, float size, const Vec2& position, const Vec2& anchor) {
    ui::Text* text = ui::Text::create(string, FONT, size);
    text->setAnchorPoint(anchor);
    text->setPosition(position);
    parent.addChild(text);
    return text;
}

void addHeader(Scene& scene, std::size_t room) {
    const float middle = TOP - HEADER / 2;
    addText(scene, getRooms()[room].name, 34, {2 * GAP, middle}, {0, 0.5f});

    ui::Button* next =
        ui::Button::create(pictures::BUTTON, pictures::BUTTON_PRESSED, {}, Widget::TextureSource::SPRITE_FRAME);
    next->setNineSliceEnabled(true);
    next->setContentSize({130, 48});
    next->setTitleFontName(FONT);
    next->setTitleFontSize(20);
    next->setTitleText("Next room");
    next->setPosition(Vec2(640 - 2 * GAP - 65, middle));
    next->setClickCallback(
        [room](Ref*) { Director::getInstance()->replaceScene(createRoom((room + 1) % getRoomCount())); });
    scene.addChild(next);
}

ui::ImageView* createCard(const Exhibit& exhibit) {
    ui::ImageView* card = ui::ImageView::create(pictures::CARD, Widget::TextureSource::SPRITE_FRAME);
    card->setNineSliceEnabled(true);
    card->setContentSize(Exhibit::CARD);
    card->setAnchorPoint({0, 0});
    card->setName(exhibit.name);
    exhibit.hang(*card);
    addText(*card, exhibit.name, 14, {Exhibit::CARD.width / 2, -CAPTION / 2 + 1}, {0.5f, 0.5f})
        ->setTextColor({170, 182, 204, 255});
    return card;
}

} // namespace

std::size_t gallery::getRoomCount() {
    return getRooms().size();
}

Scene* gallery::createRoom(std::size_t room) {
    pictures::draw();
    Scene* scene = Scene::create();
    if (const auto fillPage = getRooms()[room].fillPage) {
        ui::ImageView* page = ui::ImageView::create(BACKGROUND_IMAGE);
        page->setAnchorPoint({0, 0});
        scene->addChild(page);
        fillPage(*page);
        addHeader(*scene, room);
        return scene;
    }
    const auto background = makeRef<LayerGradient>();
    background->initWithColor({28, 34, 48, 255}, {16, 19, 28, 255}, {0, -1});
    scene->addChild(background);
    addHeader(*scene, room);

    int place = 0;
    for (const auto& exhibits : getRooms()[room].exhibits) {
        for (const Exhibit& exhibit : exhibits) {
            const auto column = static_cast<float>(place % COLUMNS);
            const auto row = static_cast<float>(place / COLUMNS);
            ui::ImageView* card = createCard(exhibit);
            card->setPosition(Vec2(GAP + column * (Exhibit::CARD.width + GAP),
                                   TOP - HEADER - Exhibit::CARD.height - row * (Exhibit::CARD.height + CAPTION + GAP)));
            scene->addChild(card, 0, place++);
        }
    }
    return scene;
}
