/*
 * Holds the life cycle of the database that curDwg points to. A release first runs the functions
 * registered through whenCurrentDrawingEnds, while curDwg still points to the old database, then
 * clears the pointer and deletes the database. Creating a new one goes through the same release,
 * after the editor has announced the close. The question about open transactions goes through the
 * current document instead of curDwg.
 */
#include "documents/current_database.h"

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/stub.h"
#include "database/ZrDbTransactionManager.h"
#include "documents/private/drawing_access.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "notices/ZrEditorImp.h"

namespace
{

// A static inside the function is built at first use, so registration works during static
// initialisation, whichever source file comes first.
std::vector<void (*)()>& followers()
{
    static std::vector<void (*)()> functions;
    return functions;
}

ZrDbTransactionManager* currentTransactions()
{
    const ZrApDocManager* manager = zrDocManagerPtr();
    ZrApDocument* document = manager ? manager->curDocument() : nullptr;
    return document ? document->transactionManager() : nullptr;
}

} // namespace

bool zrdbCreateCurDwg()
{
    if (curDwg) {
        if (ZrEditorImp* editor = ZrEditorImp::zrEditorObj())
            editor->sendDocCloseWillStart(curDwg);
        zrdbReleaseCurDwg();
    }
    ZrDbDatabase* database = newDrawing();
    zrdbMakeDatabaseCurrent(database);
    return database != nullptr;
}

bool whenCurrentDrawingEnds(void (*follow)())
{
    followers().push_back(follow);
    return true;
}

void zrdbReleaseCurDwg()
{
    ZrDbDatabase* database = curDwg;
    if (!database)
        return;
    for (void (*const follow)() : followers())
        follow();
    zrdbSetCurDwg(nullptr);
    deleteDrawing(database);
}

void zrdbMakeDatabaseCurrent(ZrDbDatabase* database)
{
    zrdbSetCurDwg(database);
}

ZrDbObjectId zrdbNamedObjDict()
{
    return curDwg ? namedObjects(curDwg) : ZrDbObjectId();
}

// With no manager, no current document or no transaction manager there is nothing open, and the
// answer is true.
bool isTransactionSafeForSave()
{
    ZrDbTransactionManager* transactions = currentTransactions();
    return !transactions || !transactions->numActiveTransactions();
}
