#include "engine/core/ObjectFactory.h"
#include "engine/core/Ref.h"
#include "engine/core/RefPtr.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

struct First : Ref {};
struct Second : Ref {};

template <typename T>
Ref* create() {
    return makeRef<T>().autorelease();
}

// Like the widgets: before main() runs.
const ObjectFactory::TypeInfo S_FIRST("Thing", create<First>);
const ObjectFactory::TypeInfo S_SECOND("Thing", create<Second>);

} // namespace

TEST(ObjectFactoryTest, FirstRegistrationOfANameStays) {
    EXPECT_NE(dynamic_cast<First*>(ObjectFactory::getInstance()->createObject("Thing")), nullptr);
    EXPECT_EQ(ObjectFactory::getInstance()->createObject("Nothing"), nullptr);
}
