// Drawings can't be repaired yet, and each call says so.
#include "files/exchange_files.h"

bool ZrAudit::setUpRecoverInfo(ZrDbDatabase*, bool, bool)
{
    return false;
}

int ZrAudit::audit(bool)
{
    return 0;
}
