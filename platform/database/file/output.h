// A drawing file in the making. Sections go to it in order; workers compress them meanwhile.
#pragma once

#include <deque>
#include <future>

#include "database/drawing_files.h"
#include "database/file/drawing_file.h"

namespace zr
{

Zorv::ErrorStatus statusOfSystem(); // why it didn't write a file just now

class DrawingOutput
{
public:
    ~DrawingOutput();
    Zorv::ErrorStatus create(const wchar_t* path); // an old file stays until finish()

    // Begins with all that this file has, as long as nobody changed it: the file system shares the bytes, so
    // a small change of a large drawing is saved at once. False: it can't, and nothing happened.
    bool continueFrom(const ZrString& path, const FileState& state);
    void keep(const Section& section); // of that file

    void add(SectionKind kind, std::uint64_t key, Bytes contents);
    void addTwice(SectionKind kind, std::uint64_t key, Bytes contents); // again behind all others
    void addPacked(std::shared_ptr<const Bytes> packed);                // as another file has it
    void finish(); // root and head; all is on the disk then
    void fail(Zorv::ErrorStatus why);

    const ZrDwgVersion* version = nullptr;
    std::shared_ptr<const EncryptionKey> secret; // null: anybody may read it
    std::array<unsigned char, 16> fingerprint{};
    Zorv::ErrorStatus status = Zorv::eOk;       // the first error
    static inline bool copiesForClones = false; // where the file system can't share: only slower, for tests

    // Bytes of one object. Tests have less.
    static inline std::uint64_t largestObject = largestSection, largestInOldVersions = largestSection;

private:
    void writeNext();
    void writePacked(const Bytes& packed);
    void chooseName();
    bool giveName();
    void write(const void* bytes, std::size_t size);

    int m_file = -1;
    ZrString m_target;
    std::string m_path; // the target, or beside it while an old file is there
    bool m_isBeside = false;
    std::uint64_t m_position = 0;
    std::vector<Section> m_sections;
    struct Item {
        std::future<std::shared_ptr<const Bytes>> packed;
        Section kept{}; // without packed bytes
    };
    std::deque<Item> m_waiting; // in the order of the drawing
    std::vector<std::shared_ptr<const Bytes>> m_twins;
    bool m_nameless = false;
    bool m_finished = false;
};

void writeDrawing(ZrDbDatabase& database, DrawingOutput& output);

} // namespace zr
