#include "app/foundation/RandomIds.h"

#include <algorithm>
#include <cctype>
#include <cstring>
#include <gtest/gtest.h>
#include <map>
#include <sys/syscall.h>
#include <unistd.h>

namespace {

// What the system's random source gives next; with nothing set, real random bytes.
std::string g_script;

} // namespace

// Stands in front of the C library's function in this program.
extern "C" int getentropy(void* buffer, size_t length) {
    if (g_script.empty())
        return syscall(SYS_getrandom, buffer, length, 0) == static_cast<long>(length) ? 0 : -1;
    g_script.resize(std::max(g_script.size(), length), '\0');
    g_script.copy(static_cast<char*>(buffer), length);
    g_script.erase(0, length);
    return 0;
}

TEST(RandomIds, BytesComeFromTheSystemAndAreCapped) {
    g_script = "0123456789abcdef0123456789abcdef";
    EXPECT_EQ(randomBytes(16), "0123456789abcdef");
    EXPECT_EQ(randomBytes(40).size(), 19u);
    EXPECT_EQ(randomBytes(0), "");
    EXPECT_EQ(randomBytes(-1), "");
}

TEST(RandomIds, KeyUsesEachOfItsCharactersEquallyOften) {
    std::string all;
    for (int byte = 0; byte < 256; ++byte)
        all += static_cast<char>(byte);
    g_script = all + all + all; // 672 usable bytes: 56 keys, every character 12 times
    std::map<char, int> counts;
    for (int i = 0; i < 56; ++i) {
        const std::string key = makeRandomKey();
        ASSERT_EQ(key.size(), 12u);
        for (const char c : key)
            ++counts[c];
    }
    EXPECT_EQ(counts.size(), 56u);
    for (const auto& [character, count] : counts) {
        EXPECT_EQ(count, 12) << character;
        EXPECT_TRUE(std::isalnum(character) && !std::strchr("01IOlo", character)) << character;
    }
}

TEST(RandomIds, UuidHasVersion4) {
    g_script = std::string("\x00\x11\x22\x33\x44\x55\xf6\x77\xf8\x99\xaa\xbb\xcc\xdd\xee\xff", 16);
    EXPECT_EQ(makeUuidV4(), "00112233-4455-4677-b899-aabbccddeeff");
    EXPECT_NE(makeUuidV4(), makeUuidV4());
}
