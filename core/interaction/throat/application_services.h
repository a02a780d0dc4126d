// What applications ask about the current document's changes and formats, and how they listen to the host's
// messages.
#pragma once

#include "application/ZrApAppImp.h"
#include "documents/ZrApDocument.h"
#include "runtime/status.h"

bool zredIsUndoAvailable();
bool zredIsMultiRedoAvaliable();
bool zredIsNamedDrawing(const ZrApDocument* document);
bool zredIsSDI(); // the program has one document only

// Formats that nobody may save in. A format stands in the list once.
Zorv::ErrorStatus zredDisableSaveFormat(ZrApDocument::SaveFormat format);
Zorv::ErrorStatus zredEnableSaveFormat(ZrApDocument::SaveFormat format);
bool zredIsSaveFormatDisabled(ZrApDocument::SaveFormat format);

// False: no function, or, when removed, not registered.
bool zredRegisterOnIdleWinMsg(IdleFunction function);
bool zredRemoveOnIdleWinMsg(IdleFunction function);
bool zredRegisterOnModal(ModalFunction function);

int zredGetTraceMode();
// Layers that the layer dialog's filter leaves out stay out of the toolbar's list too.
bool zredGetApplyFilterToToolbarFlag();
void zredSetApplyFilterToToolbarFlag(bool apply);

bool WasLastCharEchoed();
bool ZorvIsInputPending();
