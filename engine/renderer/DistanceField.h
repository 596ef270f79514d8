#pragma once

#include <vector>

namespace engine {

/// Pixels around a glyph in which its distance field reaches.
constexpr int DISTANCE_FIELD_SPREAD = 3;

/// Turns coverage into distances from the glyph's edge: 128 on the edge, 16 more for each pixel inwards. The map is
/// wider and higher than the image by twice the spread; the image stands in the middle of its width, at its top.
std::vector<unsigned char> makeDistanceMap(const unsigned char* image, int width, int height, int pitch);

} // namespace engine
