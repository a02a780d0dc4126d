/*
 * Finds the name of the current drawing: from its document if that is already named, otherwise
 * from the database, and without a database the name is empty.
 */
#include "layouts/plot_entries.h"

#include "application/current_drawing.h"
#include "database/ZrDbDatabase.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "runtime/modules.h"
#include "throat/application_services.h"

ZrString GetCurrentDrawingName()
{
    const ZrApDocImpDocument* const document = ZrApDocImpManager::zrDocMgrObj()->curDocumentImp();
    if (document && zredIsNamedDrawing(document))
        return document->fileName();
    return curDwg ? curDwg->getFilename() : ZrString();
}
