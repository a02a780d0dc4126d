// What only few sessions need of large libraries of the system: ciphers, printers, other programs. These
// would take a sixth of each start. So they stand behind a library of their own, which is loaded with the
// first question.
#pragma once

#include <optional>

#include "pal/encryption.h"
#include "pal/http.h"

namespace zr
{
void* findService(const char* function); // null: the library is missing

struct Ciphers {
    using Bytes = EncryptionKey::Bytes;
    using View = EncryptionKey::View;
    using Secret = std::array<unsigned char, 32>;

    bool (*fillAtRandom)(std::span<unsigned char> bytes);
    bool (*keyOf)(const std::string& password, View salt, Secret& key);
    Bytes (*encrypt)(const Secret& key, View bytes, View context); // empty: no random numbers
    std::optional<Bytes> (*decrypt)(const Secret& key, View encrypted, View context);
};

struct LocalServices {
    HttpReply (*ask)(const std::string& port, const std::string& method, const std::string& path,
                     const std::string& body);
    std::string (*sha1)(const std::string& bytes);
};
} // namespace zr

extern "C" {
const zr::Ciphers* zrCiphers();
const zr::LocalServices* zrLocalServices();
}
