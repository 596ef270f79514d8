#pragma once

#include <string>
#include <string_view>

// The ciphers of the wire formats. Texts are byte strings; failures give an empty result. Any thread.
//
// RSA is raw (no padding scheme) in blocks of 128 bytes, for 1024-bit keys given as PEM text.
// AES is CBC with keys of 16, 24 or 32 bytes.

/// Cuts `data` into pieces of `blockSize` bytes (1 to 128), fills each with zeros to 128 bytes and encrypts it.
/// One block that can't be encrypted makes the whole result empty: a block's value must lie below the modulus,
/// which is certain when its first byte is below 0x80.
std::string EncodeRSA(std::string_view publicKey, std::string_view data, int blockSize);

/// Gives 128 bytes for each block, with the zeros that filled the last one. Blocks that fail are left out.
std::string DecodeRSA(std::string_view privateKey, std::string_view data, int blockSize);

std::string EncodeRSABlock(std::string_view publicKey, const char* block, int length);
std::string DecodeRSABlock(std::string_view privateKey, const char* block, int length);

/// Each call starts from a zero IV. With `padding` 0, data of whole blocks gets no padding block.
std::string EncodeAES(std::string_view key, std::string_view data, int padding = 1);

/// Looks at the last byte only to find the padding, as the peers do.
std::string DecodeAES(std::string_view key, std::string_view data, int padding = 1);

// For media. `iv` points at 16 bytes that belong to one stream; they carry the chain from call to call.

/// Fills the last block with zeros: the receiver must know the true length.
std::string EncodeAESBuffer(std::string_view key, std::string_view data, unsigned char* iv);

/// Ignores a last piece shorter than a block.
std::string DecodeAESBuffer(std::string_view key, std::string_view data, unsigned char* iv);

/// Makes the program's 1024-bit key pair. Returns 1 when both PEM files are in place, else 0.
/// The public key appears last, so a public key file always has its private one beside it. When the new pair can't be
/// written, an old one stays.
int generateRSAKeyPair(const std::string& privateKeyPath, const std::string& publicKeyPath);
