#include "tests/gallery/scene/Gallery.h"

#include "engine/core/LayerColor.h"
#include "engine/core/Scene.h"

using namespace engine;

namespace {

constexpr int COLUMNS = 3;
constexpr float GAP = 10;
constexpr float TOP = 1138;

} // namespace

Scene* gallery::createScene() {
    Scene* scene = Scene::create();
    scene->addChild(LayerColor::create(Color4B(32, 36, 44, 255)));

    int place = 0;
    for (const auto exhibits : {layers(), shapes()}) {
        for (const Exhibit& exhibit : exhibits) {
            LayerColor* panel = LayerColor::create(Color4B(70, 76, 88, 255));
            panel->setContentSize(Exhibit::PANEL);
            const int column = place % COLUMNS;
            const int row = place / COLUMNS;
            panel->setPosition(GAP + static_cast<float>(column) * (Exhibit::PANEL.width + GAP),
                               TOP - static_cast<float>(row + 1) * (Exhibit::PANEL.height + GAP));
            panel->setName(exhibit.name);
            exhibit.hang(*panel);
            scene->addChild(panel, 0, place++);
        }
    }
    return scene;
}
