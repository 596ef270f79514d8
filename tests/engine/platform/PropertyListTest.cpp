#include "engine/platform/PropertyList.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

TEST(PropertyListTest, ValuesKeepTheirTypes) {
    const ValueMap inner = {{"deep", Value("text")}};
    const ValueMap written = {{"int", Value(-2147483647 - 1)},
                              {"double", Value(0.1)},
                              {"float", Value(0.1f)},
                              {"whole", Value(3.0)},
                              {"bool", Value(true)},
                              {"none", Value()},
                              {"numbers", Value(ValueMapIntKey{{1, Value(1)}})},
                              {"list", Value(ValueVector{Value(1), Value(), Value(inner), Value(false)})}};
    const Value read = PropertyList::parse(PropertyList::serialize(written));
    const ValueMap& map = read.asValueMap();

    ASSERT_EQ(map.size(), 6u);
    EXPECT_EQ(map.at("int").getType(), Value::Type::INTEGER);
    EXPECT_EQ(map.at("int").asInt(), -2147483647 - 1);
    EXPECT_EQ(map.at("double").asDouble(), 0.1);
    EXPECT_EQ(map.at("float").asFloat(), 0.1f);
    EXPECT_EQ(map.at("whole").getType(), Value::Type::DOUBLE);
    EXPECT_EQ(map.at("bool").getType(), Value::Type::BOOLEAN);
    const ValueVector& list = map.at("list").asValueVector();
    ASSERT_EQ(list.size(), 3u);
    EXPECT_EQ(list[1].asValueMap().at("deep").asString(), "text");
    EXPECT_EQ(list[2].getType(), Value::Type::BOOLEAN);
}

TEST(PropertyListTest, StringsComeBackByteForByte) {
    const std::string texts[] = {"",
                                 " ",
                                 "\n\t ",
                                 "  leading and trailing  ",
                                 "a\r\nb\rc",
                                 "<a b=\"c\">&amp;'</a>]]>",
                                 "\xe6\x97\xa5\xe6\x9c\xac\xf0\x9f\x94\x92",
                                 std::string("zero\0inside", 11),
                                 "control \x01",
                                 "invalid \xff\xfe"};
    for (const std::string& text : texts) {
        const std::string xml = PropertyList::serialize(ValueMap{{"a&b", Value(text)}});
        const Value read = PropertyList::parse(xml, PropertyList::DataElements::AS_STRINGS);
        ASSERT_EQ(read.asValueMap().count("a&b"), 1u) << xml;
        EXPECT_EQ(read.asValueMap().at("a&b").asString(), text) << xml;
    }
}

TEST(PropertyListTest, ReadsFilesOfOtherWriters) {
    const Value read = PropertyList::parse(R"(<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE plist SYSTEM "PropertyList.dtd">
<plist version="1.0"><!-- a comment --><dict>
  <key>date</key><date>2024-01-01T00:00:00Z</date>
  <key>bytes</key><data>AAEC</data>
  <key>large</key><integer>4294967297</integer>
  <key>string</key><string>text</string>
  <key>last</key>
</dict></plist>)");
    ASSERT_EQ(read.asValueMap().size(), 2u);
    EXPECT_EQ(read.asValueMap().at("large").asInt(), 1);
    EXPECT_EQ(read.asValueMap().at("string").asString(), "text");
}

TEST(PropertyListTest, AnythingElseIsNull) {
    std::string deep = "<plist>";
    for (int level = 0; level < 100000; ++level)
        deep += "<array>";
    for (const std::string& text : {std::string(), std::string("text"), std::string("<dict></dict>"),
                                    std::string("<plist><dict><key>a</key>"), std::string("<plist/>"), deep})
        EXPECT_TRUE(PropertyList::parse(text).isNull()) << text.substr(0, 50);
}

} // namespace
