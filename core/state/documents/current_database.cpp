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

bool hasFlag(ZrDbObjectId object, std::uint32_t flag)
{
    const ZrDbStub* stub = object;
    return stub && stub->has(flag);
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

long long zrdbApproxObjectCount()
{
    return curDwg ? objectCount(curDwg) : 0;
}

ZrDbObjectId zrdbNamedObjDict()
{
    return curDwg ? namedObjects(curDwg) : ZrDbObjectId();
}

bool zrdbHasReactors(ZrDbObjectId object)
{
    return hasFlag(object, ZrDbStubFlag::HasReactors);
}

bool zrdbHasXdata(ZrDbObjectId object)
{
    return hasFlag(object, ZrDbStubFlag::HasXData);
}

void zrdbApplyCurDwgLayerTableChanges() {}

void zrdbCreateR13OpenMeter() {}

void zrdbDeleteR13OpenMeter() {}

bool isTransactionSafeForSave()
{
    ZrDbTransactionManager* transactions = currentTransactions();
    return !transactions || !transactions->numActiveTransactions();
}
