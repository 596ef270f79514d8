#include "engine/core/Base64.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

const unsigned char* bytesOf(const std::string& text) {
    return reinterpret_cast<const unsigned char*>(text.data());
}

std::string encode(const std::string& bytes) {
    char* out = nullptr;
    const int length = base64Encode(bytesOf(bytes), bytes.size(), &out);
    const std::string text = out;
    EXPECT_EQ(text.size(), static_cast<std::size_t>(length));
    free(out);
    return text;
}

std::string decode(const std::string& text) {
    unsigned char* out = nullptr;
    const int length = base64Decode(bytesOf(text), text.size(), &out);
    const std::string bytes = out ? std::string(out, out + length) : "(null)";
    free(out);
    return bytes;
}

} // namespace

TEST(Base64Test, RoundTrips) {
    const std::pair<std::string, std::string> cases[] = {
        {"", ""},        {"f", "Zg=="},        {"fo", "Zm8="},
        {"foo", "Zm9v"}, {"foob", "Zm9vYg=="}, {std::string("\0\xFF\xFE\xFB", 4), "AP/++w=="},
    };
    for (const auto& [bytes, text] : cases) {
        EXPECT_EQ(encode(bytes), text);
        EXPECT_EQ(decode(text), bytes);
    }
}

TEST(Base64Test, DecodesLooseText) {
    EXPECT_EQ(decode("Zm 9v\r\nYg=="), "foob");
    EXPECT_EQ(decode("Zm9vYg"), "foo") << "an incomplete group without '=' is dropped";
    EXPECT_EQ(decode("Zg==Zm9v"), "f") << "the first '=' ends the text";
    EXPECT_EQ(decode("Zm9vY="), "(null)");
}
