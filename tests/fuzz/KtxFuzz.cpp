#include "engine/platform/image/KtxReader.h"
#include "tests/fuzz/CheckImage.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    checkImage(engine::KtxReader::read({data, size}, {}));
    checkImage(engine::KtxReader::read({data, size}, {.atitc = true}));
    return 0;
}
