#include "app/foundation/StringHelpers.h"

#include <gtest/gtest.h>

using Parts = std::vector<std::string>;

TEST(StringHelpers, SplitKeepsEmptyParts) {
    EXPECT_EQ(splitString("a,,b", ","), (Parts{"a", "", "b"}));
    EXPECT_EQ(splitString("a,b,", ","), (Parts{"a", "b", ""}));
    EXPECT_EQ(splitString("a::b:c", "::"), (Parts{"a", "b:c"}));
    EXPECT_EQ(splitString("", ","), Parts{""});
    EXPECT_EQ(splitString("a,b", ""), Parts{"a,b"});
}

TEST(StringHelpers, TrimTakesBlanksOnly) {
    EXPECT_EQ(trimSpaces("  a b  "), "a b");
    EXPECT_EQ(trimSpaces("\ta\n"), "\ta\n");
    EXPECT_EQ(trimSpaces("   "), "");
}

TEST(StringHelpers, ReplaceAllLeavesNoOccurrenceAndAlwaysEnds) {
    const struct {
        const char *text, *pattern, *replacement, *result;
    } cases[] = {
        {"xxx of xxx", "xxx", "3", "3 of 3"},
        {"aab", "ab", "b", "b"}, // the replacement forms a new occurrence
        {"aaabbb", "ab", "", ""},
        {"key: [P], again [P]", "[P]", "a[P]b", "key: a[P]b, again a[P]b"},
        {"text", "", "x", "text"},
        {"text", "none", "x", "text"},
    };
    for (const auto& each : cases)
        EXPECT_EQ(replaceAll(each.text, each.pattern, each.replacement), each.result);
}

TEST(StringHelpers, FindIgnoresCase) {
    EXPECT_TRUE(findIgnoreCase("Front Door", "t dOOR"));
    EXPECT_TRUE(findIgnoreCase("", ""));
    EXPECT_FALSE(findIgnoreCase("Front Door", "doors"));
}

TEST(StringHelpers, FormatsNumbers) {
    EXPECT_EQ(intToString(7, 2), "07");
    EXPECT_EQ(intToString(7, 0), "7");
    EXPECT_EQ(uintToString(4294967295u, 2), "4294967295");
    EXPECT_EQ(int64ToString(-9000000000), "-9000000000");
    EXPECT_EQ(zeroPad2(0), "00");
    EXPECT_EQ(zeroPad2(10), "10");
    EXPECT_EQ(zeroPad2(-3), "-3");
    EXPECT_EQ(floatToString(2, 1.005f), "1.00");
    EXPECT_EQ(floatToString(0, -0.5f), "-0.500000");
    EXPECT_EQ(floatToString(2, 3.4028235e38f), "340282346638528859811704183484516925440.00");
}

TEST(StringHelpers, HexAndBigEndianBytes) {
    EXPECT_EQ(bytesToHex(std::string("\x00\x7f\xff", 3)), "007fff");
    EXPECT_EQ(hexToBytes("007FfF"), std::string("\x00\x7f\xff", 3));
    EXPECT_EQ(hexToBytes("abc"), "\xab\x0c");
    EXPECT_EQ(hexToBytes("0g"), "");
    EXPECT_EQ(int32ToBigEndian(16909060), "\x01\x02\x03\x04");
    EXPECT_EQ(int32ToBigEndian(-1), "\xff\xff\xff\xff");
}

TEST(StringHelpers, Addresses) {
    for (const char* address : {"10.1.2.3", "172.16.0.9", "192.168.1.1"})
        EXPECT_TRUE(isPrivateIPv4(address)) << address;
    for (const char* address : {"172.20.0.1", "10.1.2", "010.1.2.3", "192.16.1.1", ""})
        EXPECT_FALSE(isPrivateIPv4(address)) << address;
    EXPECT_EQ(stripLastDotPart("192.168.1.20"), "192.168.1");
    EXPECT_EQ(stripLastDotPart("localhost"), "");
}
