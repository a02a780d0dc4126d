// Registers the commands that are built in.
#pragma once

void initCoreCommandsCanvasUI();
void dumpMemoryAllocations();             // DUMPMEMALLOC
bool zrediNewSetVar(const wchar_t* name); // for a variable that came later

// Drops DRGINSERT (kind 0) or XDRGINSERT (1) when nobody needs it any more; calls are counted.
void zap_drginsert(int kind);
void unzap_drginsert(int kind);
