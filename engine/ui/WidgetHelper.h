#pragma once

#include "engine/core/Geometry.h"

namespace engine {
class Node;
}

namespace engine::ui::WidgetHelper {

/// Drops the insets of each axis along which the texture is smaller than they are.
Rect clampCapInsets(const Rect& capInsets, const Size& textureSize);

/// Where the node lies on the GL view, in pixels from the frame's top left. A rotated node gives the rectangle between
/// two of its corners.
Rect screenBoundingBox(const Node* node);

/// Applies the layout components of the node's children anew, and through them those further down.
void refreshComponentLayouts(Node* root);

} // namespace engine::ui::WidgetHelper
