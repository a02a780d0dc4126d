#include "throat/application_services.h"

#include "application/ZrDocGlobals.h"
#include "database/ZrDbField.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "documents/ZrDocImpLock.h"
#include "settings/preferences.h"
#include "throat/CCmdThroat.h"
#include "undo/ZrDocUndoController.h"
#include "variables/system_variables.h"

// ---- The current document

bool zredIsUndoAvailable()
{
    const ZrDocUndoController* undo = curDocUndoController();
    return undo && undo->isUndoAvailable();
}

bool zredIsMultiRedoAvaliable()
{
    const ZrDocUndoController* undo = curDocUndoController();
    return undo && undo->isMultiRedoAvailable();
}

bool zredIsNamedDrawing(const ZrApDocument* document)
{
    return document && document->isNamedDrawing();
}

bool zredIsSDI()
{
    return ZrApAppImp::theApp()->GetSDIMode() != 0;
}

// ---- Formats

namespace
{

std::vector<int> disabledFormats;

} // namespace

Zorv::ErrorStatus zredDisableSaveFormat(ZrApDocument::SaveFormat format)
{
    // Something must be left to save in.
    if (format == ZrApDocument::kNoFormat || format == ZrApDocument::kDrawing)
        return Zorv::eBadArgument;
    if (zredIsSaveFormatDisabled(format))
        return Zorv::eKeyExists;
    disabledFormats.push_back(format);
    return Zorv::eOk;
}

Zorv::ErrorStatus zredEnableSaveFormat(ZrApDocument::SaveFormat format)
{
    if (format == ZrApDocument::kNoFormat)
        return Zorv::eBadArgument;
    return std::erase(disabledFormats, format) ? Zorv::eOk : Zorv::eKeyNotFound;
}

bool zredIsSaveFormatDisabled(ZrApDocument::SaveFormat format)
{
    return std::find(disabledFormats.begin(), disabledFormats.end(), format) != disabledFormats.end();
}

// ---- The host's messages

bool zredRegisterOnIdleWinMsg(IdleFunction function)
{
    return RegisterPreTranslateApp(function);
}
bool zredRemoveOnIdleWinMsg(IdleFunction function)
{
    return RemovePreTranslateApp(function);
}
bool zredRegisterOnModal(ModalFunction function)
{
    return RegisterPreTranslateApp(function);
}

// Settings

namespace
{
constexpr const wchar_t* layerDialog = L"Dialogs\\LayerDialog";
constexpr const wchar_t* filterOption = L"NOMOptFilter";
constexpr unsigned toolbarToo = 2;

} // namespace

bool zredGetApplyFilterToToolbarFlag()
{
    return GetRegistryProfileInt(layerDialog, filterOption, toolbarToo, false) == toolbarToo;
}

void zredSetApplyFilterToToolbarFlag(bool apply)
{
    WriteRegistryProfileInt(layerDialog, filterOption, apply ? toolbarToo : 0, false);
}

int zredGetTraceMode()
{
    return getSysVarInt(L"TRACEMODE");
}

bool WasLastCharEchoed()
{
    const CCmdThroat* throat = GetActiveCmdThroat();
    return throat && throat->lastCharEchoed();
}
bool ZorvIsInputPending()
{
    const CCmdThroat* throat = GetActiveCmdThroat();
    return throat && throat->InputPending(true);
}
