#pragma once

#include <sys/types.h>
#include <vector>

namespace engine {

class Ref;

/// A growable array that holds one reference for each item; items may be null. For one thread.
struct ObjectArray {
    std::vector<Ref*> items;
};

/// A capacity of 0 gives room for 7.
ObjectArray* objectArrayNew(ssize_t capacity);
/// Releases the items and sets the pointer to null.
void objectArrayFree(ObjectArray*& array);

/// Releases the last item first and keeps the room.
void objectArrayRemoveAllObjects(ObjectArray* array);
/// Without `release`, the array's reference goes to the caller.
void objectArrayRemoveObjectAtIndex(ObjectArray* array, ssize_t index, bool release);

void objectArrayDoubleCapacity(ObjectArray* array);
void objectArrayEnsureExtraCapacity(ObjectArray* array, ssize_t extra);

/// Index of the first occurrence, -1 when absent.
ssize_t objectArrayGetIndexOfObject(const ObjectArray* array, const Ref* object);
bool objectArrayContainsObject(const ObjectArray* array, const Ref* object);

void objectArrayAppendObject(ObjectArray* array, Ref* object);
void objectArrayAppendObjectWithResize(ObjectArray* array, Ref* object);
void objectArrayAppendArray(ObjectArray* array, const ObjectArray* other);
void objectArrayAppendArrayWithResize(ObjectArray* array, const ObjectArray* other);

} // namespace engine
