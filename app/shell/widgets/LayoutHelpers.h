#pragma once

#include <string>

namespace engine {
class Node;
class Scene;
struct Size;
} // namespace engine

namespace engine::ui {
class Layout;
}

// Small tools for building screens. Main thread only.

/// An empty layout, as space between others or to hold them.
engine::ui::Layout* createLayoutWithSize(const engine::Size& size);

/// Stacks the children from the top, in whole points, and makes the node as high as all of them. The children's anchors
/// are to be in their lower left corners.
void layoutChildrenVertically(engine::Node* node);

/// Cuts a text that is wider than `maxWidth` points, and ends it with "...".
std::string ellipsizeText(std::string text, const std::string& fontFile, int fontSize, float maxWidth);

/// A scene that shows one page.
engine::Scene* createSceneWith(engine::Node* page);
