#pragma once

#include "engine/core/Geometry.h"
#include "engine/core/Types.h"

#include <cstdint>
#include <string>
#include <vector>

namespace engine {

/// A part of a picture file, cut out along a polygon.
struct PolygonInfo {
    std::string filename;
    Rect rect; // pixels
    /// In points, from the lower left corner of `rect`.
    std::vector<V3F_C4B_T2F> vertices;
    /// Three for each triangle.
    std::vector<std::uint16_t> indices;
};

} // namespace engine
