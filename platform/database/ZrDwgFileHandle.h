// A drawing file that somebody holds: known to be one, and locked when it is to be written again.
#pragma once

#include <memory>

#include "runtime/status.h"
#include "runtime/ZrString.h"

namespace zr
{
class DrawingFile;
class DrawingLock;
} // namespace zr

class ZrDwgFileHandle
{
public:
    enum Mode : int {
        kForWrite = 1,   // locked until the handle goes; else others may hold it too
        kPartial = 2,    // only some of its entities are wanted
        kRecover = 4,    // damaged files are opened as well
        kIgnoreLock = 8, // for writing, whoever holds it
        kNotSearched = 32,
        kExchange = 64 // a file that is read as a whole: only the lock matters
    };
    using RecoverCallback = int (*)(int, int, int, int);

    // Null when it can't be had, and why:
    //   eNoFile, eNoAccess            not there; not for this user, or in a folder that can't be written
    //   eFileLocked, eFileInUse       held by another program; by another document of this one
    //   eWrongFileType                empty, cut, or no drawing's head
    //   eForeignFormat, eNewerFormat  another program's format; one of a newer version of this program
    static std::unique_ptr<ZrDwgFileHandle> open(const wchar_t* path, int mode, Zorv::ErrorStatus& status,
                                                 RecoverCallback callback = nullptr);
    ~ZrDwgFileHandle();
    ZrDwgFileHandle(const ZrDwgFileHandle&) = delete;
    ZrDwgFileHandle& operator=(const ZrDwgFileHandle&) = delete;

    const ZrString& fileName() const { return m_path; } // in full
    bool getVersion(int& version, int& maintenance) const;
    bool isRecovering() const { return m_mode & kRecover; }
    bool needsRecovery() const; // its tables are damaged

    const std::shared_ptr<zr::DrawingFile>& file() const { return m_file; } // null: an exchange file
    const std::shared_ptr<zr::DrawingLock>& lock() const { return m_lock; }

private:
    ZrDwgFileHandle() = default;
    Zorv::ErrorStatus lockFor(const wchar_t* path, bool evenIfLocked);

    std::shared_ptr<zr::DrawingFile> m_file;
    std::shared_ptr<zr::DrawingLock> m_lock;
    ZrString m_path, m_realPath; // the latter without links
    int m_mode = 0;
};

// Keeps a drawing locked while its handles are closed and its file is replaced; the next handle that opens
// it takes the lock over. Takes the lock when nobody has it, so it also guards a drawing that is new.
class KeepDrawingLock
{
public:
    // `own`: the handle of whoever replaces the file, null when none holds it.
    explicit KeepDrawingLock(const wchar_t* path, const ZrDwgFileHandle* own = nullptr);
    ~KeepDrawingLock();
    KeepDrawingLock(const KeepDrawingLock&) = delete;
    KeepDrawingLock& operator=(const KeepDrawingLock&) = delete;

    // eOk; eFileLocked, eFileInUse: another program or document works on it, so leave it alone.
    Zorv::ErrorStatus status() const { return m_status; }

private:
    std::shared_ptr<zr::DrawingLock> m_lock;
    Zorv::ErrorStatus m_status = Zorv::eOk;
};

// True when a program of another kind marked the drawing as its own with a file beside it.
bool zrdbDwkFileExists(const wchar_t* path);
