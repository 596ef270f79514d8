#include "engine/platform/HeapSettings.h"

#include <malloc.h>

namespace engine {

void keepFreedMemory() {
    // The largest values that the allocator would reach by itself. Setting one stops its own adjusting of both.
    mallopt(M_MMAP_THRESHOLD, 32 * 1024 * 1024);
    mallopt(M_TRIM_THRESHOLD, 64 * 1024 * 1024);
}

} // namespace engine
