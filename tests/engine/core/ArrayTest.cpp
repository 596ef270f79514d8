#include "engine/core/Array.h"
#include "engine/core/ObjectArray.h"
#include "engine/core/PoolManager.h"
#include "engine/core/RefPtr.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

struct Plain : Ref {};

struct Sheep : Ref, Clonable {
    explicit Sheep(int number) : number(number) {}
    Sheep* clone() const override { return makeRef<Sheep>(number).autorelease(); }
    int number;
};

class ArrayTest : public testing::Test {
protected:
    ~ArrayTest() override { PoolManager::destroyInstance(); }
};

} // namespace

TEST_F(ArrayTest, GrowsByDoublingAndKeepsItsRoom) {
    const RefPtr<Plain> object = makeRef<Plain>();
    ObjectArray* array = objectArrayNew(0);
    EXPECT_EQ(array->items.capacity(), 7u);
    for (int i = 0; i < 8; ++i)
        objectArrayAppendObjectWithResize(array, object);
    EXPECT_EQ(array->items.capacity(), 14u);
    objectArrayAppendArrayWithResize(array, array);
    EXPECT_EQ(array->items.size(), 16u);
    EXPECT_EQ(array->items.capacity(), 28u);
    EXPECT_EQ(object->getReferenceCount(), 17u);

    objectArrayRemoveObjectAtIndex(array, 0, false);
    EXPECT_EQ(object->getReferenceCount(), 17u) << "the reference goes to the caller";
    object->release();
    objectArrayRemoveAllObjects(array);
    EXPECT_EQ(object->getReferenceCount(), 1u);
    EXPECT_EQ(array->items.capacity(), 28u);
    EXPECT_FALSE(objectArrayContainsObject(array, object));
    objectArrayFree(array);
    EXPECT_EQ(array, nullptr);
}

TEST_F(ArrayTest, ClonesWhatCanBeClonedUpToTheFirstGap) {
    const auto numbersOfClones = [](std::initializer_list<RefPtr<Ref>> items) {
        Array* array = Array::createWithCapacity(items.size());
        for (const RefPtr<Ref>& item : items)
            objectArrayAppendObject(array->getData(), item);
        std::vector<int> numbers;
        for (Ref* item : array->clone()->getData()->items) {
            EXPECT_FALSE(objectArrayContainsObject(array->getData(), item));
            numbers.push_back(static_cast<Sheep*>(item)->number);
        }
        return numbers;
    };
    EXPECT_EQ(numbersOfClones({makeRef<Sheep>(1), makeRef<Plain>(), makeRef<Sheep>(3)}), (std::vector{1, 3}));
    EXPECT_EQ(numbersOfClones({makeRef<Sheep>(1), nullptr, makeRef<Sheep>(3)}), (std::vector{1}));
    EXPECT_EQ(numbersOfClones({}), std::vector<int>());
}
