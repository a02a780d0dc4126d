// AES-256 in Galois counter mode; passwords become keys by scrypt.
#include "pal/encryption.h"

#include <algorithm>

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

namespace zr
{
namespace
{

constexpr std::size_t nonceSize = 12, tagSize = 16, saltSize = 16;
static_assert(EncryptionKey::overhead == nonceSize + tagSize);

using Secret = std::array<unsigned char, 32>;
using Bytes = EncryptionKey::Bytes;
using View = EncryptionKey::View;

struct FreeCipher {
    void operator()(EVP_CIPHER_CTX* cipher) const { EVP_CIPHER_CTX_free(cipher); }
};
using Cipher = std::unique_ptr<EVP_CIPHER_CTX, FreeCipher>;

// Slow and hungry on purpose, for whoever tries one password after the other: 64 MB and some 0.2 s each.
bool keyOf(const std::string& password, View salt, Secret& key)
{
    constexpr std::uint64_t cost = 1 << 16, blocks = 8, lanes = 1, mostMemory = 80 << 20;
    return EVP_PBE_scrypt(password.data(), password.size(), salt.data(), salt.size(), cost, blocks, lanes,
                          mostMemory, key.data(), key.size()) == 1;
}

// Nonce, bytes, tag.
Bytes encryptWith(const Secret& key, View bytes, View context)
{
    Bytes encrypted(nonceSize + bytes.size() + tagSize);
    unsigned char* const body = encrypted.data() + nonceSize;
    const Cipher cipher(EVP_CIPHER_CTX_new());
    int size = 0;
    const bool isDone =
        cipher && RAND_bytes(encrypted.data(), nonceSize) == 1 &&
        EVP_EncryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, key.data(), encrypted.data()) == 1 &&
        EVP_EncryptUpdate(cipher.get(), nullptr, &size, context.data(), static_cast<int>(context.size())) ==
            1 &&
        EVP_EncryptUpdate(cipher.get(), body, &size, bytes.data(), static_cast<int>(bytes.size())) == 1 &&
        EVP_EncryptFinal_ex(cipher.get(), body + bytes.size(), &size) == 1 &&
        EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_GET_TAG, tagSize, body + bytes.size()) == 1;
    return isDone ? encrypted : Bytes();
}

std::optional<Bytes> decryptWith(const Secret& key, View encrypted, View context)
{
    if (encrypted.size() < EncryptionKey::overhead)
        return {};
    const View body = encrypted.subspan(nonceSize, encrypted.size() - EncryptionKey::overhead);
    Bytes bytes(body.size());
    Bytes tag(encrypted.end() - tagSize, encrypted.end());
    const Cipher cipher(EVP_CIPHER_CTX_new());
    int size = 0;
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

std::shared_ptr<const EncryptionKey> EncryptionKey::create(const std::string& password)
{
    const std::shared_ptr<EncryptionKey> made(new EncryptionKey);
    Bytes lock(saltSize);
    Secret wrapping;
    if (RAND_bytes(lock.data(), saltSize) != 1 || RAND_bytes(made->m_key.data(), sizeof made->m_key) != 1 ||
        !keyOf(password, lock, wrapping))
        return nullptr;
    const Bytes wrapped = encryptWith(wrapping, made->m_key, lock);
    OPENSSL_cleanse(wrapping.data(), wrapping.size());
    if (wrapped.empty())
        return nullptr;
    lock.insert(lock.end(), wrapped.begin(), wrapped.end());
    made->m_lock = std::move(lock);
    return made;
}

std::shared_ptr<const EncryptionKey> EncryptionKey::open(View lock, const std::string& password)
{
    const std::shared_ptr<EncryptionKey> opened(new EncryptionKey);
    Secret wrapping;
    if (lock.size() != saltSize + sizeof opened->m_key + overhead ||
        !keyOf(password, lock.first(saltSize), wrapping))
        return nullptr;
    std::optional<Bytes> key = decryptWith(wrapping, lock.subspan(saltSize), lock.first(saltSize));
    OPENSSL_cleanse(wrapping.data(), wrapping.size());
    if (!key)
        return nullptr;
    std::copy(key->begin(), key->end(), opened->m_key.begin());
    OPENSSL_cleanse(key->data(), key->size());
    opened->m_lock.assign(lock.begin(), lock.end());
    return opened;
}

EncryptionKey::~EncryptionKey()
{
    OPENSSL_cleanse(m_key.data(), m_key.size());
}

Bytes EncryptionKey::encrypt(View bytes, View context) const
{
    return encryptWith(m_key, bytes, context);
}

std::optional<Bytes> EncryptionKey::decrypt(View encrypted, View context) const
{
    return decryptWith(m_key, encrypted, context);
}

void wipe(std::string& secret)
{
    OPENSSL_cleanse(secret.data(), secret.size());
    secret.clear();
}

} // namespace zr
