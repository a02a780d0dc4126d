// Keeps what lies on a disk from whoever doesn't know its password. Any thread.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace zr
{

// A key of random bytes. It stands in a lock beside what it protects, and only the password opens that.
class EncryptionKey
{
public:
    using Bytes = std::vector<unsigned char>;
    using View = std::span<const unsigned char>;
    static constexpr std::size_t overhead = 28; // bytes that encrypted data has more

    // Null: the system has no random numbers, or no memory.
    static std::shared_ptr<const EncryptionKey> create(const std::string& password);
    static std::shared_ptr<const EncryptionKey> open(View lock,
                                                     const std::string& password); // null: wrong one
    ~EncryptionKey();
    EncryptionKey(const EncryptionKey&) = delete;
    EncryptionKey& operator=(const EncryptionKey&) = delete;

    const Bytes& lock() const { return m_lock; }

    // Bytes come back only in the context that they were encrypted for, and unchanged.
    Bytes encrypt(View bytes, View context) const; // empty: no random numbers
    std::optional<Bytes> decrypt(View encrypted, View context) const;

private:
    EncryptionKey() = default;

    std::array<unsigned char, 32> m_key{};
    Bytes m_lock;
};

void wipe(std::string& secret); // from memory, too

} // namespace zr
