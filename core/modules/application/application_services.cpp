#include "modules/application/application_services.h"

#include "application/ZrDocGlobals.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbField.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "documents/ZrDocImpLock.h"
#include "scripting/application_files.h"
#include "settings/preference_block.h"
#include "settings/preferences.h"
#include "settings/product_texts.h"
#include "throat/application_services.h"
#include "throat/CCmdThroat.h"
#include "undo/ZrDocUndoController.h"

Zorv::ErrorStatus zredSetUndoMark(bool begin)
{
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
    return begin ? undo->beginGroup() : undo->endGroup();
}

bool zredUndoOrRedoInProgress()
{
    return isUndoWalking();
}

void zredSetDrawingUnnamed()
{
    if (ZrApDocImpDocument* document = ZrApDocImpManager::zrDocMgrObj()->curDocumentImp())
        document->setNamed(false);
}

void zredSendDocumentBecomingNonCurrent()
{
    ZrApDocImpManager* manager = ZrApDocImpManager::zrDocMgrObj();
    if (ZrApDocument* document = manager->curDocument())
        manager->sendDocumentBecomingNonCurrent(document);
}

bool zredCurDocIsLockingChangeInProgress()
{
    const ZrApDocImpDocument* const document = ZrApDocImpManager::zrDocMgrObj()->curDocumentImp();
    return document && document->lock()->isChanging();
}

void zredSetVpMaximizeReactor(ZrApVpMaximizeReactor* reactor)
{
    if (ZrApDocImpManager* const manager = ZrApDocImpManager::zrDocMgrObj())
        manager->setVpMaximizeReactor(reactor);
}

bool zrediIsDocumentOpening()
{
    const ZrApDocImpManager* const manager = ZrApDocImpManager::zrDocMgrObj();
    return manager && manager->isOpenGuardHeld();
}

namespace
{

// The formats of earlier releases, each kind by the number of its release.
constexpr int olderDrawingFormats[] = {60, 48, 36, 24, 12, 8};
constexpr int olderExchangeFormats[] = {61, 49, 37, 25, 13, 1};

} // namespace

Zorv::ErrorStatus zredDisableSaveAsFormats(bool exchange, bool templates, bool standards, bool olderDrawings,
                                           bool olderExchange)
{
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
    for (const int format : formats)
        if (const auto status = zredDisableSaveFormat(static_cast<ZrApDocument::SaveFormat>(format));
            status != Zorv::eOk)
            return status;
    return Zorv::eOk;
}

bool zredRegisterWatchWinMsg(MessageObserver function)
{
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
bool zredRemoveOnModal(ModalFunction function)
{
    return RemovePreTranslateApp(function);
}

const wchar_t* zredGetRegistryCompany()
{
    return getCompanyName();
}

bool zredFindContextHelpFullPath(const wchar_t* file, ZrString& path)
{
    return zredFindFile(file, path) == ListStatus::Normal;
}

const wchar_t* zrediIconPath()
{
    return prefs().IconFilePath;
}
