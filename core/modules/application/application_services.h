// Undo, saving, window messages and help as other modules reach them.
#pragma once

#include "application/ZrApAppImp.h"
#include "runtime/status.h"

class ZrApVpMaximizeReactor;

Zorv::ErrorStatus zredSetUndoMark(bool begin); // begins or ends a group that UNDO takes back as one
bool zredUndoOrRedoInProgress();
void zredSetDrawingUnnamed(); // the next save asks for a name
void zredSendDocumentBecomingNonCurrent();
bool zredCurDocIsLockingChangeInProgress();
void zredSetVpMaximizeReactor(ZrApVpMaximizeReactor* reactor);
bool zrediIsDocumentOpening(); // any one

// The first refusal ends the call; what was disabled before it stays so.
Zorv::ErrorStatus zredDisableSaveAsFormats(bool exchange, bool templates, bool standards, bool olderDrawings,
                                           bool olderExchange);

bool zredRegisterWatchWinMsg(MessageObserver function);
bool zredRemoveWatchWinMsg(MessageObserver function);
bool zredRegisterFilterWinMsg(MessageFilter function);
bool zredRemoveFilterWinMsg(MessageFilter function);
bool zredRemoveOnModal(ModalFunction function);

const wchar_t* zrediIconPath();          // folders with icons, from the user's preferences
const wchar_t* zredGetRegistryCompany(); // under which the program keeps its settings
bool zredFindContextHelpFullPath(const wchar_t* file, ZrString& path); // false: empty
