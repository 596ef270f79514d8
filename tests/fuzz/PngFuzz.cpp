#include "engine/platform/image/PngReader.h"
#include "tests/fuzz/CheckImage.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    checkImage(engine::PngReader::read({data, size}));
    return 0;
}
