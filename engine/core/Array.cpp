#include "engine/core/Array.h"

#include "engine/core/ObjectArray.h"
#include "engine/core/RefPtr.h"

#include <algorithm>

namespace engine {

Array* Array::createWithCapacity(ssize_t capacity) {
    return RefPtr<Array>::adopt(new Array(capacity)).autorelease();
}

Array::Array(ssize_t capacity) : m_data(objectArrayNew(capacity)) {}

Array::~Array() {
    objectArrayFree(m_data);
}

void Array::addObjectsFromArray(const Array* other) {
    objectArrayAppendArrayWithResize(m_data, other->m_data);
}

Array* Array::clone() const {
    Array* copy = createWithCapacity(std::max<ssize_t>(m_data->items.size(), 1));
    for (const Ref* item : m_data->items) {
        if (!item)
            break;
        const auto* clonable = dynamic_cast<const Clonable*>(item);
        if (auto* cloned = clonable ? dynamic_cast<Ref*>(clonable->clone()) : nullptr)
            objectArrayAppendObjectWithResize(copy->m_data, cloned);
    }
    return copy;
}

} // namespace engine
