// Drawings in exchange formats can't be written or read yet, and each call says so.
#include "files/exchange_files.h"

int dxfout(const wchar_t*, const wchar_t*)
{
    return -1;
}

bool doOpenDxfFile(const wchar_t*, ZrDbDatabase*&)
{
    return false;
}

bool ZrAudit::setUpRecoverInfo(ZrDbDatabase*, bool, bool)
{
    return false;
}

int ZrAudit::audit(bool)
{
    return 0;
}
