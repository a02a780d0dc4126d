// Who works on a drawing. The lock is the system's own on a file beside the drawing, so it outlives the
// replacing of the drawing itself, and goes with a program that crashes. The file also names the user, for
// others who want the drawing.
//
// Drawings that differ in their extensions only, such as one and the template made of it, share the lock
// between programs; exchange files have their own.
#pragma once

#include <map>
#include <memory>
#include <string>

#include "runtime/status.h"
#include "runtime/ZrString.h"

namespace zr
{

class DrawingLock
{
public:
    // The lock of that drawing, shared with whoever has it in this program; null when another program has it
    // (eFileLocked) or there is nothing to lock.
    static std::shared_ptr<DrawingLock> take(const ZrString& path, bool evenIfLocked,
                                             Zorv::ErrorStatus& status);
    ~DrawingLock();
    DrawingLock(const DrawingLock&) = delete;
    DrawingLock& operator=(const DrawingLock&) = delete;

    // The handle that writes the drawing; one at a time.
    const void* ownerOf(const ZrString& path) const;
    void setOwnerOf(const ZrString& path, const void* handle); // null: none any more

private:
    DrawingLock() = default;
    Zorv::ErrorStatus lock(const std::string& base, const std::string& drawing, bool evenIfLocked);
    void signFor() const;

    std::string m_base; // see lock_names.h
    std::string m_name; // the lock file, empty when the drawing itself is locked
    int m_file = -1;
    std::map<ZrString, const void*> m_owners;
};

} // namespace zr
