#include "app/media/format/FrameUnits.h"
#include "app/media/format/StreamHeader.h"

#include <cstddef>
#include <cstdint>
#include <cstdlib>

/// A stream as it arrives: its header, then units in pieces of growing size.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    std::string_view bytes(reinterpret_cast<const char*>(data), size);
    const auto header = StreamHeader::parse(bytes);
    if (header) {
        const std::string again = header->toBytes();
        if (again.substr(4) != bytes.substr(4, again.size() - 4))
            std::abort();
        bytes.remove_prefix(again.size());
    }
    FrameUnits units;
    for (std::size_t piece = 1; !bytes.empty(); ++piece) {
        units.append(bytes.substr(0, piece));
        bytes.remove_prefix(std::min(piece, bytes.size()));
        while (units.next()) {
        }
    }
    return 0;
}
