#include "app/foundation/JsonHelpers.h"

#include <gtest/gtest.h>

TEST(JsonHelpers, WritesCompactTextInOrderOfNames) {
    MYJson::Value value;
    value["b"] = "caf\xc3\xa9 \"1\"/2";
    value["a"][0] = 1;
    value["a"][1] = 0.5;
    value["a"][2] = MYJson::Value(MYJson::objectValue);
    value["c"] = true;
    EXPECT_EQ(jsonToString(value), "{\"a\":[1,0.5,{}],\"b\":\"caf\\u00e9 \\\"1\\\"/2\",\"c\":true}\n");
    EXPECT_EQ(jsonToString(MYJson::Value()), "null\n");
}

TEST(JsonHelpers, ReadsAnyTextWithoutThrowing) {
    const std::pair<std::string, std::string> cases[] = {
        {"", "null\n"},
        {"{a", "{}\n"},
        {"{\"a\":1,", "{}\n"},
        {"[1,", "[]\n"},
        {"[1,]", "[]\n"},
        {"\"open", "null\n"},
        {"/* note */ {\"a\": 1} // end", "{\"a\":1}\n"},
        {"12", "12\n"},
        {std::string("{\"a\":1}\0rest", 12), "{\"a\":1}\n"},
        {std::string(100000, '['), "[]\n"},
        {"{\"a\":" + std::string(2000, '['), "{}\n"},
    };
    for (const auto& [text, result] : cases)
        EXPECT_EQ(jsonToString(stringToJson(text)), result) << text.substr(0, 40);
}

TEST(JsonHelpers, ReadersTakeWhatConvertsAndNothingElse) {
    const struct {
        const char* json;
        int asInt;
        unsigned asUint;
        long long asInt64;
        const char* asText;
    } cases[] = {
        {"5", 5, 5, 5, "5"},
        {"-5", -5, 0, -5, "-5"},
        {"true", 1, 1, 1, "true"},
        {"7.9", 7, 7, 7, "7.9000000000000004"},
        {"3000000000", -1294967296, 3000000000u, 3000000000, "3000000000"},
        {"4294967296", 0, 0, 4294967296, "4294967296"},
        {"18446744073709551615", 0, 0, 0, "18446744073709551615"},
        {"1e300", 0, 0, 0, "1.0000000000000001e+300"},
        {"\"5\"", 0, 0, 0, "5"},
        {"null", 0, 0, 0, ""},
        {"[1]", 0, 0, 0, ""},
        {"{\"m\":1}", 0, 0, 0, ""},
    };
    for (const auto& each : cases) {
        const MYJson::Value object = stringToJson("{\"x\":" + std::string(each.json) + "}");
        EXPECT_EQ(jsonInt(object, "x"), each.asInt) << each.json;
        EXPECT_EQ(jsonUint(object, "x"), each.asUint) << each.json;
        EXPECT_EQ(jsonInt64(object, "x"), each.asInt64) << each.json;
        EXPECT_EQ(jsonText(object, "x"), each.asText) << each.json;
    }
}

TEST(JsonHelpers, MembersAndElementsOfAnythingElseAreNull) {
    const MYJson::Value value = stringToJson("{\"list\":[{\"id\":9}],\"text\":\"t\"}");
    EXPECT_EQ(jsonInt(jsonElement(jsonMember(value, "list"), 0), "id"), 9);
    EXPECT_TRUE(jsonElement(jsonMember(value, "list"), 1).isNull());
    EXPECT_TRUE(jsonElement(value, 0).isNull());
    EXPECT_TRUE(jsonMember(jsonMember(value, "list"), "id").isNull());
    EXPECT_TRUE(jsonMember(jsonMember(value, "text"), "id").isNull());
}
