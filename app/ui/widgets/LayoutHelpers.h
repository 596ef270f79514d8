#pragma once

#include "engine/core/Color.h"
#include "engine/core/Geometry.h"

#include <cstdint>
#include <functional>
#include <string>

namespace engine {
class Node;
class Ref;
class Scene;
} // namespace engine

namespace engine::ui {
class Button;
class Layout;
class Text;
} // namespace engine::ui

// Small tools for building screens. Main thread only.

/// An empty layout, as space between others or to hold them.
engine::ui::Layout* createLayoutWithSize(const engine::Size& size);
/// The same with a background, which lets no touch through to what is behind it.
engine::ui::Layout* createColoredLayout(const engine::Size& size, const engine::Color3B& color, std::uint8_t opacity);

/// Stacks the children from the top, in whole points, and makes the node as high as all of them. The children's anchors
/// are to be in their lower left corners.
void layoutChildrenVertically(engine::Node* node);

/// A child in the language's font.
engine::ui::Text* addLabel(engine::Node& parent, const std::string& text, float fontSize, const engine::Vec2& position,
                           const engine::Vec2& anchor = {0.5f, 0.5f});

/// Cuts a text of the language's font that is wider than `maxWidth` points, and ends it with "...".
std::string ellipsizeText(std::string text, float fontSize, float maxWidth);

/// The button at the end of a page, which sends what the page holds or leads on.
engine::ui::Button* createPageButton(const std::string& title, const std::function<void(engine::Ref*)>& onClick);

/// Closes a pop-up, which is entering the stage, at a touch outside of `area`. That is in the pop-up's own space.
void closeOnTouchBeside(engine::Node& popUp, const engine::Rect& area);

/// A scene that shows one page.
engine::Scene* createSceneWith(engine::Node* page);

/// For a page that lies on its side: see `SurfaceView::setSideways`.
void turnWindow(bool sideways);
