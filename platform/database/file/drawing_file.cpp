/*
 * Opens drawing files made of a head, a root list and packed sections, and reads the sections with
 * their checks. Opening takes the head first, then the root that it points to, then tests the
 * smaller sections; if any of this fails and recovery is wanted, the sections are searched for by
 * their marks. A section may have an older twin, which is read when the newer copy is broken.
 * Contents are unpacked with the key that unlock sets. The state of a file, taken from its facts
 * and head, tells later whether it is still the same.
 */
#include "database/file/drawing_file.h"

#include <algorithm>
#include <bit>
#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <map>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

#include "database/ZrDbDwgUndoFiler.h"
#include "runtime/utf8.h"

namespace zr
{
namespace
{

// Reads errno, so nothing that may set it can come between the failed opening and this call.
Zorv::ErrorStatus whyNotOpened()
{
    switch (errno) {
    case ENOENT:
    case ENOTDIR: return Zorv::eNoFile;
    default: return Zorv::eNoAccess;
    }
}

bool isComplete(const FileHead& head)
{
    return head.check == head.computeCheck();
}

} // namespace

// Returns null exactly when the status is an error. A damaged file opened without `recover` is
// still returned, with eOk and its mark of damage.
std::shared_ptr<DrawingFile> DrawingFile::open(const ZrString& path, bool recover, Zorv::ErrorStatus& status)
{
    const std::shared_ptr<DrawingFile> file(new DrawingFile);
    file->m_path = path;
    // Without waiting: the name may be that of a pipe.
    file->m_file = ::open(toUtf8(path).c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK);
    status = file->m_file < 0 ? whyNotOpened() : file->readHead();
    if (status != Zorv::eOk)
        return nullptr;
    // The order matters: the root is found through the head, and the last test goes over the
    // sections that readRoot has filled in.
    file->m_damaged = !isComplete(file->m_state.head) || !file->readRoot() || !file->isSmallPartWhole();
    if (file->m_damaged && recover) {
        file->searchSections();
        if (file->m_sections.empty()) {
            status = Zorv::eRecoveryFailed;
            return nullptr;
        }
    }
    return file;
}

bool DrawingFile::stateOf(const ZrString& path, FileState& state)
{
    DrawingFile file;
    file.m_file = ::open(toUtf8(path).c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK);
    if (file.m_file < 0)
        return false;
    // A file with an unknown head still gets a state. Its size and time were set before the head
    // was read, and the sum of the contents is added.
    if (file.readHead() != Zorv::eOk)
        file.addContents();
    state = file.m_state;
    return true;
}

// Exchange files tell nothing by their beginning.
void DrawingFile::addContents()
{
    constexpr std::uint64_t factor = 0x9E3779B97F4A7C15;
    std::vector<std::uint64_t> words(1 << 16);
    // The first bytes of a foreign file may have landed here.
    m_state.head = {};
    for (std::uint64_t at = 0; at < m_state.size;) {
        const std::uint64_t size = std::min<std::uint64_t>(words.size() * sizeof words[0], m_state.size - at);
        if (!readAt(at, words.data(), size))
            return;
        // The count of words is rounded up: a last piece of 13 bytes gives two words. The three
        // bytes over are zero or left from the piece before, so equal contents give equal sums.
        for (std::size_t i = 0; i < (size + sizeof words[0] - 1) / sizeof words[0]; ++i)
            m_state.sum = (std::rotl(m_state.sum, 5) ^ words[i]) * factor;
        at += size;
    }
}

// The caller owns the returned descriptor and has to close it; -1 means changed or not readable.
// Files without a known head never match, as readHead has to succeed.
int DrawingFile::openUnchanged(const ZrString& path, const FileState& state)
{
    DrawingFile file;
    file.m_file = ::open(toUtf8(path).c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK);
    const bool isSame = file.m_file >= 0 && file.readHead() == Zorv::eOk && file.m_state == state;
    // Leaves -1 behind, or the destructor would close what is handed out.
    return isSame ? std::exchange(file.m_file, -1) : -1;
}

DrawingFile::~DrawingFile()
{
    if (m_file >= 0)
        close(m_file);
}

// Fills the whole size or fails. pread may deliver less than asked, so the loop goes on from
// there, and an interrupted call is repeated. Reaching the end of the file early is a failure. The
// descriptor's own offset isn't moved.
bool DrawingFile::readAt(std::uint64_t position, void* bytes, std::size_t size) const
{
    for (char* next = static_cast<char*>(bytes); size > 0;) {
        const ssize_t count = pread(m_file, next, size, static_cast<off_t>(position));
        if (count == 0 || (count < 0 && errno != EINTR))
            return false;
        if (count < 0)
            continue;
        next += count;
        position += static_cast<std::uint64_t>(count);
        size -= static_cast<std::size_t>(count);
    }
    return true;
}

Zorv::ErrorStatus DrawingFile::readHead()
{
    struct stat facts {
    };
    if (fstat(m_file, &facts) != 0)
        return Zorv::eNoAccess;
    // Tested before any byte is read, as pipes and devices have no fixed contents.
    if (!S_ISREG(facts.st_mode))
        return Zorv::eWrongFileType;
    m_state.device = facts.st_dev;
    m_state.number = facts.st_ino;
    m_state.size = static_cast<std::uint64_t>(facts.st_size);
    // In nanoseconds: 2 seconds and 5 nanoseconds give 2'000'000'005.
    m_state.changed = facts.st_mtim.tv_sec * 1'000'000'000LL + facts.st_mtim.tv_nsec;

    FileHead& head = m_state.head;
    if (!readAt(0, &head, sizeof head))
        return Zorv::eWrongFileType;
    // One of the marks may be damaged.
    if (head.name != FileHead::usualName && head.lineEnds != FileHead::usualLineEnds)
        return Zorv::eForeignFormat;
    // The layout number counts only if the check fits. Otherwise a damaged head could pass for a
    // newer format and would never get to recovery.
    if (isComplete(head) && head.layout > FileHead::encryptedLayout)
        return Zorv::eNewerFormat;
    return Zorv::eOk;
}

// takeList reads these values in the same order, so both have to change together. Twins aren't
// written as such: a list names both copies, the older one first, and joinTwins pairs them again.
Bytes packRoot(const std::vector<Section>& sections)
{
    ZrDbDwgUndoFiler filer;
    filer.beginWriting();
    filer.writeUInt(sections.size());
    for (const Section& section : sections) {
        filer.writeUInt(static_cast<std::uint16_t>(section.kind));
        filer.writeUInt(section.key);
        filer.writeUInt(section.position);
        filer.writeUInt(section.storedSize);
        filer.writeUInt(section.fullSize);
    }
    return packSection(SectionKind::Root, 0, Bytes(filer.data(), filer.data() + filer.size()));
}

// The newest copy counts, the one before it is its twin.
static std::vector<Section> joinTwins(const std::vector<Section>& all)
{
    // Copies at 100, 200 and 300 with the same kind and key become one section at 300 with twin
    // 200; the one at 100 is forgotten. The joined section keeps the place of the first copy in
    // the list.
    std::vector<Section> joined;
    std::map<std::pair<SectionKind, std::uint64_t>, std::size_t> places;
    for (const Section& section : all) {
        const auto [place, isNew] = places.try_emplace({section.kind, section.key}, joined.size());
        if (isNew) {
            joined.push_back(section);
            continue;
        }
        Section& known = joined[place->second];
        const std::uint64_t before = known.position;
        known = section;
        known.twin = before;
    }
    return joined;
}

// A list may name the same bytes over and over, and a small file would fill the memory.
static bool areApart(std::vector<Section> list)
{
    // The list is a copy, since joinTwins needs the caller's order. Once sorted, comparing
    // neighbours is enough. A section from 64 to 96 may be followed by one at 96, but not by one
    // at 80.
    std::sort(list.begin(), list.end(),
              [](const Section& a, const Section& b) { return a.position < b.position; });
    return std::adjacent_find(list.begin(), list.end(), [](const Section& a, const Section& b) {
               return b.position < a.end();
           }) == list.end();
}

bool DrawingFile::takeList(const Bytes& root)
{
    ZrDbDwgUndoFiler filer;
    filer.beginReading(root.data(), root.size());
    const std::uint64_t count = filer.readUInt();
    // Each section has a head in the file, so a larger count can't be true. This stops a long loop
    // before it starts.
    if (count > m_state.size / sizeof(SectionHead))
        return false;
    std::vector<Section> list;
    for (std::uint64_t i = 0; i < count && filer.filerStatus() == Zorv::eOk; ++i) {
        Section section;
        section.kind = static_cast<SectionKind>(filer.readUInt());
        section.key = filer.readUInt();
        section.position = filer.readUInt();
        section.storedSize = static_cast<std::uint32_t>(filer.readUInt());
        section.fullSize = static_cast<std::uint32_t>(filer.readUInt());
        list.push_back(section);
    }
    // The sections known so far are replaced only after the whole list was read well. Whether
    // positions lie within the file is tested later, in readStored.
    if (filer.filerStatus() != Zorv::eOk || !areApart(list))
        return false;
    m_sections = joinTwins(list);
    return true;
}

bool DrawingFile::readRoot()
{
    const std::uint64_t position = m_state.head.root;
    SectionHead head;
    if (position < sizeof(FileHead) || position > m_state.size || !readAt(position, &head, sizeof head))
        return false;
    const std::optional<Section> root = head.at(position, m_state.size);
    const std::optional<Bytes> list = root ? read(*root) : std::nullopt;
    // The check has to match the one in the file head too, so a root that is whole but isn't the
    // one meant there is refused.
    return list && head.kind == SectionKind::Root && head.check == m_state.head.rootCheck && takeList(*list);
}

// Every section has its mark, at a multiple of eight. Whole ones are found wherever they lie. The last list
// of them tells the state that was saved last, and what is missing of it; without any, all that is found
// counts.
void DrawingFile::searchSections()
{
    constexpr std::size_t windowSize = 1 << 20;
    // A file full of marks that lie about their lengths would keep us here for ever.
    std::uint64_t patience = 16 * m_state.size;
    std::vector<Section> found;
    std::optional<Section> root;
    Bytes window(windowSize);
    for (std::uint64_t start = sizeof(FileHead); start < m_state.size && patience > 0;) {
        const std::size_t size = std::min<std::uint64_t>(windowSize, m_state.size - start);
        if (!readAt(start, window.data(), size))
            break; // cut meanwhile
        std::uint64_t next = start;
        for (; next + sizeof(SectionHead) <= start + size && patience > 0; next += 8) {
            SectionHead head;
            std::memcpy(&head, window.data() + (next - start), sizeof head);
            const std::optional<Section> section = head.at(next, m_state.size);
            if (!section)
                continue;
            patience -= std::min<std::uint64_t>(patience, section->storedSize);
            if (!readPacked(*section))
                continue;
            // Later roots replace earlier ones, so the last whole one in the file remains.
            if (section->kind == SectionKind::Root)
                root = section;
            else
                found.push_back(*section);
            // The loop adds 8 again and goes on right behind the section. That may lie beyond the
            // window, and the next window then starts there.
            next = section->end() - 8;
        }
        if (next == start)
            break; // no room for another one
        // A head cut by the end of the window is read again in full, as the new window begins at
        // it.
        start = next;
    }
    const std::optional<Bytes> list = root ? read(*root) : std::nullopt;
    m_hasList = list && takeList(*list);
    // Without a list the order in the file stands for age: the later copy counts as the newer one.
    if (!m_hasList)
        m_sections = joinTwins(found);
}

// Entities are left out, so damage in them shows only when they are read. The others are checked
// while still packed, which needs no password.
bool DrawingFile::isSmallPartWhole() const
{
    return std::all_of(m_sections.begin(), m_sections.end(), [this](const Section& section) {
        return section.kind == SectionKind::Entities || readPacked(section);
    });
}

// The position is given apart from the section so that a twin can be read with the same length.
std::optional<Bytes> DrawingFile::readStored(const Section& section, std::uint64_t position) const
{
    const std::uint64_t size = section.end() - section.position;
    // Subtracting after the first test can't wrap around, as adding could. In a file of 1000
    // bytes, 48 bytes at 960 are refused, since only 40 are left.
    if (position > m_state.size || size > m_state.size - position)
        return {};
    Bytes packed(size);
    if (!readAt(position, packed.data(), packed.size()) || !isWhole(packed))
        return {};
    return packed;
}

std::optional<Bytes> DrawingFile::readPacked(const Section& section) const
{
    std::optional<Bytes> packed = readStored(section, section.position);
    return packed || !section.twin ? std::move(packed) : readStored(section, section.twin);
}

// The key is null until unlock has succeeded. The lock itself is read through here as well, before
// there is a key.
std::optional<Bytes> DrawingFile::read(const Section& section) const
{
    const std::optional<Bytes> packed = readPacked(section);
    return packed ? unpackSection(*packed, m_secret.get()) : std::nullopt;
}

static bool isLock(const Section& section)
{
    return section.kind == SectionKind::Lock;
}

bool DrawingFile::isEncrypted() const
{
    return std::any_of(m_sections.begin(), m_sections.end(), isLock);
}

// Only the first one: each costs time, and a file may be full of them.
std::optional<Bytes> DrawingFile::lock() const
{
    const auto section = std::find_if(m_sections.begin(), m_sections.end(), isLock);
    return section != m_sections.end() ? read(*section) : std::nullopt;
}

// Tells whether a key is held afterwards. Without a readable lock, an earlier key stays as it was.
bool DrawingFile::unlock(const std::string& password)
{
    if (const std::optional<Bytes> found = lock())
        m_secret = EncryptionKey::open(*found, password);
    return m_secret != nullptr;
}

bool DrawingFile::unlock(const std::shared_ptr<const EncryptionKey>& secret)
{
    // A key that is open already serves here without its password, provided that it belongs to the
    // very lock of this file.
    if (secret && lock() == secret->lock())
        m_secret = secret;
    return m_secret != nullptr;
}

} // namespace zr
