#include "engine/platform/image/WebpReader.h"
#include "tests/fuzz/CheckImage.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    checkImage(engine::WebpReader::read({data, size}));
    return 0;
}
