// Tells everybody who listens what happens in the editor. Before the editor starts and after it ended,
// nobody hears anything: statuses answer eOk, questions answer true.
#pragma once

#include "base/forward.h"
#include "runtime/status.h"
#include "runtime/ZrArray.h"

// Declares the free functions through which the rest of the program reports editor events, so that
// a caller needs neither the editor object nor the listener classes. Most return nothing and
// merely inform. Those that return bool or a status are questions asked before something happens,
// and the caller must heed the answer. Operations with a beginning and several possible ends have
// a function for each, and the caller has to send the one that fits.
class ZorvAppInfo;

// Commands. False: a listener doesn't want the command to start.
bool zredSendCommandWillStart(const wchar_t* name);
// Send exactly one of these three for each command that started. ZrUndoRedoReactorManagerImp takes
// one running command off its stack for each, so a missing one leaves it believing that the
// command still runs.
void zredSendCommandEnded(const wchar_t* name);
void zredSendCommandCancelled(const wchar_t* name);
void zredSendCommandFailed(const wchar_t* name);
// No command has the name; these modules could bring it.
void zredSendUnknownCommand(const wchar_t* name, ZrArray<ZorvAppInfo*>* applications);
void zredSendCmdIUnkModified(const wchar_t* name);
void zredSendLispWillStart(const wchar_t* text);
void zredSendLispEnded();
void zredSendLispCancelled();
void zredSendMenuMacroWillStart(const wchar_t* macro);
void zredSendMenuMacroEnded(const wchar_t* macro);
void zredSendMenuMacroCancelled(const wchar_t* macro);
void zredSendModelessOperationStart(const wchar_t* context);
void zredSendModelessOperationEnded(const wchar_t* context);
void zredSendScriptActivated(const wchar_t* path);
void zredSendScriptDeactivated(const wchar_t* path);
void zredSendScriptDiscarded(const wchar_t* path);

// Pointer, in world coordinates.
void zredSendBeginSingleClick(const ZrGePoint3d& point);
void zredSendBeginDoubleClick(const ZrGePoint3d& point);
void zredSendBeginRightClick(const ZrGePoint3d& point);

// System variables. Silent while a drawing is being set up.
void zredSendSysVarWillChange(const wchar_t* name);
// Sent also when the change failed, with success false, so that each announcement can have its
// counterpart.
void zredSendSysVarChanged(const wchar_t* name, bool success);

// Undo.
void zredSendUndoSubcommandAuto(int activity, bool state);
void zredSendUndoSubcommandControl(int activity, int option);
void zredSendUndoSubcommandBegin(int activity);
void zredSendUndoSubcommandEnd(int activity);
void zredSendUndoSubcommandMark(int activity);
void zredSendUndoSubcommandBack(int activity);
void zredSendUndoSubcommandNumber(int activity, int steps);
void zredSendRedoSubcommandNumber(int activity, int steps);
// Within a tracked command each call counts as one more step that the command can undo itself.
void zredSendUndoWriteBoundary(int kind);
// Send the number of steps, not the number left: with 3 counted and 2 given here, 1 remains.
void zredSendSubcommandsWillBeUndone(int steps);

// Selection and view.
void zredSendPickfirstModified();
void zredSendViewChanged();
void zredSendDwgViewResized(long long window);
void zredSendDocFrameMovedOrResized(long long window, bool moved);
void zredSendMainFrameMovedOrResized(long long window, bool moved);
void zredSendFullRegenWillStart(ZrDbDatabase* database);
void zredSendFullRegenEnded(ZrDbDatabase* database, const ZrArray<int>& viewports);
void zredSendLayoutToBeSwitched(const wchar_t* from, const wchar_t* to);
void zredSendLayoutSwitched(const wchar_t* name);

// Drawings. eVetoed: a listener doesn't want it.
void zredSendBeginDwgOpen(const wchar_t* fileName);
void zredSendEndDwgOpen(const wchar_t* fileName, ZrDbDatabase* database);
// Names no database, as the current drawing is passed to the listeners. The DXF notices below work
// the same way.
void zredSendDwgFileOpened(const wchar_t* fileName);
// Ask before writing. On any status but eOk the save shouldn't go on.
Zorv::ErrorStatus zredSendBeginSave(ZrDbDatabase* database, const wchar_t* fileName);
void zredSendSaveComplete(ZrDbDatabase* database, const wchar_t* fileName);
// Takes the reason both as a status and as text.
void zredSendAbortSave(ZrDbDatabase* database, Zorv::ErrorStatus why, const wchar_t* text);
void zredSendBeginDxfIn();
void zredSendAbortDxfIn();
void zredSendDxfInComplete();
void zredSendBeginDxfOut();
void zredSendAbortDxfOut();
void zredSendDxfOutComplete();
void zredSendBeginInsert(ZrDbDatabase* to, const wchar_t* blockName, ZrDbDatabase* from);
// Differs from the one above in the second parameter: a matrix in place of a block name.
void zredSendBeginInsert(ZrDbDatabase* to, const ZrGeMatrix3d& matrix, ZrDbDatabase* from);
void zredSendOtherInsert(ZrDbDatabase* to, ZrDbIdMapping& mapping, ZrDbDatabase* from);
void zredSendAbortInsert(ZrDbDatabase* to);
void zredSendEndInsert(ZrDbDatabase* to);
// The pointer is passed by reference, so whoever receives it can make the caller's own variable
// point elsewhere. The three overloads stand for a part with an insertion point, a block, and a
// whole drawing.
void zredSendBeginWblock(ZrDbDatabase* to, ZrDbDatabase* from, const ZrGePoint3d*& insertionPoint);
void zredSendBeginWblock(ZrDbDatabase* to, ZrDbDatabase* from, ZrDbObjectId block);
void zredSendBeginWblock(ZrDbDatabase* to, ZrDbDatabase* from);
void zredSendOtherWblock(ZrDbDatabase* to, ZrDbIdMapping& mapping, ZrDbDatabase* from);
void zredSendAbortWblock(ZrDbDatabase* to);
void zredSendEndWblock(ZrDbDatabase* to);
void zredSendBeginDeepClone(ZrDbDatabase* to, ZrDbIdMapping& mapping);
// The status travels through the pointer and not as a result, so the caller has to look at it
// after the call.
void zredSendBeginDeepCloneXlation(ZrDbIdMapping& mapping, Zorv::ErrorStatus* result);
void zredSendAbortDeepClone(ZrDbIdMapping& mapping);
void zredSendEndDeepClone(ZrDbIdMapping& mapping);

// The end.
Zorv::ErrorStatus zredSendBeginDocCloseAndAbort(ZrDbDatabase* database);
Zorv::ErrorStatus zredSendBeginCloseAll();
// Ask this before zredSendQuitWillStart. If the answer is a refusal, the quitting is off.
Zorv::ErrorStatus zredSendBeginQuit();
void zredSendQuitAborted();
void zredSendQuitWillStart();
