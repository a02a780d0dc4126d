// The form of a drawing file: a head, then sections, each checked and compressed by itself. The last one, the
// root, lists the others, so a file that was cut or only half copied has no root. It stands there twice, and
// so do layers, blocks, styles: one flipped bit must not cost a whole drawing.
//
// Nothing that a file says is believed before it is checked: neither lengths nor places nor counts.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "pal/encryption.h"

namespace zr
{

using Bytes = std::vector<unsigned char>;

inline constexpr std::uint64_t largestSection = 1u << 30;

enum class SectionKind : std::uint16_t {
    Root = 1,
    Header = 2,   // variables and what else the drawing itself knows
    Classes = 3,  // names; objects give their numbers
    Objects = 4,  // all that lies in no block
    Entities = 5, // a run of entities of one block
    Index = 6,    // the handles of the run with the same key
    Summary = 7,
    Thumbnail = 8,
    Lock = 9 // of the key that all others are encrypted with; only the password opens it
};

struct Section {
    SectionKind kind = SectionKind::Root;
    std::uint64_t key = 0;
    std::uint64_t position = 0; // of its head in the file
    std::uint32_t storedSize = 0;
    std::uint32_t fullSize = 0;
    std::uint64_t twin = 0; // position of a second copy, of those that nothing can be read without

    std::uint64_t end() const; // where the next one begins
};

// As it stands in the file.
struct SectionHead {
    std::array<char, 4> mark;
    SectionKind kind;
    std::uint16_t flags;
    std::uint32_t storedSize;
    std::uint32_t fullSize;
    std::uint64_t key;
    std::uint64_t check; // of the fields before it and of the stored bytes

    static constexpr std::array<char, 4> sectionMark{'Z', 'S', 'E', 'C'};
    static constexpr std::uint16_t compressed = 1, encrypted = 2; // first compressed, then encrypted

    std::optional<Section> at(std::uint64_t position, std::uint64_t fileSize) const; // none: it can't be one
};
static_assert(sizeof(SectionHead) == 32);

struct FileHead {
    std::array<char, 6> tag;
    std::array<char, 4> lineEnds; // a transfer as text changes them
    std::array<char, 4> name;
    std::uint16_t layout;
    std::uint32_t version;
    std::uint32_t maintenance;
    std::array<unsigned char, 16> fingerprint; // of the drawing, the same in all its versions
    std::uint64_t root;                        // its position
    std::uint64_t rootCheck;                   // tells two saves of a drawing apart
    std::uint64_t check;

    static constexpr std::array<char, 4> usualLineEnds{'\r', '\n', '\x1A', '\n'};
    static constexpr std::array<char, 4> usualName{'Z', 'R', 'D', 'B'};
    static constexpr std::uint16_t usualLayout = 1, encryptedLayout = 2;

    std::uint64_t computeCheck() const;
    bool operator==(const FileHead&) const = default;
};
static_assert(sizeof(FileHead) == 64);

// A section ready for the file: head, bytes, padding; with a secret encrypted. Any thread. Empty: it couldn't
// be.
Bytes packSection(SectionKind kind, std::uint64_t key, const Bytes& contents,
                  const EncryptionKey* secret = nullptr);
// What is in it; nothing when it is damaged, or encrypted with another secret. Any thread.
std::optional<Bytes> unpackSection(std::span<const unsigned char> packed,
                                   const EncryptionKey* secret = nullptr);
bool isWhole(std::span<const unsigned char> packed); // cheaper: only checks it

} // namespace zr
