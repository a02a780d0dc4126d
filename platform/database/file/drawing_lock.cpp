/*
 * Takes, shares and gives back the right to work on a drawing. DrawingLock::take looks first for a
 * lock that this program holds under the same base name, and otherwise has lock() open the lock
 * file, put flock on it and sign it. When no lock file can be opened, flock goes on the drawing
 * itself. The table of held locks has weak pointers, so a lock ends with its last user, whose
 * release runs the destructor.
 */
#include "database/file/drawing_lock.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include "database/lock_names.h"
#include "database/ZrDbDate.h"
#include "pal/FileSystem.h"
#include "pal/Process.h"
#include "pal/system/descriptor.h"
#include "runtime/utf8.h"

// A dot counts only after the last slash: /a.b/plan stays whole, /a/plan.dwg becomes /a/plan, and
// /a/plan.dxf stays whole and so gets a lock file of its own.
ZrString zrdbLockBase(const ZrString& path)
{
    const std::size_t dot = path.rfind(L'.'), slash = path.rfind(L'/');
    const bool hasExtension = dot != path.npos && (slash == path.npos || dot > slash);
    return !hasExtension || path.substr(dot).equalsNoCase(L".dxf") ? path : ZrString(path.substr(0, dot));
}

namespace zr
{
namespace
{

// Locks that this program holds, by their names. Main thread.
std::map<std::string, std::weak_ptr<DrawingLock>>& heldLocks()
{
    static std::map<std::string, std::weak_ptr<DrawingLock>> locks;
    return locks;
}

std::string now()
{
    const ZrDbDate date(ZrDbDate::kLocalNow);
    return toUtf8(ZrString::format(L"%04d-%02d-%02d %02d:%02d", date.year(), date.month(), date.day(),
                                   date.hour(), date.minute()));
}

// Compares device and inode of the open file with those of the name. Between open and flock the
// earlier holder may have removed the file; a lock on it would then keep nobody out, since others
// make a new file under that name.
bool isStillNamed(int file, const std::string& name)
{
    struct stat opened {
    }, named{};
    return fstat(file, &opened) == 0 && stat(name.c_str(), &named) == 0 && opened.st_ino == named.st_ino &&
           opened.st_dev == named.st_dev;
}

// A link that came with the drawing would lead to the user's own files.
void writeText(const std::string& name, const std::string& text)
{
    const int file = open(name.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC | O_NOFOLLOW, 0666);
    if (file < 0)
        return;
    writeAll(file, text);
    close(file);
}

} // namespace

std::shared_ptr<DrawingLock> DrawingLock::take(const ZrString& path, bool evenIfLocked,
                                               Zorv::ErrorStatus& status)
{
    const std::string drawing = toUtf8(path), base = toUtf8(zrdbLockBase(path));
    std::weak_ptr<DrawingLock>& held = heldLocks()[base];
    status = Zorv::eOk;
    // flock treats separate opens of a file as rivals even within one program, so a second lock
    // here would be refused because of our own first one.
    if (std::shared_ptr<DrawingLock> ours = held.lock())
        return ours;
    const std::shared_ptr<DrawingLock> lock(new DrawingLock);
    status = lock->lock(base, drawing, evenIfLocked);
    if (status != Zorv::eOk)
        return nullptr;
    held = lock;
    return lock;
}

Zorv::ErrorStatus DrawingLock::lock(const std::string& base, const std::string& drawing, bool evenIfLocked)
{
    m_base = base;
    const std::string name = base + ".DWL2";
    for (;;) {
        // No O_TRUNC: until flock succeeds, the text may be that of another user who holds the
        // lock.
        m_file = open(name.c_str(), O_RDWR | O_CREAT | O_CLOEXEC | O_NOFOLLOW, 0666);
        const bool ours = m_file >= 0;
        if (!ours) // another user's
            m_file = open(name.c_str(), O_RDONLY | O_CLOEXEC | O_NOFOLLOW);
        const bool beside = m_file >= 0;
        if (!beside) // nobody can write there: those who read may still agree who of them holds it
            m_file = open(drawing.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK);
        if (m_file < 0)
            return errno == ENOENT ? Zorv::eNoFile : Zorv::eNoAccess;
        // m_name is still empty here, so a drawing opened in spite of another's lock won't delete
        // that user's files in the destructor.
        if (flock(m_file, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK)
            return evenIfLocked ? Zorv::eOk : Zorv::eFileLocked;
        if (!beside)
            return Zorv::eOk;
        if (ours && isStillNamed(m_file, name)) {
            m_name = name;
            signFor();
            return Zorv::eOk;
        }
        if (!ours && unlink(name.c_str()) != 0) // left by a crash; it locks as well as a new one
            return Zorv::eOk;
        close(m_file); // or its owner took it away just now
    }
}

void DrawingLock::signFor() const
{
    namespace Platform = Quenlark::Zorvexa::PAL::Platform;
    const std::string user = Platform::userName(), machine = Platform::machineName(), date = now();
    if (ftruncate(m_file, 0) == 0)
        writeAll(m_file, "<username>" + user + "</username>\n<machinename>" + machine +
                             "</machinename>\n<datetime>" + date + "</datetime>\n");
    writeText(m_base + ".DWL", user + '\n' + machine + '\n' + date + '\n');
}

DrawingLock::~DrawingLock()
{
    // The files go while flock is still held. After close another program could lock the same
    // file, and we would take its name away.
    if (!m_name.empty()) {
        unlink((m_base + ".DWL").c_str());
        unlink(m_name.c_str());
    }
    if (m_file >= 0)
        close(m_file);
}

const void* DrawingLock::ownerOf(const ZrString& path) const
{
    const auto found = m_owners.find(path);
    return found == m_owners.end() ? nullptr : found->second;
}

void DrawingLock::setOwnerOf(const ZrString& path, const void* handle)
{
    m_owners[path] = handle;
}

} // namespace zr
