/*
 * Writes a drawing file so that its target is replaced only by a whole one. Sections are packed by
 * workers but wait in one queue, which writeNext empties from the front, so the file keeps the
 * order in which they were added. Each one written or kept is entered in m_sections, from which
 * finish makes the root. create comes first, continueFrom next if an old file is to be built upon,
 * then the sections, and finish last. The first error stays in status and stops further writing.
 */
#include "database/file/output.h"

#include <cerrno>
#include <csignal>
#include <cstring>
#include <fcntl.h>
#include <linux/fs.h>
#include <sys/ioctl.h>
#include <unistd.h>

#include "pal/FileSystem.h"
#include "pal/system/descriptor.h"
#include "pal/workers.h"
#include "runtime/utf8.h"

namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;

namespace zr
{

// Looks at errno, so it has to be called before anything else can change it.
Zorv::ErrorStatus statusOfSystem()
{
    switch (errno) {
    case ENOSPC:
    case EDQUOT:
    case EFBIG: return Zorv::eDiskFull;
    case EACCES:
    case EPERM:
    case EROFS:
    case ENOENT: return Zorv::eNoAccess;
    default: return Zorv::eNotSaved;
    }
}

// A file that has a name but wasn't finished is removed. A nameless one vanishes with its
// descriptor.
DrawingOutput::~DrawingOutput()
{
    if (m_file < 0)
        return;
    close(m_file);
    if (!m_finished && !m_nameless)
        unlink(m_path.c_str());
}

Zorv::ErrorStatus DrawingOutput::create(const wchar_t* path)
{
    // A limit on the size of files must end the save, not the program.
    [[maybe_unused]] static const auto former = std::signal(SIGXFSZ, SIG_IGN);
    m_target = FileSystem::getRealPath(path); // a link stays one
    // Without a name until it is whole: a program that is killed leaves nothing behind.
    const std::string target = toUtf8(m_target), folder = target.substr(0, target.rfind('/') + 1);
    // "/a/b.dwg" gives the folder "/a/". Without a slash, npos + 1 wraps to 0, the folder is
    // empty, and "." stands in for it.
    m_file = open(folder.empty() ? "." : folder.c_str(), O_WRONLY | O_TMPFILE | O_CLOEXEC, 0666);
    m_nameless = m_file >= 0;
    if (!m_nameless) { // not every file system knows that
        chooseName();
        m_file = open(m_path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666);
    }
    if (m_file < 0)
        return status = statusOfSystem();
    const FileHead empty{}; // its place; a half file has no head
    write(&empty, sizeof empty);
    return status;
}

// One call may copy less than it was asked to, hence the loop. Zero means that the source ended
// too early and counts as a failure. Both descriptors move along.
static bool copyAll(int from, int to, std::uint64_t size)
{
    while (size > 0) {
        const ssize_t copied = copy_file_range(from, nullptr, to, nullptr, size, 0);
        if (copied <= 0)
            return false;
        size -= static_cast<std::uint64_t>(copied);
    }
    return true;
}

// Puts the old file's bytes at the start of the new one, so that its sections keep their positions
// and can be passed to keep. It has to come before any section is written, as those bytes would be
// replaced. On false nothing of the old file can be kept.
bool DrawingOutput::continueFrom(const ZrString& path, const FileState& state)
{
    const int from = DrawingFile::openUnchanged(path, state);
    if (from < 0)
        return false;
    bool isThere = ioctl(m_file, FICLONE, from) == 0;
    if (!isThere && copiesForClones)
        isThere = lseek(m_file, 0, SEEK_SET) == 0 && copyAll(from, m_file, state.size);
    close(from);
    // New sections begin at a multiple of 8: after 1001 bytes at 1008, after 1000 at 1000. The
    // seek is needed because cloning doesn't move the descriptor.
    const std::uint64_t start = isThere ? (state.size + 7) & ~std::uint64_t{7} : m_position;
    if (lseek(m_file, static_cast<off_t>(start), SEEK_SET) < 0) {
        fail(statusOfSystem());
        return false;
    }
    m_position = start;
    return isThere;
}

// If the target exists, the new file gets a name beside it and takes its place later; otherwise it
// gets the target's name at once.
void DrawingOutput::chooseName()
{
    m_isBeside = FileSystem::exists(m_target);
    m_path = toUtf8(m_isBeside ? FileSystem::unique_path(m_target + L".new-%%%%%%%%") : m_target);
}

// An old file keeps its rights, its group and whatever else belongs to it more than to its bytes.
bool DrawingOutput::giveName()
{
    // The name is chosen only now, so a target that appeared during the save is noticed. The link
    // through /proc gives the open, nameless file its name.
    if (m_nameless) {
        chooseName();
        const std::string nameless = "/proc/self/fd/" + std::to_string(m_file);
        if (linkat(AT_FDCWD, nameless.c_str(), AT_FDCWD, m_path.c_str(), AT_SYMLINK_FOLLOW) != 0)
            return false;
        m_nameless = false;
    }
    return !m_isBeside || putInPlace(fromUtf8(m_path), m_target);
}

void DrawingOutput::fail(Zorv::ErrorStatus why)
{
    if (status == Zorv::eOk)
        status = why;
}

// After an error nothing more is written, but the position goes on counting, so callers needn't
// stop at once.
void DrawingOutput::write(const void* bytes, std::size_t size)
{
    if (status == Zorv::eOk && !writeAll(m_file, {static_cast<const char*>(bytes), size}))
        fail(statusOfSystem());
    m_position += size;
}

void DrawingOutput::add(SectionKind kind, std::uint64_t key, Bytes contents)
{
    if (contents.size() > largestSection)
        return fail(Zorv::eObjectTooLarge);
    // Bounds the packed sections held in memory: with 4 workers, at most 10 wait before the oldest
    // is written, which may mean waiting for its worker.
    const std::size_t most = 2 * static_cast<std::size_t>(workerCount()) + 2;
    while (m_waiting.size() >= most)
        writeNext();
    constexpr std::size_t small = 4096; // packed before a worker would have begun
    if (contents.size() < small)
        return addPacked(std::make_shared<const Bytes>(packSection(kind, key, contents, secret.get())));
    // The worker gets its own share of the secret and the contents themselves, so it depends on
    // nothing that may change here.
    m_waiting.push_back({ahead([kind, key, bytes = std::move(contents), secret = secret] {
        return std::make_shared<const Bytes>(packSection(kind, key, bytes, secret.get()));
    })});
}

// The second copy is written by finish, behind all other sections, so that damage in one place is
// unlikely to hit both. A Lock section is left unencrypted even if there is a secret.
void DrawingOutput::addTwice(SectionKind kind, std::uint64_t key, Bytes contents)
{
    if (contents.size() > largestSection)
        return fail(Zorv::eObjectTooLarge);
    const EncryptionKey* const encryption = kind == SectionKind::Lock ? nullptr : secret.get();
    m_twins.push_back(std::make_shared<const Bytes>(packSection(kind, key, contents, encryption)));
    addPacked(m_twins.back());
}

void DrawingOutput::addPacked(std::shared_ptr<const Bytes> packed)
{
    std::promise<std::shared_ptr<const Bytes>> ready;
    ready.set_value(std::move(packed));
    m_waiting.push_back({ready.get_future()});
}

// The bytes are already in the file through continueFrom. The empty future tells writeNext to
// enter the section without writing it.
void DrawingOutput::keep(const Section& section)
{
    m_waiting.push_back({{}, section});
}

void DrawingOutput::writeNext()
{
    Item item = std::move(m_waiting.front());
    m_waiting.pop_front();
    if (item.packed.valid())
        writePacked(*item.packed.get());
    else
        m_sections.push_back(item.kept);
}

void DrawingOutput::writePacked(const Bytes& packed)
{
    SectionHead head;
    // Less than a head means that packing failed; nothing of the section may get into the file.
    if (packed.size() < sizeof head)
        return fail(Zorv::eNotSecured);
    std::memcpy(&head, packed.data(), sizeof head);
    m_sections.push_back({head.kind, head.key, m_position, head.storedSize, head.fullSize});
    write(packed.data(), packed.size());
}

// The twins come before the root, so that it lists both copies. The root itself is written twice,
// and the head takes m_position between the two writes, which is where the second copy begins.
void DrawingOutput::finish()
{
    while (!m_waiting.empty())
        writeNext();
    for (const std::shared_ptr<const Bytes>& twin : m_twins)
        writePacked(*twin);
    const Bytes root = packRoot(m_sections);
    write(root.data(), root.size());
    SectionHead rootHead;
    std::memcpy(&rootHead, root.data(), sizeof rootHead);

    FileHead head{{},
                  FileHead::usualLineEnds,
                  FileHead::usualName,
                  secret ? FileHead::encryptedLayout : FileHead::usualLayout,
                  static_cast<std::uint32_t>(version->version),
                  static_cast<std::uint32_t>(version->maintenance),
                  fingerprint,
                  m_position,
                  rootHead.check,
                  0};
    std::memcpy(head.tag.data(), version->tag, head.tag.size());
    // Computed once the tag is in place, as the last change to the head.
    head.check = head.computeCheck();
    write(root.data(), root.size());
    // The head goes in when all else is written, and the name is given after fsync, so that a
    // named file is a whole one. If any of this fails, m_finished stays false and the destructor
    // clears up.
    if (status == Zorv::eOk && (lseek(m_file, 0, SEEK_SET) != 0 ||
                                !writeAll(m_file, {reinterpret_cast<const char*>(&head), sizeof head}) ||
                                fsync(m_file) != 0 || !giveName()))
        fail(statusOfSystem());
    m_finished = status == Zorv::eOk;
}

} // namespace zr
