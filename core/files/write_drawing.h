// From the drawing in memory to its file.
#pragma once

#include "base/forward.h"
#include "database/exchange_files.h"
#include "runtime/status.h"

class KeepDrawingLock;

// Into a new file, whole or not at all. The statuses are those of zrdbSaveAsDwg; eBadArgument without a
// drawing.
Zorv::ErrorStatus zrdbWriteCurDwg(const wchar_t* path, int version);

namespace SaveCpp
{
// Puts the new file under the name of the drawing, in one step. With ISAVEBAK the old one stays as ".bak". On
// failure the old drawing is as it was.
bool CycleFileNames(const wchar_t* newFile, const wchar_t* target);

// An old file stays until the new one is whole.
Zorv::ErrorStatus writeExchangeFile(ZrDbDatabase& drawing, const ZrString& path,
                                    const ZrDbExchangeOptions& options = {});
} // namespace SaveCpp
