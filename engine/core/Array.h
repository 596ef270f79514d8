#pragma once

#include "engine/core/Clonable.h"
#include "engine/core/Ref.h"

#include <sys/types.h>

namespace engine {

struct ObjectArray;

/// A shared array of objects. Code that needn't share its array uses Vector.
class Array : public Ref, public Clonable {
public:
    static Array* createWithCapacity(ssize_t capacity);
    ~Array() override;

    void addObjectsFromArray(const Array* other);
    /// Clones the items that can be, up to the first null item, and leaves out the others.
    Array* clone() const override;

    /// Belongs to this array.
    ObjectArray* getData() const { return m_data; }

private:
    explicit Array(ssize_t capacity);

    ObjectArray* m_data;
};

} // namespace engine
