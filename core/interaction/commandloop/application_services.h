// What applications ask about the current document's changes and formats, and how they listen to the host's
// messages.
#pragma once

#include "application/ZrApAppImp.h"
#include "documents/ZrApDocument.h"
#include "runtime/status.h"

class ZrApVpMaximizeReactor;

Zorv::ErrorStatus zredSetUndoMark(bool begin); // begins or ends a group that UNDO takes back as one
bool zredIsUndoAvailable();
bool zredIsMultiRedoAvaliable();
bool zredUndoOrRedoInProgress();
void zredSetDrawingUnnamed(); // the next save asks for a name
bool zredIsNamedDrawing(const ZrApDocument* document);
void zredSendDocumentBecomingNonCurrent();
bool zredCurDocIsLockingChangeInProgress();
void zredSetVpMaximizeReactor(ZrApVpMaximizeReactor* reactor);
bool zrediIsDocumentOpening(); // any one
bool zredIsSDI();              // the program has one document only

// Formats that nobody may save in. A format stands in the list once.
Zorv::ErrorStatus zredDisableSaveFormat(ZrApDocument::SaveFormat format);
Zorv::ErrorStatus zredEnableSaveFormat(ZrApDocument::SaveFormat format);
bool zredIsSaveFormatDisabled(ZrApDocument::SaveFormat format);
// The first refusal ends the call; what was disabled before it stays so.
Zorv::ErrorStatus zredDisableSaveAsFormats(bool exchange, bool templates, bool standards, bool olderDrawings,
                                           bool olderExchange);

// False: no function, or, when removed, not registered.
bool zredRegisterWatchWinMsg(MessageObserver function);
bool zredRemoveWatchWinMsg(MessageObserver function);
bool zredRegisterFilterWinMsg(MessageFilter function);
bool zredRemoveFilterWinMsg(MessageFilter function);
bool zredRegisterOnIdleWinMsg(IdleFunction function);
bool zredRemoveOnIdleWinMsg(IdleFunction function);
bool zredRegisterOnModal(ModalFunction function);
bool zredRemoveOnModal(ModalFunction function);

int zredGetTraceMode();
const wchar_t* zrediIconPath(); // folders with icons, from the user's preferences
// Layers that the layer dialog's filter leaves out stay out of the toolbar's list too.
bool zredGetApplyFilterToToolbarFlag();
void zredSetApplyFilterToToolbarFlag(bool apply);
const wchar_t* zredGetRegistryCompany(); // under which the program keeps its settings
bool zredFindContextHelpFullPath(const wchar_t* file, ZrString& path); // false: empty

bool WasLastCharEchoed();
bool ZorvIsInputPending();
