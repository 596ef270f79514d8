#include "app/foundation/Crypto.h"

#include "app/foundation/StringHelpers.h"

#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <iterator>
#include <sys/stat.h>

namespace {

// A 1024-bit pair made for these tests, in the forms that peers and OpenSSL's tools write.
const std::string PRIVATE_KEY = R"(-----BEGIN RSA PRIVATE KEY-----
MIICXQIBAAKBgQDKZb+ahrpFlJ+7mjiphIQHIf5B+gsfB7g9z4qdyw8zZ7xQWfuG
vnwKHMmyab5ukL7hfgWZcCeKFBra8hXFsAhyl3FTGgsSs5iCElM829UVLtxfPcpa
AWEymM/v45g0eNSsurOOCo5m0QCLmlQ1lj8Y69kI4xMBE5Ol/vo9bKxs3wIDAQAB
AoGBAKsRFMEm3omw9NE7qGie+HiO4rgg/wVbIP4dTKvR1Sc9pozDgTSCC5UAf/ms
JqiM7sjoGxN1F/Y8x/YGZyCPiJLRY7MC6iFDcMQpxtEQZnlzqQ7KKrdhCwHo6mYd
I7/qOgUQrpn9Jl1XHenB+e6tZ8qsJW+4CsKB5+qLl05S0eQBAkEA5Gs3/7bwUhlh
jk549lSB6EwoiDxXUXK7rxUqvNfQjaE8274DCYcfF1ze7lffiydYTRVHosp49c4e
2NR/aMbKUQJBAOLWKzFD2NDsYjRm/SvKLf9EoUAC1mnR6GbJ7vhEnmtNiwiS2aC/
38Tmqk5ad0j0l0QuQXwOlV40PbRpD5q+yC8CQHdyNgtrv8o+6YwALzMpR/GQ+dUc
MNEvvUO2Pu4XsUCO44NJns75sOGHuDBNFWHwRjWw/g/77zsi+XCL1sCUy7ECQQC8
XKYPSczAaJp/80mmVERv5fiU5AZSZxk6SdMj3C9E4WZjnzYSk2Jo6jZfzCWjsl/u
IQ8FykJksLLQnjF0CZrHAkAdNEvrx7n+H/Zt3goyyqOpqSF0VV+rdzMJKq1Kqfz1
xX31uYc+ehzShJMqtE/u1M54zE2mWWq1nKgLuntoxXr9
-----END RSA PRIVATE KEY-----
)";
const std::string PRIVATE_KEY_PKCS8 = R"(-----BEGIN PRIVATE KEY-----
MIICdwIBADANBgkqhkiG9w0BAQEFAASCAmEwggJdAgEAAoGBAMplv5qGukWUn7ua
OKmEhAch/kH6Cx8HuD3Pip3LDzNnvFBZ+4a+fAocybJpvm6QvuF+BZlwJ4oUGtry
FcWwCHKXcVMaCxKzmIISUzzb1RUu3F89yloBYTKYz+/jmDR41Ky6s44KjmbRAIua
VDWWPxjr2QjjEwETk6X++j1srGzfAgMBAAECgYEAqxEUwSbeibD00TuoaJ74eI7i
uCD/BVsg/h1Mq9HVJz2mjMOBNIILlQB/+awmqIzuyOgbE3UX9jzH9gZnII+IktFj
swLqIUNwxCnG0RBmeXOpDsoqt2ELAejqZh0jv+o6BRCumf0mXVcd6cH57q1nyqwl
b7gKwoHn6ouXTlLR5AECQQDkazf/tvBSGWGOTnj2VIHoTCiIPFdRcruvFSq819CN
oTzbvgMJhx8XXN7uV9+LJ1hNFUeiynj1zh7Y1H9oxspRAkEA4tYrMUPY0OxiNGb9
K8ot/0ShQALWadHoZsnu+ESea02LCJLZoL/fxOaqTlp3SPSXRC5BfA6VXjQ9tGkP
mr7ILwJAd3I2C2u/yj7pjAAvMylH8ZD51Rww0S+9Q7Y+7hexQI7jg0mezvmw4Ye4
ME0VYfBGNbD+D/vvOyL5cIvWwJTLsQJBALxcpg9JzMBomn/zSaZURG/l+JTkBlJn
GTpJ0yPcL0ThZmOfNhKTYmjqNl/MJaOyX+4hDwXKQmSwstCeMXQJmscCQB00S+vH
uf4f9m3eCjLKo6mpIXRVX6t3MwkqrUqp/PXFffW5hz56HNKEkyq0T+7UznjMTaZZ
arWcqAu6e2jFev0=
-----END PRIVATE KEY-----
)";
const std::string PUBLIC_KEY = R"(-----BEGIN PUBLIC KEY-----
MIGfMA0GCSqGSIb3DQEBAQUAA4GNADCBiQKBgQDKZb+ahrpFlJ+7mjiphIQHIf5B
+gsfB7g9z4qdyw8zZ7xQWfuGvnwKHMmyab5ukL7hfgWZcCeKFBra8hXFsAhyl3FT
GgsSs5iCElM829UVLtxfPcpaAWEymM/v45g0eNSsurOOCo5m0QCLmlQ1lj8Y69kI
4xMBE5Ol/vo9bKxs3wIDAQAB
-----END PUBLIC KEY-----
)";
const std::string PUBLIC_KEY_PKCS1 = R"(-----BEGIN RSA PUBLIC KEY-----
MIGJAoGBAMplv5qGukWUn7uaOKmEhAch/kH6Cx8HuD3Pip3LDzNnvFBZ+4a+fAoc
ybJpvm6QvuF+BZlwJ4oUGtryFcWwCHKXcVMaCxKzmIISUzzb1RUu3F89yloBYTKY
z+/jmDR41Ky6s44KjmbRAIuaVDWWPxjr2QjjEwETk6X++j1srGzfAgMBAAE=
-----END RSA PUBLIC KEY-----
)";
const std::string PUBLIC_KEY2048 = R"(-----BEGIN PUBLIC KEY-----
MIIBIjANBgkqhkiG9w0BAQEFAAOCAQ8AMIIBCgKCAQEAu+NInmgzHgOa+2k1QYb+
mr92JVWgtlBOBvgbRtRfuYCSzV4nNvjBCEhbC6iiiNoAhxD2VMuI1H4BuyZQGT6Y
dH0XzMpD2lvvjA5XsfGQ6ATU/R2GR3agcJ2n0dY9mDfHb6Y+rCaE13Bsz5K/IZ1c
w78PndYSYohiqw9MjNJhelPz1zkt+JUqo+y+k/DjSr0U8VjzylpurWh1CB+N6TJ9
5tq2kQz1akjID29fPFqf/GUz0NdBPfcT5RB6y1zKIMP6XyP3K1zrQpxsRaEv9OYA
dUynZ47CC8emnFTC2cWW+EA5BiwhbGn/j8VR8m2eJ5Dg/GWUeyh+2veWacM5wXuc
IQIDAQAB
-----END PUBLIC KEY-----
)";

const std::string AES_KEY = hexToBytes("000102030405060708090a0b0c0d0e0f");

std::string zeros(std::size_t count) {
    return std::string(count, '\0');
}

TEST(CryptoRsa, EncryptsWithoutAnyPaddingScheme) {
    // Computed as text^65537 mod n with Python's integers.
    const std::string expected = "9af402e9130c583a4ff719b3cada1a8394c4c56e8ca4b34252e51bf3bb577da5"
                                 "5a6cce7c4ec0826e91f0b3e598d93ecd4b9f0794a5e76179a5434758ea1625bf"
                                 "39fff7439321d0f0583800f5862cf2babb8b3fe69d3bfd922fa9f7bcd4e23590"
                                 "0c6ace2ae2722632128272d33631a4eb86daf005a77a48be1151827d0de8e1a9";
    const std::string text = "{\"name\":\"front door\"}";
    const std::string cipher = EncodeRSA(PUBLIC_KEY, text, 128);
    EXPECT_EQ(bytesToHex(cipher), expected);
    EXPECT_EQ(DecodeRSA(PRIVATE_KEY, cipher, 128), text + zeros(128 - text.size()));
    EXPECT_EQ(DecodeRSA(PRIVATE_KEY_PKCS8, cipher, 128), DecodeRSA(PRIVATE_KEY, cipher, 128));
}

TEST(CryptoRsa, CutsTextsIntoBlocks) {
    for (const std::size_t size : {1, 127, 128, 129, 256, 300}) {
        const std::string text(size, 'x');
        const std::string cipher = EncodeRSA(PUBLIC_KEY, text, 128);
        const std::size_t whole = (size + 127) / 128 * 128;
        EXPECT_EQ(cipher.size(), whole);
        EXPECT_EQ(DecodeRSA(PRIVATE_KEY, cipher, 128), text + zeros(whole - size));
    }
    EXPECT_EQ(DecodeRSA(PRIVATE_KEY, EncodeRSA(PUBLIC_KEY, "abc", 2), 128), "ab" + zeros(126) + "c" + zeros(127));
    EXPECT_EQ(EncodeRSA(PUBLIC_KEY, "", 128), "");
    EXPECT_EQ(DecodeRSA(PRIVATE_KEY, "", 128), zeros(128));
}

TEST(CryptoRsa, GivesNothingWhenOneBlockFails) {
    // A block of 0xff bytes is above every modulus.
    const std::string data = std::string(128, 'a') + std::string(128, '\xff') + std::string(128, 'b');
    testing::internal::CaptureStderr();
    EXPECT_EQ(EncodeRSA(PUBLIC_KEY, data, 128), "");
    EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::StartsWith("Error encrypting message: error:"));

    const std::string good = EncodeRSA(PUBLIC_KEY, "a", 128);
    EXPECT_EQ(DecodeRSA(PRIVATE_KEY, std::string(128, '\xff') + good, 128), "a" + zeros(127));
}

TEST(CryptoRsa, RefusesUnusableKeysAndPieces) {
    testing::internal::CaptureStderr();
    for (const std::string& key : {std::string(), std::string("no key"), PUBLIC_KEY_PKCS1, PRIVATE_KEY})
        EXPECT_EQ(EncodeRSA(key, "text", 128), "") << key;
    EXPECT_EQ(DecodeRSA(PUBLIC_KEY, zeros(128), 128), "");
    EXPECT_EQ(EncodeRSABlock(PUBLIC_KEY, nullptr, 128), "");
    for (const int blockSize : {-1, 0, 129}) {
        EXPECT_EQ(EncodeRSA(PUBLIC_KEY, "text", blockSize), "");
        EXPECT_EQ(DecodeRSA(PRIVATE_KEY, zeros(128), blockSize), "");
    }
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "");

    testing::internal::CaptureStderr();
    EXPECT_EQ(EncodeRSA(PUBLIC_KEY2048, std::string(129, 'x'), 128), "");
    const std::string messages = testing::internal::GetCapturedStderr();
    EXPECT_EQ(std::count(messages.begin(), messages.end(), '\n'), 2) << messages;
}

// The CBC examples of NIST SP 800-38A, F.2.
TEST(CryptoAes, MatchesThePublishedCbcExamples) {
    const std::string plain = hexToBytes("6bc1bee22e409f96e93d7e117393172aae2d8a571e03ac9c9eb76fac45af8e51"
                                         "30c81c46a35ce411e5fbc1191a0a52eff69f2445df4f9b17ad2b417be66c3710");
    const struct {
        const char* key;
        const char* cipher;
    } examples[] = {
        {"2b7e151628aed2a6abf7158809cf4f3c", "7649abac8119b246cee98e9b12e9197d5086cb9b507219ee95db113a917678b2"
                                             "73bed6b8e3c1743b7116e69e222295163ff1caa1681fac09120eca307586e1a7"},
        {"8e73b0f7da0e6452c810f32b809079e562f8ead2522c6b7b",
         "4f021db243bc633d7178183a9fa071e8b4d9ada9ad7dedf4e5e738763f69145a"
         "571b242012fb7ae07fa9baac3df102e008b0e27988598881d920a9e64f5615cd"},
        {"603deb1015ca71be2b73aef0857d77811f352c073b6108d72d9810a30914dff4",
         "f58c4c04d6e5f1ba779eabfb5f7bfbd69cfc4e967edb808d679f777bc6702c7d"
         "39f23369a9d9bacfa530e26304231461b2eb05e2c39be9fcda6c19078c6a9d1b"},
    };
    for (const auto& example : examples) {
        const std::string key = hexToBytes(example.key);
        std::string encodeIv = hexToBytes("000102030405060708090a0b0c0d0e0f");
        std::string decodeIv = encodeIv;
        auto* encodeChain = reinterpret_cast<unsigned char*>(encodeIv.data());
        auto* decodeChain = reinterpret_cast<unsigned char*>(decodeIv.data());
        // In two calls: the chain has to go on where the first one ended.
        std::string cipher = EncodeAESBuffer(key, plain.substr(0, 16), encodeChain);
        cipher += EncodeAESBuffer(key, plain.substr(16), encodeChain);
        EXPECT_EQ(bytesToHex(cipher), example.cipher);
        std::string text = DecodeAESBuffer(key, cipher.substr(0, 32), decodeChain);
        text += DecodeAESBuffer(key, cipher.substr(32), decodeChain);
        EXPECT_EQ(text, plain);
        EXPECT_EQ(encodeIv, cipher.substr(48));
        EXPECT_EQ(decodeIv, encodeIv);
    }
}

TEST(CryptoAes, PadsTextsAndStartsFromAZeroIv) {
    // Made with: openssl enc -aes-128-cbc -iv 0
    const std::string shortCipher = "d23406aa00096f38c53db0b9d1d7dc1d";
    const std::string wholeCipher = "735bad7c3d6bd1254ace74ae2c169dd611c25d3de0bb366d3194587a39bc66e4";
    EXPECT_EQ(bytesToHex(EncodeAES(AES_KEY, "front door")), shortCipher);
    EXPECT_EQ(bytesToHex(EncodeAES(AES_KEY, "sixteen letters!")), wholeCipher);
    EXPECT_EQ(bytesToHex(EncodeAES(AES_KEY, "sixteen letters!", 0)), wholeCipher.substr(0, 32));
    EXPECT_EQ(DecodeAES(AES_KEY, hexToBytes(shortCipher)), "front door");
    EXPECT_EQ(DecodeAES(AES_KEY, hexToBytes(wholeCipher)), "sixteen letters!");
    EXPECT_EQ(DecodeAES(AES_KEY, EncodeAES(AES_KEY, "")), "");
}

TEST(CryptoAes, ReadsPaddingFromTheLastByteAlone) {
    const std::string first = "sixteen letters!";
    const struct {
        char lastByte;
        std::size_t kept;
    } cases[] = {{0, 16}, {1, 15}, {15, 1}, {16, 0}, {17, 0}, {'\xff', 0}};
    for (const auto& [lastByte, kept] : cases) {
        const std::string last = std::string(15, 'x') + lastByte;
        const std::string cipher = EncodeAES(AES_KEY, first + last, 0);
        EXPECT_EQ(DecodeAES(AES_KEY, cipher), first + last.substr(0, kept)) << int{lastByte};
        EXPECT_EQ(DecodeAES(AES_KEY, cipher + "rest", 0), first + last);
    }
}

TEST(CryptoAes, FillsTheLastMediaBlockWithZeros) {
    const std::string data = "twenty bytes of data";
    unsigned char iv[16] = {1, 2, 3};
    const std::string cipher = EncodeAESBuffer(AES_KEY, data, iv);
    ASSERT_EQ(cipher.size(), 32u);
    unsigned char decodeIv[16] = {1, 2, 3};
    EXPECT_EQ(DecodeAESBuffer(AES_KEY, cipher, decodeIv), data + zeros(12));
    unsigned char shortIv[16] = {1, 2, 3};
    EXPECT_EQ(DecodeAESBuffer(AES_KEY, cipher.substr(0, 20), shortIv), data.substr(0, 16));
    EXPECT_EQ(std::string(shortIv, shortIv + 16), cipher.substr(0, 16));
}

TEST(CryptoAes, RefusesKeysOfOtherLengthsAndShortInput) {
    unsigned char iv[16] = {7};
    for (const std::size_t size : {0, 15, 17, 33}) {
        const std::string key(size, 'k');
        EXPECT_EQ(EncodeAES(key, "text"), "");
        EXPECT_EQ(DecodeAES(key, zeros(16)), "");
        EXPECT_EQ(EncodeAESBuffer(key, "text", iv), "");
        EXPECT_EQ(DecodeAESBuffer(key, zeros(16), iv), "");
    }
    EXPECT_EQ(DecodeAES(AES_KEY, zeros(15)), "");
    EXPECT_EQ(EncodeAESBuffer(AES_KEY, "", iv), "");
    EXPECT_EQ(iv[0], 7);
}

class CryptoKeyFiles : public testing::Test {
protected:
    CryptoKeyFiles() {
        std::string name = testing::TempDir() + "keys.XXXXXX";
        m_folder = mkdtemp(name.data());
    }
    ~CryptoKeyFiles() override { std::filesystem::remove_all(m_folder); }

    static std::string read(const std::string& path) {
        std::ifstream file(path);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    std::string m_folder;
};

TEST_F(CryptoKeyFiles, HoldAWorkingPairThatOnlyTheOwnerReads) {
    const std::string privatePath = m_folder + "/privateKey.pem";
    const std::string publicPath = m_folder + "/publiceKey.pem";
    ASSERT_EQ(generateRSAKeyPair(privatePath, publicPath), 1);
    const std::string privateKey = read(privatePath);
    EXPECT_THAT(privateKey, testing::StartsWith("-----BEGIN RSA PRIVATE KEY-----\nMII"));
    EXPECT_THAT(read(publicPath), testing::StartsWith("-----BEGIN PUBLIC KEY-----\nMIGf"));
    EXPECT_EQ(DecodeRSA(privateKey, EncodeRSA(read(publicPath), "secret", 128), 128), "secret" + zeros(122));
    struct stat info {};
    ASSERT_EQ(stat(privatePath.c_str(), &info), 0);
    EXPECT_EQ(info.st_mode & 0777, 0600u);
}

TEST_F(CryptoKeyFiles, LeaveNothingBehindWhenOneCannotBeWritten) {
    EXPECT_EQ(generateRSAKeyPair(m_folder + "/private.pem", m_folder + "/missing/public.pem"), 0);
    EXPECT_EQ(generateRSAKeyPair(m_folder + "/missing/private.pem", m_folder + "/public.pem"), 0);
    EXPECT_TRUE(std::filesystem::is_empty(m_folder));
}

TEST_F(CryptoKeyFiles, KeepAnOldPairUntilBothNewOnesAreWritten) {
    const std::string privatePath = m_folder + "/private.pem";
    const std::string publicPath = m_folder + "/public.pem";
    ASSERT_EQ(generateRSAKeyPair(privatePath, publicPath), 1);
    const std::string oldPrivate = read(privatePath);
    const std::string oldPublic = read(publicPath);

    EXPECT_EQ(generateRSAKeyPair(privatePath, m_folder + "/missing/public.pem"), 0);
    EXPECT_EQ(generateRSAKeyPair(m_folder + "/missing/private.pem", publicPath), 0);
    EXPECT_EQ(read(privatePath), oldPrivate);
    EXPECT_EQ(read(publicPath), oldPublic);

    ASSERT_EQ(generateRSAKeyPair(privatePath, publicPath), 1);
    EXPECT_NE(read(publicPath), oldPublic);
    EXPECT_EQ(DecodeRSA(read(privatePath), EncodeRSA(read(publicPath), "new", 128), 128), "new" + zeros(125));
    const std::filesystem::directory_iterator files(m_folder);
    EXPECT_EQ(std::distance(begin(files), end(files)), 2); // nothing temporary is left
}

} // namespace
