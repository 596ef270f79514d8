#include "app/foundation/Crypto.h"

#include "app/foundation/LinuxLock.h"
#include "engine/platform/WholeFile.h"

#include <algorithm>
#include <cerrno>
#include <climits>
#include <cstdio>
#include <cstring>
#include <memory>
#include <mutex>
#include <unistd.h>

#include <openssl/err.h>
#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/rsa.h>

namespace {

constexpr std::size_t RSA_BLOCK_SIZE = 128;
constexpr std::size_t AES_BLOCK_SIZE = 16;

template <auto Free>
struct Deleter {
    template <typename T>
    void operator()(T* object) const {
        Free(object);
    }
};

using Bio = std::unique_ptr<BIO, Deleter<BIO_free>>;
using Key = std::unique_ptr<EVP_PKEY, Deleter<EVP_PKEY_free>>;
using KeyContext = std::unique_ptr<EVP_PKEY_CTX, Deleter<EVP_PKEY_CTX_free>>;
using CipherContext = std::unique_ptr<EVP_CIPHER_CTX, Deleter<EVP_CIPHER_CTX_free>>;

/// Keeps our errors out of the thread's OpenSSL queue, where a TLS connection would take them for its own.
struct ErrorScope {
    ErrorScope() { ERR_clear_error(); }
    ~ErrorScope() { ERR_clear_error(); }
};

// ---- RSA

enum class RsaSide { PUBLIC, PRIVATE };

/// One RSA block operation runs at a time in the whole process.
LinuxLock g_rsaLock;

/// Without it OpenSSL asks for the pass phrase of an encrypted key on the terminal.
int refusePassPhrase(char*, int, int, void*) {
    return -1;
}

/// Takes SubjectPublicKeyInfo only; PEM_read_bio_PUBKEY would accept a PKCS#1 block too.
EVP_PKEY* readPublicKey(BIO* reader) {
    unsigned char* bytes = nullptr;
    long size = 0;
    if (!PEM_bytes_read_bio(&bytes, &size, nullptr, PEM_STRING_PUBLIC, reader, refusePassPhrase, nullptr))
        return nullptr;
    const unsigned char* at = bytes;
    EVP_PKEY* key = d2i_PUBKEY(nullptr, &at, size);
    OPENSSL_free(bytes);
    return key;
}

Key readRsaKey(std::string_view pem, RsaSide side) {
    pem = pem.substr(0, pem.find('\0'));
    if (pem.empty() || pem.size() > INT_MAX)
        return nullptr;
    const Bio reader(BIO_new_mem_buf(pem.data(), static_cast<int>(pem.size())));
    if (!reader)
        return nullptr;
    Key key(side == RsaSide::PUBLIC ? readPublicKey(reader.get())
                                    : PEM_read_bio_PrivateKey(reader.get(), nullptr, refusePassPhrase, nullptr));
    return key && EVP_PKEY_is_a(key.get(), "RSA") ? std::move(key) : nullptr;
}

std::string runRsaBlock(EVP_PKEY* key, RsaSide side, const char* block, std::size_t length) {
    const bool encrypt = side == RsaSide::PUBLIC;
    const auto* in = reinterpret_cast<const unsigned char*>(block);
    std::size_t size = static_cast<std::size_t>(EVP_PKEY_get_size(key));
    std::string result(size, '\0');
    auto* out = reinterpret_cast<unsigned char*>(result.data());

    const KeyContext context(EVP_PKEY_CTX_new(key, nullptr));
    const bool done = context &&
                      (encrypt ? EVP_PKEY_encrypt_init(context.get()) : EVP_PKEY_decrypt_init(context.get())) > 0 &&
                      EVP_PKEY_CTX_set_rsa_padding(context.get(), RSA_NO_PADDING) > 0 &&
                      (encrypt ? EVP_PKEY_encrypt(context.get(), out, &size, in, length)
                               : EVP_PKEY_decrypt(context.get(), out, &size, in, length)) > 0;
    if (!done) {
        char message[130];
        ERR_error_string_n(ERR_get_error(), message, sizeof message);
        std::fprintf(stderr, "Error %s message: %s\n", encrypt ? "encrypting" : "decrypting", message);
        return {};
    }
    result.resize(size);
    return result;
}

std::string runSingleRsaBlock(std::string_view pem, RsaSide side, const char* block, int length) {
    if (!block || length < 0 || pem.empty())
        return {};
    const std::lock_guard guard(g_rsaLock);
    const ErrorScope errors;
    const Key key = readRsaKey(pem, side);
    return key ? runRsaBlock(key.get(), side, block, static_cast<std::size_t>(length)) : std::string();
}

/// Gives `data` to `run` in blocks of 128 bytes, each holding up to `pieceSize` bytes and then zeros.
/// Empty data makes one block.
template <typename Run>
void forEachRsaBlock(std::string_view data, std::size_t pieceSize, Run run) {
    do {
        char block[RSA_BLOCK_SIZE] = {};
        const std::string_view piece = data.substr(0, pieceSize);
        std::copy(piece.begin(), piece.end(), block);
        data.remove_prefix(piece.size());
        run(block);
    } while (!data.empty());
}

bool isPieceSize(int blockSize) {
    return blockSize > 0 && blockSize <= static_cast<int>(RSA_BLOCK_SIZE);
}

// ---- AES

const EVP_CIPHER* aesCbcFor(std::string_view key) {
    // Fetched once: looking a cipher up costs as much as encrypting a small packet.
    static const EVP_CIPHER* const aes128 = EVP_CIPHER_fetch(nullptr, "AES-128-CBC", nullptr);
    static const EVP_CIPHER* const aes192 = EVP_CIPHER_fetch(nullptr, "AES-192-CBC", nullptr);
    static const EVP_CIPHER* const aes256 = EVP_CIPHER_fetch(nullptr, "AES-256-CBC", nullptr);
    switch (key.size()) {
    case 16:
        return aes128;
    case 24:
        return aes192;
    case 32:
        return aes256;
    default:
        return nullptr;
    }
}

enum class AesDirection { DECRYPT = 0, ENCRYPT = 1 };

/// Runs CBC over whole blocks in place. False, with `data` in an unknown state, when the key is refused.
bool runAes(std::string_view key, const unsigned char* iv, AesDirection direction, std::string& data) {
    const EVP_CIPHER* cipher = aesCbcFor(key);
    if (!cipher || data.size() > INT_MAX)
        return false;
    const CipherContext context(EVP_CIPHER_CTX_new());
    auto* bytes = reinterpret_cast<unsigned char*>(data.data());
    int written = 0;
    return context &&
           EVP_CipherInit_ex2(context.get(), cipher, reinterpret_cast<const unsigned char*>(key.data()), iv,
                              static_cast<int>(direction), nullptr) > 0 &&
           EVP_CIPHER_CTX_set_padding(context.get(), 0) > 0 &&
           EVP_CipherUpdate(context.get(), bytes, &written, bytes, static_cast<int>(data.size())) > 0;
}

constexpr unsigned char ZERO_IV[AES_BLOCK_SIZE] = {};

std::string_view wholeBlocks(std::string_view data) {
    return data.substr(0, data.size() / AES_BLOCK_SIZE * AES_BLOCK_SIZE);
}

/// `data` followed by `count` bytes of value `fill`, in one allocation.
std::string padded(std::string_view data, std::size_t count, char fill) {
    std::string result;
    result.reserve(data.size() + count);
    result.append(data).append(count, fill);
    return result;
}

std::string_view contents(const Bio& memory) {
    char* bytes = nullptr;
    const long size = BIO_get_mem_data(memory.get(), &bytes);
    return {bytes, static_cast<std::size_t>(size)};
}

} // namespace

std::string EncodeRSABlock(std::string_view publicKey, const char* block, int length) {
    return runSingleRsaBlock(publicKey, RsaSide::PUBLIC, block, length);
}

std::string DecodeRSABlock(std::string_view privateKey, const char* block, int length) {
    return runSingleRsaBlock(privateKey, RsaSide::PRIVATE, block, length);
}

std::string EncodeRSA(std::string_view publicKey, std::string_view data, int blockSize) {
    if (data.empty() || !isPieceSize(blockSize))
        return {};
    std::string result;
    bool complete = true;
    forEachRsaBlock(data, static_cast<std::size_t>(blockSize), [&](const char* block) {
        const std::string cipher = EncodeRSABlock(publicKey, block, RSA_BLOCK_SIZE);
        complete = complete && !cipher.empty();
        result += cipher;
    });
    return complete ? result : std::string();
}

std::string DecodeRSA(std::string_view privateKey, std::string_view data, int blockSize) {
    std::string result;
    if (isPieceSize(blockSize)) {
        forEachRsaBlock(data, static_cast<std::size_t>(blockSize),
                        [&](const char* block) { result += DecodeRSABlock(privateKey, block, RSA_BLOCK_SIZE); });
    }
    return result;
}

std::string EncodeAES(std::string_view key, std::string_view data, int padding) {
    std::size_t count = AES_BLOCK_SIZE - data.size() % AES_BLOCK_SIZE;
    if (count == AES_BLOCK_SIZE && padding == 0)
        count = 0;
    std::string result = padded(data, count, static_cast<char>(count));
    return runAes(key, ZERO_IV, AesDirection::ENCRYPT, result) ? result : std::string();
}

std::string DecodeAES(std::string_view key, std::string_view data, int padding) {
    std::string result(wholeBlocks(data));
    if (result.empty() || !runAes(key, ZERO_IV, AesDirection::DECRYPT, result))
        return {};
    if (padding != 0) {
        const std::size_t count = static_cast<unsigned char>(result.back());
        result.resize(result.size() - std::min(count, AES_BLOCK_SIZE));
    }
    return result;
}

std::string EncodeAESBuffer(std::string_view key, std::string_view data, unsigned char* iv) {
    const std::size_t missing = (AES_BLOCK_SIZE - data.size() % AES_BLOCK_SIZE) % AES_BLOCK_SIZE;
    std::string result = padded(data, missing, '\0');
    if (result.empty() || !runAes(key, iv, AesDirection::ENCRYPT, result))
        return {};
    std::memcpy(iv, result.data() + result.size() - AES_BLOCK_SIZE, AES_BLOCK_SIZE);
    return result;
}

std::string DecodeAESBuffer(std::string_view key, std::string_view data, unsigned char* iv) {
    const std::string_view cipher = wholeBlocks(data);
    std::string result(cipher);
    if (result.empty() || !runAes(key, iv, AesDirection::DECRYPT, result))
        return {};
    std::memcpy(iv, cipher.data() + cipher.size() - AES_BLOCK_SIZE, AES_BLOCK_SIZE);
    return result;
}

int generateRSAKeyPair(const std::string& privateKeyPath, const std::string& publicKeyPath) {
    const ErrorScope errors;
    const Key key(EVP_RSA_gen(1024)); // with the exponent 65537
    const Bio privatePem(BIO_new(BIO_s_mem()));
    const Bio publicPem(BIO_new(BIO_s_mem()));
    if (!key || !privatePem || !publicPem ||
        !PEM_write_bio_PrivateKey_traditional(privatePem.get(), key.get(), nullptr, nullptr, 0, nullptr, nullptr) ||
        !PEM_write_bio_PUBKEY(publicPem.get(), key.get()))
        return 0;

    engine::FileReplacement privateFile(privateKeyPath, contents(privatePem), 0600);
    engine::FileReplacement publicFile(publicKeyPath, contents(publicPem));
    if (!privateFile.isReady() || !publicFile.isReady())
        return 0;
    // Should the program die between the two, an old public key must not pass for the new private one's.
    if (unlink(publicKeyPath.c_str()) != 0 && errno != ENOENT)
        return 0;
    return privateFile.putInPlace() && publicFile.putInPlace() ? 1 : 0;
}
