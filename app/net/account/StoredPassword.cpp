#include "app/net/account/StoredPassword.h"

#include "app/foundation/Crypto.h"
#include "app/net/ClientKeys.h"
#include "engine/core/Base64.h"
#include "engine/platform/UserDefault.h"

#include <algorithm>
#include <cstdlib>
#include <memory>

namespace {

constexpr std::size_t BLOCK_SIZE = 128;

/// A block can't be encrypted when its first byte is too high, as those of most letters but the Latin ones are. So
/// where need be, each block begins with this byte, which nobody can type.
constexpr char BLOCK_MARK = '\x01';

std::string markBlocks(const std::string& password) {
    std::string marked;
    for (std::size_t i = 0; i < password.size(); i += BLOCK_SIZE - 1)
        marked += BLOCK_MARK + password.substr(i, BLOCK_SIZE - 1);
    return marked;
}

std::string unmarkBlocks(const std::string& marked) {
    std::string password;
    for (std::size_t i = 0; i < marked.size(); i += BLOCK_SIZE)
        password += marked.substr(i + 1, BLOCK_SIZE - 1);
    return password;
}

struct Free {
    void operator()(void* buffer) const { std::free(buffer); }
};

/// Empty unless the text is Base64 of whole blocks.
std::string blocksFromBase64(const std::string& text) {
    unsigned char* bytes = nullptr;
    const int length = engine::base64Decode(reinterpret_cast<const unsigned char*>(text.data()),
                                            static_cast<unsigned>(text.size()), &bytes);
    const std::unique_ptr<unsigned char, Free> owner(bytes);
    if (length <= 0 || length % BLOCK_SIZE != 0)
        return {};
    std::string blocks(reinterpret_cast<const char*>(bytes), static_cast<std::size_t>(length));
    // The decoder skips what isn't Base64.
    return engine::base64Encode(blocks) == text ? blocks : std::string();
}

} // namespace

std::string sealPassword(const std::string& password) {
    const std::string key = readClientPublicKey();
    std::string blocks = EncodeRSA(key, password, BLOCK_SIZE);
    if (blocks.empty())
        blocks = EncodeRSA(key, markBlocks(password), BLOCK_SIZE);
    return blocks.empty() ? std::string() : engine::base64Encode(blocks);
}

std::string openPassword(const std::string& stored) {
    const std::string blocks = blocksFromBase64(stored);
    if (blocks.empty())
        return stored;
    std::string password = DecodeRSA(readClientPrivateKey(), blocks, BLOCK_SIZE);
    if (password.empty())
        return stored;
    if (password.front() == BLOCK_MARK)
        password = unmarkBlocks(password);
    // Zeros fill up the last block.
    return password.substr(0, password.find('\0'));
}

void forgetStoredPassword() {
    // Not removed: a keyring that is locked now would bring it back at a later start.
    engine::UserDefault::getInstance()->setString("Password", "");
    engine::UserDefault::getInstance()->flush();
}
