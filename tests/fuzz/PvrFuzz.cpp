#include "engine/platform/image/PvrReader.h"
#include "tests/fuzz/CheckImage.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    checkImage(engine::PvrReader::read({data, size}, {.nonPowerOfTwo = true}, false));
    checkImage(engine::PvrReader::read({data, size}, {.pvrtc = true, .bgra8888 = true}, false));
    return 0;
}
