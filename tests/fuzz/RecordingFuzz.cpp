#include "app/media/format/RecordingLayout.h"

#include <cstddef>
#include <cstdint>
#include <cstdlib>

/// A recording whose header is not encrypted, read as the program does: range after range, and each key frame alone.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const std::string_view bytes(reinterpret_cast<const char*>(data), size);
    const auto header = StreamHeader::parse(bytes.substr(0, StreamHeader::FILE_BLOCK_SIZE));
    if (!header)
        return 0;
    const std::string key = "0123456789abcdef";
    const RecordingLayout layout(*header, size);
    const auto read = [&](const RecordingLayout::Range& range) {
        if (range.begin > range.end || range.end > size)
            std::abort();
        layout.decrypt(range, bytes.substr(range.begin, range.end - range.begin), key);
    };
    std::uint64_t position = 0;
    for (auto second = layout.findStart(0); second; second = layout.findKeyFrame(*second + 5)) {
        const RecordingLayout::Range range = layout.getRange(*second, 5);
        if (range.begin < position)
            std::abort();
        position = range.end;
        read(range);
        read(layout.getKeyFrame(*second));
    }
    return 0;
}
