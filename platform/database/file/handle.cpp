/*
 * Opens a drawing file for a caller and, if it is to be written, keeps others from it as long as
 * the handle lives. The lock is taken before the file is opened, so that what is read is what
 * stays there. A DrawingLock works between programs, while its owner entry tells the handles
 * within this one apart. KeepDrawingLock uses the same pair to ask for a path on behalf of a
 * handle that may already own it.
 */
#include "database/ZrDwgFileHandle.h"

#include <unistd.h>

#include "database/drawing_files.h"
#include "database/file/drawing_file.h"
#include "database/file/drawing_lock.h"
#include "pal/FileSystem.h"
#include "runtime/utf8.h"

using Quenlark::Zorvexa::PAL::FileSystem::exists;
using Quenlark::Zorvexa::PAL::FileSystem::getRealPath;

std::unique_ptr<ZrDwgFileHandle> ZrDwgFileHandle::open(const wchar_t* path, int mode,
                                                       Zorv::ErrorStatus& status, RecoverCallback)
{
    std::unique_ptr<ZrDwgFileHandle> handle(new ZrDwgFileHandle);
    handle->m_mode = mode;
    handle->m_path = path ? path : L"";
    status = Zorv::eNoFile;
    if (!path || !exists(path))
        return nullptr;
    status = Zorv::eOk;
    if (mode & kForWrite)
        status = handle->lockFor(path, mode & kIgnoreLock);
    // An exchange file gets its lock but no m_file. getVersion then works with an empty head, and
    // needsRecovery says false.
    if (status == Zorv::eOk && !(mode & kExchange)) // now nobody replaces it any more
        handle->m_file = zr::DrawingFile::open(path, mode & kRecover, status);
    return status == Zorv::eOk ? std::move(handle) : nullptr;
}

Zorv::ErrorStatus ZrDwgFileHandle::lockFor(const wchar_t* path, bool evenIfLocked)
{
    if (access(zr::toUtf8(path).c_str(), W_OK) != 0)
        return Zorv::eNoAccess;
    Zorv::ErrorStatus status = Zorv::eOk;
    m_realPath = getRealPath(path);
    const std::shared_ptr<zr::DrawingLock> lock = zr::DrawingLock::take(m_realPath, evenIfLocked, status);
    if (!lock)
        return status;
    // Having the lock isn't enough: another handle of this program may own the path. With
    // evenIfLocked the new handle takes its place.
    if (lock->ownerOf(m_realPath) && !evenIfLocked)
        return Zorv::eFileInUse;
    m_lock = lock;
    m_lock->setOwnerOf(m_realPath, this);
    return Zorv::eOk;
}

// A later handle may have become the owner through evenIfLocked; its entry must survive the end of
// this one.
ZrDwgFileHandle::~ZrDwgFileHandle()
{
    if (m_lock && m_lock->ownerOf(m_realPath) == this)
        m_lock->setOwnerOf(m_realPath, nullptr);
}

bool ZrDwgFileHandle::getVersion(int& version, int& maintenance) const
{
    const zr::FileHead head = m_file ? m_file->state().head : zr::FileHead{};
    version = static_cast<int>(head.version);
    maintenance = static_cast<int>(head.maintenance);
    return zrdbFindDwgVersion(version);
}

bool ZrDwgFileHandle::needsRecovery() const
{
    return m_file && m_file->isDamaged();
}

// Another owner gives eFileInUse, a lock held elsewhere stays eFileLocked, and other failures to
// take the lock count as eOk.
KeepDrawingLock::KeepDrawingLock(const wchar_t* path, const ZrDwgFileHandle* own)
{
    const ZrString realPath = getRealPath(path);
    m_lock = zr::DrawingLock::take(realPath, false, m_status);
    const void* const owner = m_lock ? m_lock->ownerOf(realPath) : nullptr;
    if (owner && owner != own)
        m_status = Zorv::eFileInUse;
    else if (m_status != Zorv::eFileLocked)
        m_status = Zorv::eOk; // a folder that can't be written shows when the drawing is written
}
KeepDrawingLock::~KeepDrawingLock() = default;

// For "a/plan.dwg" this looks for "a/plan.dwk"; a path without a dot gives false.
bool zrdbDwkFileExists(const wchar_t* path)
{
    const ZrString text = path;
    const std::size_t dot = text.rfind(L'.');
    return dot != ZrString::npos && exists((text.substr(0, dot) + L".dwk").c_str());
}
