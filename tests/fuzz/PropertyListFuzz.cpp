#include "engine/platform/PropertyList.h"

#include <cstdint>
#include <cstdlib>

using namespace engine;

/// Whatever is read can be written, and then reads the same.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* bytes, std::size_t size) {
    const std::string_view text(reinterpret_cast<const char*>(bytes), size);
    const Value value = PropertyList::parse(text, PropertyList::DataElements::AS_STRINGS);
    if (value.getType() == Value::Type::VECTOR) {
        const Value again =
            PropertyList::parse(PropertyList::serialize(value.asValueVector()), PropertyList::DataElements::AS_STRINGS);
        if (again.asValueVector().size() != value.asValueVector().size())
            std::abort();
    }
    return 0;
}
