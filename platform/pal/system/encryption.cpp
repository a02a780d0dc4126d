/*
 * Keeps a random key that encrypts data, and a lock from which a password gets this key back.
 * create() derives a wrapping key from password and salt, and the lock is the salt followed by the
 * wrapped key; open() goes the same way back. The ciphers come from a service found at run time,
 * and without it both return null, so encrypt() and decrypt() needn't ask again.
 */
#include "pal/encryption.h"

#include <algorithm>
#include <cstring>

#include "pal/services.h"

namespace zr
{

constexpr std::size_t saltSize = 16;

using Secret = Ciphers::Secret;
using Bytes = EncryptionKey::Bytes;

static const Ciphers* ciphers()
{
    // Looked up once; a failure is remembered for the rest of the run too.
    static const auto find = reinterpret_cast<decltype(&zrCiphers)>(findService("zrCiphers"));
    return find ? find() : nullptr;
}

std::shared_ptr<const EncryptionKey> EncryptionKey::create(const std::string& password)
{
    const std::shared_ptr<EncryptionKey> made(new EncryptionKey);
    Bytes lock(saltSize);
    Secret wrapping;
    if (!ciphers() || !ciphers()->fillAtRandom(lock) || !ciphers()->fillAtRandom(made->m_key) ||
        !ciphers()->keyOf(password, lock, wrapping))
        return nullptr;
    const Bytes wrapped = ciphers()->encrypt(wrapping, made->m_key, lock);
    // Unlike memset, this isn't optimised away although nobody reads the bytes again.
    explicit_bzero(wrapping.data(), wrapping.size());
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
    // The length comes first, as the salt's 16 bytes are cut off right after it.
    if (lock.size() != saltSize + sizeof opened->m_key + overhead || !ciphers() ||
        !ciphers()->keyOf(password, lock.first(saltSize), wrapping))
        return nullptr;
    std::optional<Bytes> key = ciphers()->decrypt(wrapping, lock.subspan(saltSize), lock.first(saltSize));
    explicit_bzero(wrapping.data(), wrapping.size());
    if (!key)
        return nullptr;
    std::copy(key->begin(), key->end(), opened->m_key.begin());
    explicit_bzero(key->data(), key->size());
    opened->m_lock.assign(lock.begin(), lock.end());
    return opened;
}

EncryptionKey::~EncryptionKey()
{
    explicit_bzero(m_key.data(), m_key.size());
}

Bytes EncryptionKey::encrypt(View bytes, View context) const
{
    return ciphers()->encrypt(m_key, bytes, context);
}

std::optional<Bytes> EncryptionKey::decrypt(View encrypted, View context) const
{
    return ciphers()->decrypt(m_key, encrypted, context);
}

void wipe(std::string& secret)
{
    // Before clear(), which sets the size to 0 and would leave nothing to overwrite.
    explicit_bzero(secret.data(), secret.size());
    secret.clear();
}

} // namespace zr
