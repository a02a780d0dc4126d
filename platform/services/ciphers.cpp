// AES-256 in Galois counter mode; passwords become keys by scrypt.
#include "pal/services.h"

#include <algorithm>

#include <openssl/evp.h>
#include <openssl/rand.h>

namespace
{

constexpr std::size_t nonceSize = 12, tagSize = 16;
// Callers size their buffers by overhead, so it must match the layout written by encrypt.
static_assert(zr::EncryptionKey::overhead == nonceSize + tagSize);

using Bytes = zr::Ciphers::Bytes;
using Secret = zr::Ciphers::Secret;
using View = zr::Ciphers::View;

struct FreeCipher {
    void operator()(EVP_CIPHER_CTX* cipher) const { EVP_CIPHER_CTX_free(cipher); }
};
using Cipher = std::unique_ptr<EVP_CIPHER_CTX, FreeCipher>;

bool fillAtRandom(std::span<unsigned char> bytes)
{
    return RAND_bytes(bytes.data(), static_cast<int>(bytes.size())) == 1;
}

// Slow and hungry on purpose, for whoever tries one password after the other: 64 MB and some 0.2 s each.
bool keyOf(const std::string& password, View salt, Secret& key)
{
    // Scrypt needs about 128 * cost * blocks bytes, here 128 * 65536 * 8 = 64 MB. The limit of 80
    // MB leaves room for that; a higher cost needs a higher limit, or the call fails. Changing any
    // of these but the limit gives other keys for the same password.
    constexpr std::uint64_t cost = 1 << 16, blocks = 8, lanes = 1, mostMemory = 80 << 20;
    return EVP_PBE_scrypt(password.data(), password.size(), salt.data(), salt.size(), cost, blocks, lanes,
                          mostMemory, key.data(), key.size()) == 1;
}

// Nonce, bytes, tag.
Bytes encrypt(const Secret& key, View bytes, View context)
{
    // 100 bytes become 128: the nonce at 0, the body at 12, the tag at 112.
    Bytes encrypted(nonceSize + bytes.size() + tagSize);
    unsigned char* const body = encrypted.data() + nonceSize;
    const Cipher cipher(EVP_CIPHER_CTX_new());
    int size = 0;
    // Each call draws a new nonce, as GCM must never meet the same one twice under one key. The
    // context goes in without an output: the tag covers it, but it isn't stored, so decrypt needs
    // the same context again.
    const bool isDone =
        cipher && RAND_bytes(encrypted.data(), nonceSize) == 1 &&
        EVP_EncryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, key.data(), encrypted.data()) == 1 &&
        EVP_EncryptUpdate(cipher.get(), nullptr, &size, context.data(), static_cast<int>(context.size())) ==
            1 &&
        EVP_EncryptUpdate(cipher.get(), body, &size, bytes.data(), static_cast<int>(bytes.size())) == 1 &&
        EVP_EncryptFinal_ex(cipher.get(), body + bytes.size(), &size) == 1 &&
        EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_GET_TAG, tagSize, body + bytes.size()) == 1;
    // Empty means failure, since a success has at least 28 bytes.
    return isDone ? encrypted : Bytes();
}

std::optional<Bytes> decrypt(const Secret& key, View encrypted, View context)
{
    // Anything shorter can't hold nonce and tag, and the subtraction below would wrap around.
    if (encrypted.size() < zr::EncryptionKey::overhead)
        return {};
    const View body = encrypted.subspan(nonceSize, encrypted.size() - zr::EncryptionKey::overhead);
    Bytes bytes(body.size());
    // A copy, because OpenSSL takes the tag through a pointer that isn't const.
    Bytes tag(encrypted.end() - tagSize, encrypted.end());
    const Cipher cipher(EVP_CIPHER_CTX_new());
    int size = 0;
    // The tag must be set before the final step, which compares it. Until then the decrypted bytes
    // are unproven, so they leave only if every step succeeded.
    const bool isWhole =
        cipher &&
        EVP_DecryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, key.data(), encrypted.data()) == 1 &&
        EVP_DecryptUpdate(cipher.get(), nullptr, &size, context.data(), static_cast<int>(context.size())) ==
            1 &&
        EVP_DecryptUpdate(cipher.get(), bytes.data(), &size, body.data(), static_cast<int>(body.size())) ==
            1 &&
        EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_TAG, tagSize, tag.data()) == 1 &&
        EVP_DecryptFinal_ex(cipher.get(), bytes.data() + bytes.size(), &size) == 1;
    return isWhole ? std::optional(std::move(bytes)) : std::nullopt;
}

} // namespace

const zr::Ciphers* zrCiphers()
{
    static constexpr zr::Ciphers ciphers{fillAtRandom, keyOf, encrypt, decrypt};
    return &ciphers;
}
