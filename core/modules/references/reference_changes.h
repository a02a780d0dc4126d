// Attaching, reloading and resolving references as other modules do it.
#pragma once

#include <vector>

#include "base/forward.h"
#include "database/ZrDbObject.h"
#include "references/reference_changes.h"
#include "runtime/forward.h"
#include "runtime/status.h"
#include "runtime/ZrStringArray.h"

void applyXrefDialogChanges(const std::vector<ZrEdXrefDlgHook*>& changes); // one after the other

// Bring another drawing into the current one, where the user shows the place, and with `asksAngle` the angle.
Zorv::ErrorStatus zredXrefUserAttach(const wchar_t* path, const wchar_t* name, ZrDbObjectId* block = nullptr,
                                     ZrDbObjectId* reference = nullptr, const XrefPlace& place = {},
                                     bool asksAngle = false);
Zorv::ErrorStatus zredXrefUserOverlay(const wchar_t* path, const wchar_t* name, ZrDbObjectId* block = nullptr,
                                      ZrDbObjectId* reference = nullptr, const XrefPlace& place = {},
                                      bool asksAngle = false);

// The same without asking, as a drawing that lies over this one only for a while.
Zorv::ErrorStatus zrediXrefTraceOverlay(const wchar_t* path, const wchar_t* name,
                                        ZrDbObjectId* block = nullptr, ZrDbObjectId* reference = nullptr,
                                        const XrefPlace& place = {}, ZrDbDatabase* host = nullptr);

// Into the model of the drawing that programs work with, and nothing is read: the file is when the drawing is
// opened the next time, or with `unloaded` when somebody reloads it. No name: that of the file.
Zorv::ErrorStatus zredXrefAttach(const wchar_t* path, const wchar_t* name, bool unloaded, ZrDbObjectId* block,
                                 ZrDbObjectId* reference, const XrefPlace& place);
// Into the drawing that a loaded reference shows, as it is here: whoever wants it in that one's file, too,
// saves its database.
Zorv::ErrorStatus zredXrefAttach(ZrDbObjectId within, const wchar_t* path, const wchar_t* name,
                                 ZrDbObjectId* block = nullptr, ZrDbObjectId* reference = nullptr,
                                 const XrefPlace& place = {});

Zorv::ErrorStatus zredXrefForceReload(const ZrDbObjectIdArray& blocks, bool quiet = false,
                                      ZrDbDatabase* host = nullptr); // also of files that haven't changed
Zorv::ErrorStatus zredXrefResolve(ZrDbDatabase* host, bool quiet = false); // of a drawing without a document

// Attaches the file, as the user says then, and asks where it is shown. False: that failed.
bool XAttachCmd(const wchar_t* file);
// What XDRGINSERT attaches next.
void zredXrefDrgpreset(const wchar_t* name, const wchar_t* file, const ZrGePoint3d* point,
                       const ZrGeScale3d* scale, double rotation, unsigned prompts);

Zorv::ErrorStatus RemoveXrefIconFromStatusBar(ZrDocGlobals& drawing);

// For programs. Null: the drawing that they work with. eLocked: its document is in use.
Zorv::ErrorStatus zredXrefUnload(const wchar_t* name, bool quiet = false, ZrDbDatabase* host = nullptr);
Zorv::ErrorStatus zredXrefDetach(const wchar_t* name, bool quiet = false, ZrDbDatabase* host = nullptr);
Zorv::ErrorStatus zredXrefReload(const wchar_t* name, bool quiet = false, ZrDbDatabase* host = nullptr);
Zorv::ErrorStatus zredXrefReload(const ZrDbObjectIdArray& blocks, bool quiet = false,
                                 ZrDbDatabase* host = nullptr);
Zorv::ErrorStatus zredXrefBind(const wchar_t* name, bool mergesNames, bool quiet = false,
                               ZrDbDatabase* host = nullptr); // eBadArgument: it isn't loaded
// With TellsUnknown the result is eProxiesSkipped where objects stayed behind whose module is missing.
namespace BindFlag
{
inline constexpr unsigned TellsUnknown = 1;
}
Zorv::ErrorStatus zredXrefBind(const wchar_t* name, bool mergesNames, bool quiet, unsigned flags,
                               ZrDbDatabase* host = nullptr);

// Dimensions, leaders, notes and tolerances get the fields of others, one by one, where both are of one
// class. eBadArgument: the lists aren't of one length. What can't be opened is left out.
Zorv::ErrorStatus updateFieldObjectsContents(const ZrDbObjectIdArray& from, const ZrDbObjectIdArray& to);
