#include "app/foundation/RandomIds.h"

#include "app/foundation/StringHelpers.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <string_view>
#include <unistd.h>

namespace {

void fillRandom(char* bytes, std::size_t count) {
    if (getentropy(bytes, count) == 0)
        return;
    // Going on would hand out keys that anyone can guess.
    std::perror("No random source");
    std::abort();
}

} // namespace

std::string randomBytes(int count) {
    std::string bytes(static_cast<std::size_t>(std::clamp(count, 0, 19)), '\0');
    fillRandom(bytes.data(), bytes.size());
    return bytes;
}

std::string makeRandomKey() {
    constexpr std::string_view ALPHABET = "23456789ABCDEFGHJKLMNPQRSTUVWXYZabcdefghijkmnpqrstuvwxyz";
    // Bytes above the last whole round of the alphabet are dropped, or its first letters would come more often.
    constexpr unsigned USABLE = 256 / ALPHABET.size() * ALPHABET.size();
    std::string key;
    while (key.size() < 12) {
        for (const unsigned char byte : randomBytes(static_cast<int>(12 - key.size())))
            if (byte < USABLE)
                key += ALPHABET[byte % ALPHABET.size()];
    }
    return key;
}

std::string makeUuidV4() {
    return makeUuidV4(randomBytes(16));
}

std::string makeUuidV4(std::string bytes) {
    bytes.resize(16);
    bytes[6] = static_cast<char>((bytes[6] & 0x0f) | 0x40); // version
    bytes[8] = static_cast<char>((bytes[8] & 0x3f) | 0x80); // variant
    std::string uuid = bytesToHex(bytes);
    for (const std::size_t hyphen : {8, 13, 18, 23})
        uuid.insert(hyphen, 1, '-');
    return uuid;
}
