#pragma once

#include <functional>

namespace engine {
class Node;
}

// What lies on the scene, over a page that is read on its side, turns with that page. Main thread only.

/// In degrees clockwise: 90 or -90 while there is such a page, and 0 again afterwards.
void setOverlayRotation(float rotation);
float getOverlayRotation();

/// Runs `turn` at each change while the overlay is on the stage.
void followOverlayRotation(engine::Node& overlay, const std::function<void()>& turn);
