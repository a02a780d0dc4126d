#include "modules/documents/files.h"

#include <array>
#include <chrono>
#include <filesystem>
#include <thread>

#include "application/current_drawing.h"
#include "application/CZrUiPathname.h"
#include "application/messages.h"
#include "application/ZrApApp.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_lists.h"
#include "database/drawing_files.h"
#include "database/group_lists.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDwgFileHandle.h"
#include "documents/recent_documents.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "files/drawing_open.h"
#include "files/exchange_files.h"
#include "files/import_export.h"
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
#include "settings/search_path.h"
#include "throat/CCmdThroat.h"
#include "undo/undo_records.h"
#include "undo/ZrDocUndoController.h"
#include "winemu/file_info.h"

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

int zredFindFileMulti(const resbuf* names, resbuf*& paths, bool onlyTrusted)
{
    paths = nullptr;
    ZrArray<ZrString> wanted, files;
    for (const resbuf* each = names; each; each = each->next) {
        if (each->restype != RTSTR || !each->value.stringValue)
            return ListStatus::Error;
        wanted.append(each->value.stringValue);
    }
    if (wanted.isEmpty() || !MainSearchPath::FindExactNameMulti(wanted, files, 0))
        return ListStatus::Error;
    ValueListBuilder usable;
    for (const ZrString& file : files)
        if (!onlyTrusted || isTrustedFile(file))
            zrutNewString(file, usable.add(RTSTR).stringValue);
    paths = usable.take().release();
    return ListStatus::Normal;
}

Zorv::ErrorStatus zredAddExtensionToImport(const ZrString& extension, const ZrString& description,
                                           const ZrString& text, const ZrString& serviceName,
                                           const ZrString& moduleName, const ZrString& functionName,
                                           bool passCommandLineFlag)
{
    if (isImportedByProgram(extension))
        return Zorv::eBadArgument;
    importedByModules().push_back(
        {extension, description, text, serviceName, moduleName, functionName, passCommandLineFlag});
    return Zorv::eOk;
}

Zorv::ErrorStatus zredAddExtensionToExport(const ZrString& extension, const ZrString& description,
                                           const ZrString& text, const ZrString& serviceName,
                                           const ZrString& moduleName, const ZrString& functionName,
                                           bool passCommandLineFlag)
{
    exportedByModules().push_back(
        {extension, description, text, serviceName, moduleName, functionName, passCommandLineFlag});
    return Zorv::eOk;
}
