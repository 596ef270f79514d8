#include "engine/core/Data.h"

#include <cstdlib>
#include <cstring>

namespace engine {

const Data Data::Null;

void Data::copy(const unsigned char* bytes, ssize_t size) {
    unsigned char* copied = size > 0 ? static_cast<unsigned char*>(std::malloc(size)) : nullptr;
    if (copied)
        std::memcpy(copied, bytes, size);
    adoptBuffer(copied, copied ? size : 0);
}

void Data::adoptBuffer(unsigned char* bytes, ssize_t size) {
    if (bytes != m_bytes)
        std::free(m_bytes);
    m_bytes = bytes;
    m_size = size;
}

void Data::clear() {
    adoptBuffer(nullptr, 0);
}

} // namespace engine
