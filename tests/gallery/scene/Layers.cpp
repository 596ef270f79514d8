#include "engine/core/LayerGradient.h"
#include "tests/gallery/scene/Gallery.h"

using namespace engine;

namespace {

constexpr Size INNER = {160, 86};
constexpr Vec2 MARGIN = {20, 20};

LayerColor* addLayer(Node& card, LayerColor* layer, const Size& size, const Vec2& position) {
    layer->setContentSize(size);
    layer->setPosition(position);
    card.addChild(layer);
    return layer;
}

void hangGradient(Node& card, const Color4B& start, const Color4B& end, const Vec2& vector) {
    const auto layer = makeRef<LayerGradient>();
    layer->initWithColor(start, end, vector);
    addLayer(card, layer, INNER, MARGIN);
}

void hangTranslucentLayers(Node& card) {
    addLayer(card, LayerColor::create(Color4B(230, 60, 50, 160)), {80, 60}, {20, 46});
    addLayer(card, LayerColor::create(Color4B(60, 200, 90, 160)), {80, 60}, {60, 33});
    addLayer(card, LayerColor::create(Color4B(60, 110, 240, 160)), {80, 60}, {100, 20});
}

void hangAddedLight(Node& card) {
    const BlendFunc add{1, 1}; // GL_ONE, GL_ONE
    addLayer(card, LayerColor::create(Color4B(180, 0, 0, 255)), {80, 60}, {20, 46})->setBlendFunc(add);
    addLayer(card, LayerColor::create(Color4B(0, 180, 0, 255)), {80, 60}, {60, 33})->setBlendFunc(add);
    addLayer(card, LayerColor::create(Color4B(0, 0, 180, 255)), {80, 60}, {100, 20})->setBlendFunc(add);
}

void hangTurnedLayers(Node& card) {
    for (int i = 0; i < 6; ++i) {
        const auto shade = static_cast<std::uint8_t>(90 + 30 * i);
        LayerColor* layer = LayerColor::create(Color4B(shade, shade, 40, 255));
        addLayer(card, layer, {70, 70}, {65, 28})->setRotation(static_cast<float>(15 * i));
        layer->setScale(1 - 0.15f * static_cast<float>(i));
    }
}

constexpr Exhibit EXHIBITS[] = {
    {"translucent layers", hangTranslucentLayers},
    {"layers that add their light", hangAddedLight},
    {"turned and scaled layers", hangTurnedLayers},
    {"gradient downwards",
     [](Node& card) {
         hangGradient(card, {255, 220, 120, 255}, {200, 50, 90, 255}, {0, -1});
     }},
    {"gradient along the diagonal",
     [](Node& card) {
         hangGradient(card, {20, 30, 90, 255}, {90, 230, 220, 255}, {1, 1});
     }},
    {"gradient that fades out",
     [](Node& card) {
         hangGradient(card, Color4B::WHITE, {255, 255, 255, 0}, {1, 0});
     }},
};

} // namespace

std::span<const Exhibit> gallery::layers() {
    return EXHIBITS;
}
