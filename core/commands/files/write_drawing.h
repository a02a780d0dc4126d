// From the drawing in memory to its file.
#pragma once

#include "base/forward.h"
#include "database/exchange_files.h"
#include "runtime/status.h"
#include "runtime/ZrString.h"

class KeepDrawingLock;
class ZrApDocImpDocument;

// As SaveCpp::writeDrawingFile; eBadArgument without a drawing.
[[nodiscard]] Zorv::ErrorStatus zrdbWriteCurDwg(const wchar_t* path, int version);
[[nodiscard]] Zorv::ErrorStatus zredWriteDwg(const wchar_t* path, bool makesThumbnail, int version);

namespace SaveCpp
{
// Before the current drawing is written: what the user sees now is part of it. No change that asks for a
// save.
void keepView(ZrDbDatabase& drawing);

// "plan.bak" for "plan.dwg". Beside a drawing its exchange file has "plan.dxf.bak", and a template likewise:
// else the drawing's backup would be gone.
ZrString backupOf(const ZrString& path);

// As that backup, if the user wants one. False: it can't be kept.
bool KeepOldFile(const ZrDbDatabase& drawing, const wchar_t* file);

// Puts the drawing's new file under its name, in one step. With ISAVEBAK the old one stays as its backup,
// with the drawing's password if it has got one. On failure the old file is as it was.
bool CycleFileNames(const ZrDbDatabase& drawing, const wchar_t* newFile, const wchar_t* target);

// The current document's own file was given other contents, by the user's wish: the drawing goes on in it.
// Where they are only a part of the drawing, the rest has yet to be saved.
void goOnInReplacedFile(ZrApDocImpDocument& document, const ZrString& file, bool isPart);

// Both: an old file stays until the new one is whole. The statuses are those of zrdbSaveAsDwg.
[[nodiscard]] Zorv::ErrorStatus writeDrawingFile(ZrDbDatabase& drawing, const ZrString& path, int version);
[[nodiscard]] Zorv::ErrorStatus writeExchangeFile(ZrDbDatabase& drawing, const ZrString& path,
                                                  const ZrDbExchangeOptions& options = {});
ZrString whyNotWritten(Zorv::ErrorStatus status, const ZrString& path); // for users
} // namespace SaveCpp
