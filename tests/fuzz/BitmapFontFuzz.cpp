#include "engine/renderer/BMFontConfiguration.h"

#include <cstdint>

using namespace engine;

/// Both forms of bitmap font descriptions.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* bytes, std::size_t size) {
    BMFontConfiguration::parse({reinterpret_cast<const char*>(bytes), size}, "/fonts/font.fnt");
    return 0;
}
