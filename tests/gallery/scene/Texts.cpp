#include "engine/renderer/Label.h"
#include "engine/ui/Text.h"
#include "tests/gallery/scene/Gallery.h"

using namespace engine;

namespace {

constexpr const char* FONT = "fonts/arial.ttf";

ui::Text* addText(Node& card, const char* string, const char* font, float size, const Vec2& position) {
    ui::Text* text = ui::Text::create(string, font, size);
    text->setPosition(position);
    card.addChild(text);
    return text;
}

void hangFonts(Node& card) {
    addText(card, "TrueType font", FONT, 24, {100, 88});
    addText(card, "System font", "Serif", 24, {100, 40});
}

void hangScripts(Node& card) {
    addText(card, "Haustür geöffnet", FONT, 20, {100, 98});
    addText(card, "ドアが開きました", "fonts/MS-PGothic.ttf", 20, {100, 63});
    addText(card, "门已打开", "fonts/TTAiQingXiJ_0.ttf", 20, {100, 28});
}

void hangColors(Node& card) {
    addText(card, "Alarm", FONT, 26, {100, 98})->setTextColor({255, 96, 88, 255});
    addText(card, "Armed", FONT, 26, {100, 63})->setTextColor({95, 224, 183, 255});
    addText(card, "Asleep", FONT, 26, {100, 28})->setOpacity(90);
}

void hangAlignments(Node& card) {
    const TextHAlignment alignments[] = {TextHAlignment::LEFT, TextHAlignment::CENTER, TextHAlignment::RIGHT};
    for (int i = 0; i < 3; ++i) {
        ui::Text* text = addText(card, "At the front door", FONT, 13, {36 + 64 * static_cast<float>(i), 63});
        text->setUseRendererSize(false);
        text->setLabelDimensions({60, 80});
        text->setHorizontalAlignment(alignments[i]);
        text->setVerticalAlignment(static_cast<TextVAlignment>(i));
    }
}

Label* addLabel(Node& card, const char* string, float y) {
    Label* label = Label::createWithTTF(string, FONT, 28);
    label->setPosition(Vec2(100, y));
    card.addChild(label);
    return label;
}

void hangEffects(Node& card) {
    addLabel(card, "Outline", 98)->enableOutline({200, 60, 50, 255}, 2);
    addLabel(card, "Shadow", 63)->enableShadow({0, 0, 0, 255}, {3, -3});
    TTFConfig glowing(FONT, 28);
    glowing.distanceFieldEnabled = true;
    Label* glow = addLabel(card, "Glow", 28);
    glow->setTTFConfig(glowing);
    glow->enableGlow({60, 160, 255, 255});
}

constexpr Exhibit EXHIBITS[] = {
    {"fonts", hangFonts},
    {"scripts", hangScripts},
    {"colours and opacity", hangColors},
    {"boxes, aligned", hangAlignments},
    {"effects", hangEffects},
};

} // namespace

std::span<const Exhibit> gallery::texts() {
    return EXHIBITS;
}
