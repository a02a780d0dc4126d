#include "database/drawing_files.h"

#include "database/ZrDbDatabase.h"
#include "database/ZrDwgFileHandle.h"

Zorv::ErrorStatus zrdbReadDrawing(ZrDbDatabase*& database, ZrDwgFileHandle&, ZrDbAuditInfo*, const wchar_t*)
{
    database = nullptr;
    return Zorv::eNotHandled;
}
Zorv::ErrorStatus zrdbPostInitialReadActions(ZrDbDatabase*)
{
    return Zorv::eOk;
}
const ZrDwgVersion* zrdbFindDwgVersion(int)
{
    return nullptr;
}

struct DwgFileInt::Writer {
};
DwgFileInt::DwgFileInt() = default;
DwgFileInt::~DwgFileInt() = default;
std::unique_ptr<DwgFileInt> DwgFileInt::openForWrite(const wchar_t*, int, Zorv::ErrorStatus& status)
{
    status = Zorv::eNotHandled;
    return nullptr;
}
Zorv::ErrorStatus DwgFileInt::close()
{
    return Zorv::eNotHandled;
}
Zorv::ErrorStatus zrdbSaveAsDwg(ZrDbDatabase*, DwgFileInt&)
{
    return Zorv::eNotHandled;
}
ZrString getDWGTempFileName(const wchar_t*, const wchar_t*)
{
    return {};
}
bool fileIsAsRead(const ZrDbDatabase*, const wchar_t*)
{
    return true;
}

Zorv::ErrorStatus ZrDbDatabase::readDwgFile(const wchar_t*, const wchar_t*)
{
    return Zorv::eNotHandled;
}
Zorv::ErrorStatus ZrDbDatabase::closeInput(bool)
{
    return Zorv::eOk;
}
const ZrString& ZrDbDatabase::getFilename() const
{
    static const ZrString none;
    return none;
}
int ZrDbDatabase::originalFileVersion() const
{
    return 0;
}
bool ZrDbDatabase::isPartiallyOpened() const
{
    return false;
}
bool ZrDbDatabase::isEmptyDrawing() const
{
    return false;
}
void ZrDbDatabase::setEmptyDrawing() {}
