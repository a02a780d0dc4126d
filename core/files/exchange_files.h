// Drawings in exchange formats, and the repair of damaged ones.
#pragma once

#include "base/forward.h"

int dxfout(const wchar_t* fileName, const wchar_t* extension); // 0, or -1
bool doOpenDxfFile(const wchar_t* fileName, ZrDbDatabase*& database);

class ZrAudit
{
public:
    // False: the drawing can't be examined.
    bool setUpRecoverInfo(ZrDbDatabase* database, bool fixErrors, bool printToCommandLine);
    int audit(bool fixErrors);
};
