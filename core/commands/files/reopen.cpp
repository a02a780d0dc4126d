// From reading to writing a file that is open, and back.
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "files/drawing_open.h"

Zorv::ErrorStatus zredUpgradeDocOpen(ZrApDocument* document)
{
    const ZrApDocImpDocument* known = document ? static_cast<ZrApDocImpDocument*>(document)
                                               : ZrApDocImpManager::zrDocMgrObj()->curDocumentImp();
    if (!known)
        return Zorv::eNoDocument;
    return known->isReadOnly() ? Zorv::eFileLocked : Zorv::eOk;
}

Zorv::ErrorStatus zredDowngradeDocOpen(ZrApDocument* document, bool)
{
    if (!document)
        return Zorv::eNoDocument;
    auto* known = static_cast<ZrApDocImpDocument*>(document);
    if (known->hasUnsavedChanges())
        return Zorv::eNotSaved;
    known->CloseInputDrawingFile();
    known->setReadOnly(true);
    known->updateTitle();
    return Zorv::eOk;
}

Zorv::ErrorStatus zredDowngradeDocOpen(bool promptForSave)
{
    return zredDowngradeDocOpen(zrDocManagerPtr()->curDocument(), promptForSave);
}
