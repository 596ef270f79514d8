#include "engine/core/ObjectArray.h"

#include "engine/core/Ref.h"

#include <algorithm>

namespace engine {

ObjectArray* objectArrayNew(ssize_t capacity) {
    auto* array = new ObjectArray;
    array->items.reserve(capacity > 0 ? capacity : 7);
    return array;
}

void objectArrayFree(ObjectArray*& array) {
    if (array) {
        objectArrayRemoveAllObjects(array);
        delete array;
        array = nullptr;
    }
}

void objectArrayRemoveAllObjects(ObjectArray* array) {
    while (!array->items.empty())
        objectArrayRemoveObjectAtIndex(array, array->items.size() - 1, true);
}

void objectArrayRemoveObjectAtIndex(ObjectArray* array, ssize_t index, bool release) {
    const Ref* object = array->items[index];
    array->items.erase(array->items.begin() + index);
    if (release && object)
        object->release();
}

void objectArrayDoubleCapacity(ObjectArray* array) {
    array->items.reserve(array->items.capacity() * 2);
}

void objectArrayEnsureExtraCapacity(ObjectArray* array, ssize_t extra) {
    while (array->items.capacity() < array->items.size() + extra)
        objectArrayDoubleCapacity(array);
}

ssize_t objectArrayGetIndexOfObject(const ObjectArray* array, const Ref* object) {
    const auto found = std::find(array->items.begin(), array->items.end(), object);
    return found == array->items.end() ? -1 : found - array->items.begin();
}

bool objectArrayContainsObject(const ObjectArray* array, const Ref* object) {
    return objectArrayGetIndexOfObject(array, object) != -1;
}

void objectArrayAppendObject(ObjectArray* array, Ref* object) {
    if (object)
        object->retain();
    array->items.push_back(object);
}

void objectArrayAppendObjectWithResize(ObjectArray* array, Ref* object) {
    objectArrayEnsureExtraCapacity(array, 1);
    objectArrayAppendObject(array, object);
}

void objectArrayAppendArray(ObjectArray* array, const ObjectArray* other) {
    const std::size_t count = other->items.size(); // fixed, because an array may be appended to itself
    for (std::size_t i = 0; i < count; ++i)
        objectArrayAppendObject(array, other->items[i]);
}

void objectArrayAppendArrayWithResize(ObjectArray* array, const ObjectArray* other) {
    objectArrayEnsureExtraCapacity(array, other->items.size());
    objectArrayAppendArray(array, other);
}

} // namespace engine
