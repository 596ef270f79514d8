#include "engine/core/Value.h"
#include "engine/core/Data.h"
#include "engine/core/Utils.h"

#include <climits>
#include <cmath>
#include <gtest/gtest.h>

using namespace engine;

TEST(ValueTest, ConvertsBetweenTypes) {
    struct Case {
        Value value;
        int asInt;
        double asDouble;
        bool asBool;
        std::string asString;
    };
    const Case cases[] = {
        {Value(), 0, 0.0, false, ""},
        {-7, -7, -7.0, true, "-7"},
        {1.5f, 1, 1.5, true, "1.5000000"},
        {-3.9, -3, -3.9, true, "-3.8999999999999999"},
        {0.0, 0, 0.0, false, "0.0000000000000000"},
        {true, 1, 1.0, true, "true"},
        {"12abc", 12, 12.0, true, "12abc"},
        {"", 0, 0.0, true, ""},
        {"0", 0, 0.0, false, "0"},
        {"false", 0, 0.0, false, "false"},
        {"False", 0, 0.0, true, "False"},
        {static_cast<const char*>(nullptr), 0, 0.0, true, ""},
        {ValueVector{1, 2}, 0, 0.0, false, ""},
        {1e300, INT_MAX, 1e300, true, Value(1e300).asString()},
        {-HUGE_VALF, INT_MIN, -HUGE_VAL, true, "-inf"},
        {std::nan(""), 0, NAN, true, "nan"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.value.getDescription());
        EXPECT_EQ(c.value.asInt(), c.asInt);
        if (std::isnan(c.asDouble))
            EXPECT_TRUE(std::isnan(c.value.asDouble()));
        else
            EXPECT_EQ(c.value.asDouble(), c.asDouble);
        EXPECT_EQ(c.value.asBool(), c.asBool);
        EXPECT_EQ(c.value.asString(), c.asString);
    }
}

TEST(ValueTest, CopiesAreDeepAndMovesEmptyTheSource) {
    Value original(ValueMap{{"list", ValueVector{1, "two"}}});
    Value copy = original;
    copy.asValueMap()["list"] = 5;
    EXPECT_EQ(original.asValueMap()["list"].asValueVector().size(), 2u);

    const Value moved = std::move(original);
    EXPECT_TRUE(original.isNull());
    EXPECT_EQ(moved.asValueMap().size(), 1u);
}

TEST(ValueTest, TakesAPartOfItself) {
    Value value(ValueMap{{"a", ValueMap{{"b", "text"}}}});
    value = value.asValueMap()["a"];
    value = std::move(value.asValueMap()["b"]);
    EXPECT_EQ(value.asString(), "text");
    Value& self = value;
    value = self;
    value = std::move(self);
    EXPECT_EQ(value.asString(), "text");
}

TEST(ValueTest, DescribesNestedContainers) {
    const Value value(ValueMap{{"list", ValueVector{1, ValueMapIntKey{{7, true}}, Value()}}});
    EXPECT_EQ(value.getDescription(), "\n{\n"
                                      "\tlist: \n"
                                      "\t[\n"
                                      "\t\t0: 1\n"
                                      "\t\t1: \n"
                                      "\t\t{\n"
                                      "\t\t\t7: true\n"
                                      "\t\t}\n"
                                      "\t\t2: \n"
                                      "\t]\n"
                                      "}\n");
}

TEST(ValueTest, ParsesAtMostSevenDecimals) {
    EXPECT_EQ(utils::atof(nullptr), 0.0);
    EXPECT_EQ(utils::atof("12"), 12.0);
    EXPECT_EQ(utils::atof("3.14159265358"), 3.1415926);
    EXPECT_EQ(utils::atof(std::string(300, '1').c_str()), std::stod(std::string(255, '1')));
    // A late point cuts nothing, so the exponent behind it still counts.
    const std::string zeros(249, '0');
    EXPECT_EQ(utils::atof((zeros + "1.0e2").c_str()), 100.0);
}

TEST(DataTest, OwnsItsBytes) {
    const unsigned char bytes[] = {1, 2, 3, 4};
    Data data;
    data.copy(bytes, 4);
    data.copy(data.getBytes() + 1, 3);
    ASSERT_EQ(data.getSize(), 3);
    EXPECT_EQ(data.getBytes()[0], 2);

    Data& self = data;
    data = std::move(self);
    data.adoptBuffer(data.getBytes(), 2);
    EXPECT_EQ(data.getBytes()[1], 3);

    Data other;
    other.copy(bytes, 4);
    other = std::move(data); // the sanitizer reports the old bytes if they leak
    EXPECT_EQ(other.getSize(), 2);
    EXPECT_TRUE(data.isNull());
    other.copy(bytes, -1);
    EXPECT_TRUE(other.isNull());
}
