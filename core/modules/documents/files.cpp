#include "modules/documents/files.h"

#include <chrono>
#include <filesystem>
#include <thread>

#include "application/current_drawing.h"
#include "application/CZrUiPathname.h"
#include "application/messages.h"
#include "database/drawing_files.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "files/exchange_files.h"
#include "files/message_names.h"
#include "files/save_formats.h"
#include "files/write_drawing.h"
#include "input/short_questions.h"
#include "notices/editor_notices.h"
#include "notices/ZrEditorImp.h"
#include "pal/FileSystem.h"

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
