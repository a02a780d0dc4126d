/*
 * Creates and deletes databases and reaches their lock and dictionary through the implementation
 * object, so that callers need not know it.
 */
#include "documents/private/drawing_access.h"

#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpDatabase.h"
#include "documents/ZrDocImpLock.h"

ZrDbDatabase* newDrawing()
{
    return new ZrDbDatabase(true, false);
}

void deleteDrawing(ZrDbDatabase* database)
{
    delete database;
}

// Needs a database, whereas the two functions for the spaces give a null id without one.
ZrDbObjectId namedObjects(const ZrDbDatabase* database)
{
    return database->imp()->namedObjectsDictionary;
}

ZrDbObjectId modelSpaceOf(const ZrDbDatabase* database)
{
    return database ? database->modelSpaceId() : ZrDbObjectId();
}

ZrDbObjectId paperSpaceOf(const ZrDbDatabase* database)
{
    return database ? database->paperSpaceId() : ZrDbObjectId();
}

ZrDocImpLock* lockOf(const ZrDbDatabase* database)
{
    return static_cast<ZrDocImpLock*>(database->imp()->lock());
}

// Keeps both sides in step: the database leaves the old lock's list before it joins the new one. A
// null lock only detaches it.
void setLockOf(ZrDbDatabase* database, ZrDocImpLock* lock)
{
    ZrDbImpDatabase* imp = database->imp();
    if (ZrDocImpLock* before = lockOf(database))
        before->removeDatabase(imp);
    imp->setLock(lock);
    if (lock)
        lock->addDatabase(imp);
}
