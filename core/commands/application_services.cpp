/*
 * Functions through which applications reach the current document's undo, the list of disabled
 * save formats and the host's message hooks. The undo and document functions look up the current
 * document at each call and cope with its absence. The format functions share one list, which
 * later calls see. The hook functions pass their argument straight on and return the answer they
 * get.
 */
#include "commands/application_services.h"
#include "database/ZrDbDatabase.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "undo/ZrDocUndoController.h"
#include "variables/system_variables.h"

// ---- The current document

Zorv::ErrorStatus zredSetUndoMark(bool begin)
{
    // Checked from the outside in, each step with its own status, since each later one uses what
    // the earlier one found: document, database, recording, controller.
    const ZrApDocImpDocument* document = ZrApDocImpManager::zrDocMgrObj()->curDocumentImp();
    if (!document)
        return Zorv::eNoDocument;
    if (!document->database())
        return Zorv::eNoDatabase;
    if (!document->database()->undoRecording())
        return Zorv::eNotApplicable;
    ZrDocUndoController* undo = document->documentUndoController();
    if (!undo)
        return Zorv::eNull;
    // A group opened with true is closed by a later call with false.
    return begin ? undo->beginGroup() : undo->endGroup();
}

bool zredIsUndoAvailable()
{
    // Without a controller the answer is simply no.
    const ZrDocUndoController* undo = curDocUndoController();
    return undo && undo->isUndoAvailable();
}

bool zredIsMultiRedoAvaliable()
{
    const ZrDocUndoController* undo = curDocUndoController();
    return undo && undo->isMultiRedoAvailable();
}

void zredSetDrawingUnnamed()
{
    if (ZrApDocImpDocument* document = ZrApDocImpManager::zrDocMgrObj()->curDocumentImp())
        document->setNamed(false);
}

bool zredIsNamedDrawing(const ZrApDocument* document)
{
    // A null document counts as unnamed.
    return document && document->isNamedDrawing();
}

void zredSendDocumentBecomingNonCurrent()
{
    ZrApDocImpManager* manager = ZrApDocImpManager::zrDocMgrObj();
    if (ZrApDocument* document = manager->curDocument())
        manager->sendDocumentBecomingNonCurrent(document);
}

// ---- Formats

namespace
{

// One list for all documents. It holds each format at most once, since zredDisableSaveFormat is
// the only place that adds and it refuses repeats.
std::vector<int> disabledFormats;

// The formats of earlier releases, each kind by the number of its release.
constexpr int olderDrawingFormats[] = {60, 48, 36, 24, 12, 8};
constexpr int olderExchangeFormats[] = {61, 49, 37, 25, 13, 1};

} // namespace

Zorv::ErrorStatus zredDisableSaveFormat(ZrApDocument::SaveFormat format)
{
    // Something must be left to save in.
    if (format == ZrApDocument::kNoFormat || format == ZrApDocument::kDrawing)
        return Zorv::eBadArgument;
    // A second disabling is reported and not counted, so a single enabling is enough to bring a
    // format back.
    if (zredIsSaveFormatDisabled(format))
        return Zorv::eKeyExists;
    disabledFormats.push_back(format);
    return Zorv::eOk;
}

Zorv::ErrorStatus zredEnableSaveFormat(ZrApDocument::SaveFormat format)
{
    if (format == ZrApDocument::kNoFormat)
        return Zorv::eBadArgument;
    // erase returns how many entries it removed; 0 means that the format wasn't disabled.
    return std::erase(disabledFormats, format) ? Zorv::eOk : Zorv::eKeyNotFound;
}

bool zredIsSaveFormatDisabled(ZrApDocument::SaveFormat format)
{
    return std::find(disabledFormats.begin(), disabledFormats.end(), format) != disabledFormats.end();
}

Zorv::ErrorStatus zredDisableSaveAsFormats(bool exchange, bool templates, bool standards, bool olderDrawings,
                                           bool olderExchange)
{
    // The kinds are gathered first, so their order here is the order in which they are disabled.
    std::vector<int> formats;
    if (exchange)
        formats.push_back(ZrApDocument::kExchange);
    if (templates)
        formats.push_back(ZrApDocument::kTemplate);
    if (standards)
        formats.push_back(ZrApDocument::kStandards);
    if (olderDrawings)
        formats.insert(formats.end(), std::begin(olderDrawingFormats), std::end(olderDrawingFormats));
    if (olderExchange)
        formats.insert(formats.end(), std::begin(olderExchangeFormats), std::end(olderExchangeFormats));
    // Stops at the first refusal and keeps what was disabled before it. If 36 is already disabled,
    // olderDrawings alone disables 60 and 48, then returns eKeyExists, and 24, 12 and 8 stay as
    // they were.
    for (const int format : formats)
        if (const auto status = zredDisableSaveFormat(static_cast<ZrApDocument::SaveFormat>(format));
            status != Zorv::eOk)
            return status;
    return Zorv::eOk;
}

// ---- The host's messages

bool zredRegisterWatchWinMsg(MessageObserver function)
{
    // The eight functions from here on call the same two names and differ in the type of function
    // they pass, so that type must fit the kind of hook.
    return RegisterPreTranslateApp(function);
}
bool zredRemoveWatchWinMsg(MessageObserver function)
{
    return RemovePreTranslateApp(function);
}
bool zredRegisterFilterWinMsg(MessageFilter function)
{
    return RegisterPreTranslateApp(function);
}
bool zredRemoveFilterWinMsg(MessageFilter function)
{
    return RemovePreTranslateApp(function);
}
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
bool zredRemoveOnModal(ModalFunction function)
{
    return RemovePreTranslateApp(function);
}

int zredGetTraceMode()
{
    return getSysVarInt(L"TRACEMODE", 0);
}
