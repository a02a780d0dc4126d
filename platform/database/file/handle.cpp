#include "database/ZrDwgFileHandle.h"

std::unique_ptr<ZrDwgFileHandle> ZrDwgFileHandle::open(const wchar_t*, int, Zorv::ErrorStatus& status,
                                                       RecoverCallback)
{
    status = Zorv::eNotHandled;
    return nullptr;
}
ZrDwgFileHandle::~ZrDwgFileHandle() = default;
const ZrString& ZrDwgFileHandle::fileName() const
{
    static const ZrString none;
    return none;
}
bool ZrDwgFileHandle::getVersion(int&, int&) const
{
    return false;
}
bool ZrDwgFileHandle::isForWrite() const
{
    return m_lock != nullptr;
}
bool ZrDwgFileHandle::needsRecovery() const
{
    return false;
}
bool ZrDwgFileHandle::isSigned() const
{
    return false;
}
bool ZrDwgFileHandle::holdsFile() const
{
    return m_lock != nullptr;
}
KeepDrawingLock::KeepDrawingLock(const wchar_t*, const ZrDwgFileHandle*) {}
KeepDrawingLock::~KeepDrawingLock() = default;
bool zrdbDwkFileExists(const wchar_t*)
{
    return false;
}
