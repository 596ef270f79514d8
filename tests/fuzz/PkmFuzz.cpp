#include "engine/platform/image/PkmReader.h"
#include "tests/fuzz/CheckImage.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    checkImage(engine::PkmReader::read({data, size}));
    return 0;
}
