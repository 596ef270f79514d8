#include "app/account/KeyRecord.h"

#include "app/foundation/Crypto.h"
#include "app/foundation/Md5Hasher.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/ClientKeys.h"

namespace {

constexpr std::size_t KEY_DIGITS = 32;

std::string createKeyRecord(const std::string& key) {
    const std::string digits = bytesToHex(key);
    return digits + md5Hex(digits);
}

} // namespace

std::string readKeyRecord(const std::string& record) {
    const std::string digits = record.substr(0, KEY_DIGITS);
    const bool isRight =
        record.size() >= KEY_RECORD_LENGTH && record.compare(KEY_DIGITS, KEY_DIGITS, md5Hex(digits)) == 0;
    return isRight ? hexToBytes(digits) : std::string();
}

std::string encryptKeyForUser(const std::string& key, const std::string& code) {
    return bytesToHex(EncodeAES(md5Hex(code), createKeyRecord(key)));
}

std::string decryptKeyOfUser(const std::string& encryptedRecord, const std::string& code) {
    const std::string record = DecodeAES(md5Hex(code), hexToBytes(encryptedRecord));
    return record.size() == KEY_RECORD_LENGTH ? readKeyRecord(record) : std::string();
}

std::string encryptKeyForPhone(const std::string& key) {
    return bytesToHex(EncodeRSA(readClientPublicKey(), createKeyRecord(key), 128));
}
