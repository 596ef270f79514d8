#pragma once

namespace engine {

/// A PNG with the glyphs of the statistics labels: white cells of 12 x 32 pixels in one row, from '.' to '~'.
const unsigned char* getFPSImageData();
int getFPSImageDataLength();

} // namespace engine
