#pragma once

#include <string>

// Keys, nonces and identifiers from the operating system's random source. Any thread.

/// At most 19 bytes, however many are asked for.
std::string randomBytes(int count);

/// 12 letters and digits, without those that look alike (0 O o, 1 I l).
std::string makeRandomKey();

/// A version 4 UUID in lower-case hex digits.
std::string makeUuidV4();
/// The same from the first 16 of these bytes.
std::string makeUuidV4(std::string bytes);
