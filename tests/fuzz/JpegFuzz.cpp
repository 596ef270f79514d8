#include "engine/platform/image/JpegReader.h"
#include "tests/fuzz/CheckImage.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    checkImage(engine::JpegReader::read({data, size}));
    return 0;
}
