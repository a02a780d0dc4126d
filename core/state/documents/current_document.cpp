/*
 * Finds the current document and its database through the document manager; without a manager or a
 * current document, both functions return null.
 */
#include "documents/current_document.h"

#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"

ZrApDocImpDocument* currentDocument()
{
    const ZrApDocImpManager* const documents = ZrApDocImpManager::zrDocMgrObj();
    return documents ? documents->curDocumentImp() : nullptr;
}

ZrDbDatabase* drawingOfCurrentDocument()
{
    const ZrApDocImpDocument* const document = currentDocument();
    return document ? document->database() : nullptr;
}
