// Drawings that a drawing shows without holding them. A block record names the file, and references to that
// block show its model space as it is now. The layers, linetypes, text and dimension styles of the file stand
// in the drawing as "reference|name", so the user can change how they look here.
#pragma once

#include <set>

#include "database/symbol_kinds.h"
#include "database/ZrDbBlockTableRecord.h"
#include "runtime/ZrString.h"

// Loads what the drawing refers to, and what those drawings refer to; `onlyNew`: what wasn't looked for yet.
// Files that are missing or damaged, and those that would show themselves, are told and left out.
Zorv::ErrorStatus zrdbResolveCurrentXRefs(ZrDbDatabase* host, bool onlyNew = false);

// Makes a block that shows the file, and loads it. eKeyExists: the name is taken; eFileNotFound and others:
// nothing was made.
Zorv::ErrorStatus zrdbAttachXref(ZrDbObjectId& block, ZrDbDatabase* host, const wchar_t* path,
                                 const wchar_t* name, bool overlay = false);
// Only names the file, which is read when the drawing is opened the next time; `unloaded`: when somebody
// reloads it.
Zorv::ErrorStatus zrdbNameXref(ZrDbObjectId& block, ZrDbDatabase* drawing, const wchar_t* path,
                               const wchar_t* name, bool overlay = false, bool unloaded = false);
// One that was just named in the drawing of a loaded reference, which shows it here from now on.
Zorv::ErrorStatus zrdbLoadWithin(ZrDbObjectId reference, ZrDbObjectId named);
// Reads the file again. When that isn't possible, what was read before is still shown.
Zorv::ErrorStatus zrdbReloadXref(ZrDbObjectId block);
// It shows nothing until it is loaded again.
Zorv::ErrorStatus zrdbUnloadXref(ZrDbObjectId block);
// Erases the block, all references to it, and what only it needed.
Zorv::ErrorStatus zrdbDetachXref(ZrDbObjectId block);

// Its contents become those of the block, and the file isn't needed any more. "site|walls" becomes
// "site$0$walls", or with `mergesNames` the drawing's own "walls". eNotBound: it isn't loaded, or one that it
// refers to; nothing was changed.
Zorv::ErrorStatus zrdbBindXref(ZrDbObjectId block, bool mergesNames);

// Single symbols of references, by patterns of their names here: "site|walls". Blocks lie in the drawing that
// is referred to, all others in the host.
enum ZrXrefSubCommand : int { // for those who listen; numbered as the options of -XREF, which have no more
    kBindReferences = 1,
    kDetachReferences = 2,
    kUnloadReferences = 4,
    kReloadReferences = 5,
    kBindSymbols = 10
};
ZrDbObjectIdArray buildXdepList(const wchar_t* typed, SymbolKind kind, const ZrDbDatabase* host);
// Under which reference the host knows the symbol: "site". Empty: it comes from none.
ZrString zrdbReferenceOf(ZrDbObjectId symbol, const ZrDbDatabase* host);
// They become the host's own with all that they need, named as above; the reference stays. `skipsProxies`:
// blocks held entities of unknown classes, which stay behind.
Zorv::ErrorStatus xbindGuts(const ZrDbObjectIdArray& symbols, ZrDbDatabase* host, bool mergesNames,
                            bool& skipsProxies);

// All that shows other drawings is to be drawn anew.
void zrdbRegenXrefs(ZrDbDatabase* host);
// What shows one of these blocks in their drawing, also through other blocks and references.
ZrDbObjectIdArray zrdbReferencesShowing(std::set<const ZrDbStub*> blocks);
// The same for all saves of a drawing, whose objects keep their handles. Empty: its file doesn't tell, and
// may count them anew each time.
ZrString zrdbOriginOfFile(const ZrDbDatabase& file);
bool zrdbIsAttachedDrawing(ZrDbObjectId object); // a place where another drawing is seen
// References of the drawing whose files can't be reached now. False: there are none.
bool zrdbComparableXref(const ZrDbDatabase* host, ZrDbObjectIdArray& blocks);

// The file that such a drawing was read from; empty for others.
ZrString zrdbOriginalXrefFullPathFor(const ZrDbDatabase* referenced);
// Whether the file that the reference shows was saved anew since its drawing was, whatever their dates say.
// False also where nobody knows.
bool zrdbShowsOtherSave(ZrDbObjectId block, const ZrDbDatabase* shown);
// Where the file is that a reference names: as the path says, beside the drawing that names it, along the
// search path. Empty: nowhere.
ZrString zrdbFindXrefFile(const wchar_t* path, const wchar_t* folderOfDrawing, ZrDbDatabase* host);
// What the drawing shows is found from now on wherever its own file will lie.
void zrdbNameReferencesInFull(ZrDbDatabase* drawing); // and pictures
void zrdbNameFilesInFull(ZrDbDatabase* drawing);      // fonts, too. It has no file yet
// Whether the file was found by its name alone: another one may have that, too. The folder is the drawing's.
bool zrdbIsStandIn(const ZrString& file, const ZrString& path, const ZrString& folder);
// The same of a path that the drawing has kept: there a name alone doesn't mean the folder in which the
// program happened to be started, though it is looked for there, too.
bool zrdbIsOtherThanNamed(const ZrString& file, const ZrString& path, const ZrString& folder);
// Such a file that a reference shows. Empty: it shows the one that it names, or nothing.
ZrString zrdbStandInFor(ZrDbObjectId reference);
// From a folder to a file: "../plans/site.dwg". Empty when there is no such way.
ZrString zrdbConstructRelativePath(const ZrString& file, const ZrString& folder);
