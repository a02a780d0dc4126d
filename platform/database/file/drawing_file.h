// A drawing file that is open for reading. It goes on showing what it held when it was opened: a save puts a
// new file under its name and leaves this one alone.
#pragma once

#include <memory>
#include <vector>

#include "database/file/sections.h"
#include "runtime/status.h"
#include "runtime/ZrString.h"

namespace zr
{

// Tells whether a file is still the one that was read.
struct FileState {
    std::uint64_t device = 0, number = 0, size = 0;
    std::int64_t changed = 0; // nanoseconds since 1970
    FileHead head{};
    std::uint64_t sum = 0; // of the contents of files without a head

    // Also when only its date changed, or a copy took its place.
    bool holdsTheSameAs(const FileState& other) const
    {
        return size == other.size && head == other.head && sum == other.sum;
    }
    bool operator==(const FileState&) const = default;
};

class DrawingFile
{
public:
    // With `recover` also damaged files are opened, as long as they have some section.
    static std::shared_ptr<DrawingFile> open(const ZrString& path, bool recover, Zorv::ErrorStatus& status);
    static bool stateOf(const ZrString& path, FileState& state); // false: it can't be read
    // The descriptor, the caller's; -1 when it isn't the same file any more.
    static int openUnchanged(const ZrString& path, const FileState& state);
    ~DrawingFile();
    DrawingFile(const DrawingFile&) = delete;
    DrawingFile& operator=(const DrawingFile&) = delete;

    const ZrString& path() const { return m_path; }
    const FileState& state() const { return m_state; }
    const std::vector<Section>& sections() const { return m_sections; }
    bool isDamaged() const { return m_damaged; } // runs of entities aside, which nobody read yet
    bool hasList() const { return m_hasList; }   // else nobody knows what is missing

    bool isEncrypted() const;                 // told by the lock, as the head may be damaged
    bool unlock(const std::string& password); // false: it is another one
    bool unlock(const std::shared_ptr<const EncryptionKey>& secret);
    const std::shared_ptr<const EncryptionKey>& secret() const { return m_secret; }

    // Any thread. Nothing when the section is damaged or still locked, or the file was cut since.
    std::optional<Bytes> readPacked(const Section& section) const; // as it stands in the file
    std::optional<Bytes> read(const Section& section) const;

private:
    DrawingFile() = default;
    std::optional<Bytes> lock() const;
    bool readAt(std::uint64_t position, void* bytes, std::size_t size) const;
    std::optional<Bytes> readStored(const Section& section, std::uint64_t position) const;
    Zorv::ErrorStatus readHead();
    void addContents();
    bool readRoot();
    bool takeList(const Bytes& root);
    void searchSections();
    bool isSmallPartWhole() const;

    int m_file = -1;
    ZrString m_path;
    FileState m_state;
    std::vector<Section> m_sections;
    std::shared_ptr<const EncryptionKey> m_secret;
    bool m_damaged = false, m_hasList = true;
};

// What the root says: where each section lies. The order is the one in which they are read.
Bytes packRoot(const std::vector<Section>& sections);

} // namespace zr
