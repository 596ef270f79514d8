#include "engine/renderer/DrawNode.h"
#include "tests/gallery/scene/Gallery.h"

#include <cmath>
#include <numbers>
#include <vector>

using namespace engine;

namespace {

/// The corners of a regular polygon.
std::vector<Vec2> regularPolygon(const Vec2& center, float radius, int corners) {
    std::vector<Vec2> vertices;
    for (int i = 0; i < corners; ++i) {
        const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / static_cast<float>(corners);
        vertices.push_back(center + Vec2(std::sin(angle), std::cos(angle)) * radius);
    }
    return vertices;
}

DrawNode* addDrawNode(Node& card) {
    DrawNode* node = DrawNode::create();
    card.addChild(node);
    return node;
}

void hangPolygons(Node& card) {
    DrawNode* node = addDrawNode(card);
    const Color4F colors[] = {{0.9f, 0.3f, 0.3f, 1}, {0.3f, 0.8f, 0.4f, 1}, {0.3f, 0.5f, 1, 1}};
    for (int i = 0; i < 3; ++i) {
        const auto vertices = regularPolygon(Vec2(40 + 60 * static_cast<float>(i), 63), 28, 3 + i);
        node->drawPolygon(vertices.data(), 3 + i, colors[i], 0, {});
    }
}

void hangBorders(Node& card) {
    DrawNode* node = addDrawNode(card);
    for (int i = 0; i < 3; ++i) {
        const auto vertices = regularPolygon(Vec2(40 + 60 * static_cast<float>(i), 63), 22, 3 + i);
        node->drawPolygon(vertices.data(), 3 + i, {0.15f, 0.2f, 0.3f, 1}, 1 + static_cast<float>(i), Color4F::ORANGE);
    }
}

void hangTranslucentDiscs(Node& card) {
    DrawNode* node = addDrawNode(card);
    const Color4F colors[] = {{1, 0.2f, 0.2f, 0.6f}, {0.2f, 1, 0.2f, 0.6f}, {0.3f, 0.3f, 1, 0.6f}};
    const auto centers = regularPolygon({100, 58}, 22, 3);
    for (int i = 0; i < 3; ++i)
        node->drawPolygon(regularPolygon(centers[i], 32, 64).data(), 64, colors[i], 0, {});
}

constexpr Exhibit EXHIBITS[] = {
    {"polygons", hangPolygons},
    {"polygons with borders", hangBorders},
    {"translucent discs", hangTranslucentDiscs},
};

} // namespace

std::span<const Exhibit> gallery::shapes() {
    return EXHIBITS;
}
