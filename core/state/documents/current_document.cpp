#include "documents/current_document.h"

#include "documents/ZrApDocImpManager.h"

ZrApDocImpDocument* currentDocument()
{
    const ZrApDocImpManager* const documents = ZrApDocImpManager::zrDocMgrObj();
    return documents ? documents->curDocumentImp() : nullptr;
}
