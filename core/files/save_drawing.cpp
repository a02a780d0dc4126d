// Drawings can't be written yet, and each call says so.
#include "files/save_drawing.h"
#include "files/exchange_files.h"

bool SaveDrawingCommands(SaveCmdType, int)
{
    return false;
}

void plusSaveAs() {}

void fireAutoSave() {}

bool OleServerSaveFirstTime()
{
    return false;
}

int OleAskSave()
{
    constexpr int noQuestion = 3;
    return noQuestion;
}

int dxfout(const wchar_t*, const wchar_t*)
{
    // The header knows two results, 0 and -1, and 0 would pass for a written file.
    return -1;
}

bool doOpenDxfFile(const wchar_t*, ZrDbDatabase*&)
{
    // The reference stays as the caller set it, so test the result before using the database.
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
