// From reading to writing a file that is open, and back.
#include "application/CZrUiPathname.h"
#include "database/drawing_files.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDwgFileHandle.h"
#include "documents/drawing_input.h"
#include "documents/input_file.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "files/drawing_open.h"
#include "files/save_drawing.h"
#include "files/save_questions.h"
#include "notices/ZrEditorImp.h"
#include "undo/ZrDocUndoController.h"

using Status = Zorv::ErrorStatus;

namespace
{
// The user is asked, if that is allowed.
Status settleChanges(const ZrApDocImpDocument& document, bool asks)
{
    if (!document.hasUnsavedChanges())
        return Zorv::eOk;
    if (!asks)
        return Zorv::eNotSaved;
    switch (AskToSaveChg(false)) {
    case ZrSaveDlgAnswer::Cancel: return Zorv::eCancelled;
    case ZrSaveDlgAnswer::Save:
        // A successful save isn't enough: one that only left a copy elsewhere keeps the drawing
        // changed, and that work would still be unsaved.
        return SaveDrawingCommands(kQuickSave, SaveCaller::Open) && !document.hasUnsavedChanges()
                   ? Zorv::eOk
                   : Zorv::eNotSaved;
    // Whoever declines to save goes on with the changes unsaved.
    default: return Zorv::eOk;
    }
}
} // namespace

// Fails while others hold the file, and when they have changed it since: saving would undo their work.
Status zredUpgradeDocOpen(ZrApDocument* document)
{
    // Null stands for the current document here, whereas the downgrade below refuses it.
    auto* const known = document ? static_cast<ZrApDocImpDocument*>(document)
                                 : ZrApDocImpManager::zrDocMgrObj()->curDocumentImp();
    if (!known || !known->isNamed())
        return Zorv::eNoDocument;
    if (!known->isReadOnly())
        return Zorv::eOk;
    const ZrString path = known->fileName();
    Status status = Zorv::eOk;
    // The file is taken for writing before it is compared, so the comparison is made while it is
    // held. If it differs, the handle is released on return and the document stays read-only.
    std::shared_ptr<ZrDwgFileHandle> file =
        ZrDwgFileHandle::open(path, fileModeOf(path) | ZrDwgFileHandle::kForWrite, status);
    if (!file)
        return status;
    if (!fileIsAsRead(known->database(), path))
        return Zorv::eFileLocked;
    // From here on the document owns the handle. Flag and title follow before the notice, so
    // listeners find the document already writable.
    setInputFileOf(*known, std::move(file));
    known->setReadOnly(false);
    known->updateTitle();
    ZrEditorImp::zrEditorObj()->sendCurDocOpenUpgraded(known->database(), *known->GetDocumentName());
    return Zorv::eOk;
}

Status zredDowngradeDocOpen(ZrApDocument* document, bool promptForSave)
{
    if (!document)
        return Zorv::eNoDocument;
    auto* const known = static_cast<ZrApDocImpDocument*>(document);
    // Changes are settled while the file is still held; after the lines below a quick save would
    // meet a read-only document.
    if (const Status status = settleChanges(*known, promptForSave); status != Zorv::eOk)
        return status;
    known->CloseInputDrawingFile();
    known->setReadOnly(true);
    known->updateTitle();
    // Unlike the upgrade, this takes documents without a name too, and then there is no name to
    // send.
    if (const CZrUiPathname* const name = known->GetDocumentName())
        ZrEditorImp::zrEditorObj()->sendCurDocOpenDowngraded(known->database(), *name);
    return Zorv::eOk;
}

Status zredDowngradeDocOpen(bool promptForSave)
{
    return zredDowngradeDocOpen(zrDocManagerPtr()->curDocument(), promptForSave);
}

Zorv::ErrorStatus ZrApDocument::upgradeDocOpen()
{
    return zredUpgradeDocOpen(this);
}
Zorv::ErrorStatus ZrApDocument::downgradeDocOpen(bool promptForSave)
{
    return zredDowngradeDocOpen(this, promptForSave);
}
