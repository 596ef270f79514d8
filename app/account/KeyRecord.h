#pragma once

#include <cstddef>
#include <string>

// The account's stream key, 16 bytes, on its way to a phone: as a record of its hexadecimal digits and their MD5 sum,
// encrypted for whom it is meant. Encrypted records are hexadecimal too. Main thread only.

constexpr std::size_t KEY_RECORD_LENGTH = 64;

/// The key at the start of a record. Empty unless its sum is right.
std::string readKeyRecord(const std::string& record);

/// For a user, who opens it with a security code.
std::string encryptKeyForUser(const std::string& key, const std::string& code);
/// Empty for a wrong code.
std::string decryptKeyOfUser(const std::string& encryptedRecord, const std::string& code);

/// For this phone alone. Empty when that has no key pair.
std::string encryptKeyForPhone(const std::string& key);
