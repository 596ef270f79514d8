#include "engine/ui/ImageView.h"
#include "engine/ui/Layout.h"
#include "engine/ui/LinearLayoutParameter.h"
#include "engine/ui/RelativeLayoutParameter.h"
#include "tests/gallery/scene/Gallery.h"
#include "tests/gallery/scene/Pictures.h"

#include <string>

using namespace engine;
using namespace gallery;
using ui::Layout;

namespace {

constexpr auto FRAMES = ui::Widget::TextureSource::SPRITE_FRAME;

Layout* addLayout(Node& parent, const Rect& place, const Color3B& color) {
    Layout* layout = Layout::create();
    layout->setContentSize(place.size);
    layout->setPosition(place.origin);
    layout->setBackgroundColorType(Layout::BackgroundColorType::SOLID);
    layout->setBackgroundColor(color);
    parent.addChild(layout);
    return layout;
}

Layout* addTray(Node& card, Layout::LayoutType type) {
    Layout* tray = addLayout(card, {14, 12, 172, 102}, {58, 70, 96});
    tray->setLayoutType(type);
    return tray;
}

void hangLinear(Node& card, Layout::LayoutType type) {
    Layout* tray = addTray(card, type);
    const bool vertical = type == Layout::LayoutType::VERTICAL;
    using Gravity = ui::LinearLayoutParameter::Gravity;
    const Gravity gravities[] = {vertical ? Gravity::LEFT : Gravity::TOP,
                                 vertical ? Gravity::CENTER_HORIZONTAL : Gravity::CENTER_VERTICAL,
                                 vertical ? Gravity::RIGHT : Gravity::BOTTOM};
    const Color3B colors[] = {{95, 224, 183}, {75, 163, 240}, {242, 193, 78}};
    for (int i = 0; i < 3; ++i) {
        Layout* child = addLayout(*tray, {0, 0, vertical ? 80.0f : 46.0f, vertical ? 24.0f : 50.0f}, colors[i]);
        auto* parameter = ui::LinearLayoutParameter::create();
        parameter->setGravity(gravities[i]);
        // Margins only push to the right and down.
        const float inset = 7.0f * static_cast<float>(1 - i);
        parameter->setMargin({vertical ? inset : 7, vertical ? 7 : inset, 0, 0});
        child->setLayoutParameter(parameter);
    }
}

void hangRelative(Node& card) {
    Layout* tray = addTray(card, Layout::LayoutType::RELATIVE);
    using Alignment = ui::RelativeLayoutParameter::Alignment;
    const struct {
        Alignment alignment;
        Size size;
        Color3B color;
    } children[] = {
        {Alignment::PARENT_CENTER, {44, 28}, {75, 163, 240}},
        {Alignment::ABOVE_LEFT, {30, 16}, {95, 224, 183}},
        {Alignment::BELOW_RIGHT, {30, 16}, {95, 224, 183}},
        {Alignment::LEFT_OF_CENTER, {16, 16}, {242, 193, 78}},
        {Alignment::RIGHT_OF_CENTER, {16, 16}, {242, 193, 78}},
        {Alignment::PARENT_TOP_RIGHT, {22, 22}, {235, 110, 100}},
        {Alignment::PARENT_BOTTOM_LEFT, {22, 22}, {235, 110, 100}},
    };
    for (const auto& [alignment, size, color] : children) {
        auto* parameter = ui::RelativeLayoutParameter::create();
        parameter->setAlignment(alignment);
        if (alignment == Alignment::PARENT_CENTER)
            parameter->setOwnName("middle");
        else if (alignment >= Alignment::ABOVE_LEFT)
            parameter->setTargetName("middle");
        addLayout(*tray, {{}, size}, color)->setLayoutParameter(parameter);
    }
}

void hangBackgrounds(Node& card) {
    Layout* gradient = addLayout(card, {14, 12, 80, 102}, {});
    gradient->setBackgroundColorType(Layout::BackgroundColorType::GRADIENT);
    gradient->setBackgroundGradientColors({75, 163, 240}, {30, 60, 110});
    gradient->setBackgroundImage(pictures::BELL, FRAMES);
    Layout* framed = addLayout(card, {106, 12, 80, 102}, {58, 70, 96});
    framed->setBackgroundColorType(Layout::BackgroundColorType::NONE);
    framed->setBackgroundImageNineSlice(true);
    framed->setBackgroundImage(pictures::FRAME, FRAMES);
    framed->setBackgroundImageInsets({13, 13, 10, 10});
}

Layout* addClipping(Node& parent, const Rect& place, const Color3B& color, Layout::ClippingType type) {
    Layout* layout = addLayout(parent, place, color);
    layout->setClippingType(type);
    layout->setClippingEnabled(true);
    return layout;
}

void hangClipping(Node& card, Layout::ClippingType type) {
    Layout* outer = addClipping(card, {36, 14, 124, 84}, {58, 70, 96}, type);
    Layout* inner = addClipping(*outer, {40, 16, 130, 50}, {40, 120, 110}, type);
    if (type == Layout::ClippingType::STENCIL) {
        outer->setRotation(-8);
        inner->setRotation(16);
    }
    auto* image = ui::ImageView::create(pictures::HOUSE, FRAMES);
    image->setPosition(Vec2(50, 30));
    inner->addChild(image);
}

constexpr Exhibit EXHIBITS[] = {
    {"vertical layout", [](Node& card) { hangLinear(card, Layout::LayoutType::VERTICAL); }},
    {"horizontal layout", [](Node& card) { hangLinear(card, Layout::LayoutType::HORIZONTAL); }},
    {"relative layout", hangRelative},
    {"layout backgrounds", hangBackgrounds},
    {"nested clipping", [](Node& card) { hangClipping(card, Layout::ClippingType::SCISSOR); }},
    {"nested clipping, turned", [](Node& card) { hangClipping(card, Layout::ClippingType::STENCIL); }},
};

} // namespace

std::span<const Exhibit> gallery::layouts() {
    return EXHIBITS;
}
