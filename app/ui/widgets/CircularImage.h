#pragma once

#include <string>

namespace engine {
class Node;
}

/// Saves what a node shows within a circle as a PNG file of the writable folder, at the end of the frame. The node is
/// to stand at (radius, radius). False, and nothing saved, for a radius of less than 16 points. Main thread only.
bool saveCircularImage(engine::Node* node, const std::string& fileName, float radius);
