/*
 * Turns contents into sections of the file and back. Packing compresses, then encrypts, then
 * computes the check; unpacking goes the other way, testing sizes and check before it decrypts or
 * decompresses. The check covers the bytes as they are stored, so damage shows without a key. Both
 * directions build the encryption context from the same head fields, and the limits used in
 * packing are those that reading enforces, so they must change together. The zstd contexts belong
 * to one thread each and are used again.
 */
#include "database/file/sections.h"

#include <cstddef>
#include <cstring>
#include <memory>

#define XXH_INLINE_ALL
#include <xxhash.h>
#include <zstd.h>

namespace zr
{
namespace
{

// Reading doesn't depend on the level, so another one leaves existing files readable.
constexpr int compressionLevel = 1;
// A small file must not ask for all memory. What shrinks more than that is stored as it is.
constexpr std::uint64_t mostShrinking = 32;

// Rounds up to a multiple of 8: 13 gives 20 & ~7 = 16, while 16 stays 16.
std::uint64_t padded(std::uint64_t size)
{
    return (size + 7) & ~std::uint64_t{7};
}

// The hash of the 24 bytes before `check` seeds the hash of the stored bytes, so one value covers
// both. A field placed behind `check` would not be covered.
std::uint64_t checkOf(const SectionHead& head, std::span<const unsigned char> stored)
{
    return XXH3_64bits_withSeed(stored.data(), stored.size(),
                                XXH3_64bits(&head, offsetof(SectionHead, check)));
}

// No section of an encrypted file can pass for another.
std::array<unsigned char, 24> contextOf(const SectionHead& head)
{
    // The size takes the bits above the 16 of the flags: size 1 with flags 3 gives 0x10003.
    // `storedSize` is left out because it is known only after encryption.
    const std::uint64_t parts[] = {static_cast<std::uint64_t>(head.kind), head.key,
                                   std::uint64_t{head.fullSize} << 16 | head.flags};
    std::array<unsigned char, sizeof parts> context;
    std::memcpy(context.data(), parts, sizeof parts);
    return context;
}

template <auto free> struct Free {
    template <class T> void operator()(T* object) const { free(object); }
};
using Compressor = std::unique_ptr<ZSTD_CCtx, Free<ZSTD_freeCCtx>>;
using Decompressor = std::unique_ptr<ZSTD_DCtx, Free<ZSTD_freeDCtx>>;

// `stored` is a view into the caller's bytes, which must outlive it.
struct Packed {
    SectionHead head;
    std::span<const unsigned char> stored;
};

std::optional<Packed> takeApart(std::span<const unsigned char> packed)
{
    Packed parts;
    if (packed.size() < sizeof parts.head)
        return {};
    std::memcpy(&parts.head, packed.data(), sizeof parts.head);
    // This has to come before subspan, which doesn't check that `storedSize` lies within the
    // bytes.
    if (!parts.head.at(0, packed.size()))
        return {};
    parts.stored = packed.subspan(sizeof parts.head, parts.head.storedSize);
    if (parts.head.check != checkOf(parts.head, parts.stored))
        return {};
    return parts;
}

} // namespace

std::uint64_t Section::end() const
{
    // With position 64 and 13 stored bytes: 64 + 32 + 16 = 112.
    return position + sizeof(SectionHead) + padded(storedSize);
}

std::optional<Section> SectionHead::at(std::uint64_t position, std::uint64_t fileSize) const
{
    const Section section{kind, key, position, storedSize, fullSize};
    // The position is compared first, so the unsigned subtractions after it can't wrap around.
    const bool fits = position <= fileSize && fileSize - position >= sizeof *this &&
                      fileSize - position - sizeof *this >= storedSize;
    const std::uint32_t added = flags & encrypted ? EncryptionKey::overhead : 0;
    // 100 compressed bytes may claim at most 3200 unpacked ones. Testing `added` first keeps
    // `storedSize - added` from wrapping.
    const bool plausible =
        storedSize >= added &&
        (flags & compressed ? fullSize <= largestSection && fullSize <= mostShrinking * storedSize
                            : fullSize == storedSize - added);
    if (mark != sectionMark || !fits || !plausible)
        return {};
    return section;
}

std::uint64_t FileHead::computeCheck() const
{
    // Covers the root's position and check too, so it must be computed after they are set.
    return XXH3_64bits(this, offsetof(FileHead, check));
}

Bytes packSection(SectionKind kind, std::uint64_t key, const Bytes& contents, const EncryptionKey* secret)
{
    thread_local const Compressor compressor(ZSTD_createCCtx());
    const std::size_t added = secret ? EncryptionKey::overhead : 0;
    // compressBound is never less than the size of the contents, so they also fit in uncompressed.
    Bytes packed(sizeof(SectionHead) + padded(ZSTD_compressBound(contents.size()) + added));
    unsigned char* const stored = packed.data() + sizeof(SectionHead);
    std::size_t size = ZSTD_compressCCtx(compressor.get(), stored, packed.size() - sizeof(SectionHead),
                                         contents.data(), contents.size(), compressionLevel);
    // 3200 bytes that shrink to 100 stay compressed; at 99 they go in as they are, because `at`
    // would refuse them.
    const bool shrank =
        !ZSTD_isError(size) && size < contents.size() && contents.size() <= mostShrinking * size;
    if (!shrank) {
        size = contents.size();
        std::memcpy(stored, contents.data(), size);
    }
    SectionHead head{SectionHead::sectionMark,
                     kind,
                     shrank ? SectionHead::compressed : std::uint16_t{0},
                     static_cast<std::uint32_t>(size),
                     static_cast<std::uint32_t>(contents.size()),
                     key,
                     0};
    if (secret) {
        // The flag must be set before contextOf, since unpackSection builds its context from a
        // head that has it.
        head.flags |= SectionHead::encrypted;
        const Bytes encrypted = secret->encrypt({stored, size}, contextOf(head));
        if (encrypted.empty())
            return {};
        std::memcpy(stored, encrypted.data(), encrypted.size());
        size = encrypted.size();
        head.storedSize = static_cast<std::uint32_t>(size);
    }
    head.check = checkOf(head, {stored, size});
    std::memcpy(packed.data(), &head, sizeof head);
    // Overwrites what an abandoned compression may have left behind the stored bytes.
    std::memset(stored + size, 0, padded(size) - size);
    packed.resize(sizeof head + padded(size));
    return packed;
}

std::optional<Bytes> unpackSection(std::span<const unsigned char> packed, const EncryptionKey* secret)
{
    std::optional<Packed> parts = takeApart(packed);
    // Nobody without the password can slip something into a protected drawing.
    if (!parts || bool(parts->head.flags & SectionHead::encrypted) != bool(secret))
        return {};
    // Lives outside the `if` because `parts->stored` points into it until the end.
    std::optional<Bytes> decrypted;
    if (secret) {
        decrypted = secret->decrypt(parts->stored, contextOf(parts->head));
        if (!decrypted)
            return {};
        parts->stored = *decrypted;
    }
    if (!(parts->head.flags & SectionHead::compressed))
        return Bytes(parts->stored.begin(), parts->stored.end());
    thread_local const Decompressor decompressor(ZSTD_createDCtx());
    // `at` has already limited this size, so a damaged head can't ask for more than 1 GiB here.
    Bytes contents(parts->head.fullSize);
    const std::size_t size = ZSTD_decompressDCtx(decompressor.get(), contents.data(), contents.size(),
                                                 parts->stored.data(), parts->stored.size());
    // Error codes of zstd are huge sizes, so this one comparison catches failures as well as too
    // short a result.
    if (size != contents.size())
        return {};
    return contents;
}

bool isWhole(std::span<const unsigned char> packed)
{
    return takeApart(packed).has_value();
}

} // namespace zr
