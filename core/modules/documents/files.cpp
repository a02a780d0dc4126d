#include "modules/documents/files.h"

#include <chrono>
#include <filesystem>
#include <thread>

#include "application/current_drawing.h"
#include "application/CZrUiPathname.h"
#include "application/messages.h"
#include "application/ZrApApp.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "database/drawing_files.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDwgFileHandle.h"
#include "documents/recent_documents.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "files/drawing_open.h"
#include "files/exchange_files.h"
#include "files/message_names.h"
#include "files/private/drawing_opener.h"
#include "files/save_drawing.h"
#include "files/save_formats.h"
#include "files/save_path.h"
#include "files/write_drawing.h"
#include "input/short_questions.h"
#include "notices/editor_notices.h"
#include "notices/ZrEditorImp.h"
#include "pal/FileSystem.h"
#include "runtime/modules.h"
#include "throat/CCmdThroat.h"
#include "undo/undo_records.h"
#include "undo/ZrDocUndoController.h"

// For a host that shows one drawing at a time.
Zorv::ErrorStatus zredNewSDIDocument(const wchar_t* templateName)
{
    ZrApDocImpManager* documents = ZrApDocImpManager::zrDocMgrObj();
    if (!ZrApAppImp::theApp()->GetSDIMode() || !documents || !documents->curDocumentImp())
        return Zorv::eNotApplicable;
    ZrDwgOpen opening(documents->curDocumentImp(), false, false, false, false);
    if (opening.StartNewDrawing(templateName, false, false) == 0)
        return Zorv::eCancelled;
    CCmdThroat::CompleteAPIStartup(false);
    return Zorv::eOk;
}

Zorv::ErrorStatus zredSyncFileOpen(const wchar_t* fileName, const wchar_t* password)
{
    ZrApDocImpManager* const documents = ZrApDocImpManager::zrDocMgrObj();
    if (!ZrApAppImp::theApp()->GetSDIMode() || !documents || !documents->curDocumentImp())
        return Zorv::eNotApplicable;
    wchar_t fetched[1024];
    const ZrDbHostApplicationServices& services = *zrdbHostApplicationServices();
    if (services.isURL(fileName)) {
        if (const auto status = services.getRemoteFile(fileName, fetched, std::size(fetched), false);
            status != Zorv::eOk)
            return status;
        fileName = fetched;
    }
    ZrDwgOpen opening(documents->curDocumentImp(), false, false, false, false);
    if (!hasDrawing(opening.openDwgFile(fileName, nullptr, false, false, password)))
        return Zorv::eNotFound;
    if (ZrDocUndoController* const undo = curDocUndoController())
        undo->startWrite(true);
    CCmdThroat::CompleteAPIStartup(false);
    return Zorv::eOk;
}

Zorv::ErrorStatus zredSaveCurrentDrawing(const wchar_t* path, int version)
{
    return saveHook(curDwg, path, version);
}

bool SaveCopyOfDWGForMail(const wchar_t* folder, ZrString& copy)
{
    ZrApDocImpDocument* const document = ZrApDocImpManager::zrDocMgrObj()->curDocumentImp();
    if (!curDwg || !document || !CZrUiPathname(folder).Exists())
        return false;
    ZrApDocImpDocument::UpdateDocumentModifiedFlag();
    SaveCpp::keepView(*curDwg);
    copy = getDWGTempFileName(folder, L"mail");
    ZrEditorImp& editor = *ZrEditorImp::zrEditorObj();
    if (editor.sendBeginSave(curDwg, copy) != Zorv::eOk)
        return false;
    int version = zrdbCurrentDwgVersion;
    bool isExchange = false;
    if (zredGetDefaultDwgVersion(version, isExchange) != Zorv::eOk)
        version = zrdbCurrentDwgVersion;
    const Zorv::ErrorStatus status = zredWriteDwg(copy, true, version);
    if (status != Zorv::eOk) {
        CZrUiPathname(copy).Remove();
        prompt_wait(rcCoreMsg(Message::CannotSaveCopy), 0);
        zredSendAbortSave(curDwg, status, L"Failed to save a copy of DWG file");
        return false;
    }
    document->pushDbmod(); // what listeners do now is part of the save
    editor.sendSaveComplete(curDwg, copy);
    document->popDbmod();
    return true;
}
