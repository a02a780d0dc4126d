/*
 * Ties a new database to the lock of the document that is current when it is constructed, and
 * finds a database's document back through that lock. The editor reactor that does so lives as
 * long as its DatabaseOwners.
 */
#include "documents/private/drawing_access.h"
#include "documents/private/manager_state.h"
#include "documents/ZrDocImpLock.h"
#include "notices/ZrEditor.h"
#include "notices/ZrEditorReactor.h"

class DatabaseOwners::Reactor : public ZrEditorReactor
{
public:
    Reactor() { hearEditor(this); }
    ~Reactor() override { hearEditorNoMore(this); }

    void databaseConstructed(ZrDbDatabase* database) override
    {
        const ZrApDocImpManager* manager = ZrApDocImpManager::zrDocMgrObj();
        if (const ZrApDocImpDocument* document = manager ? manager->curDocumentImp() : nullptr)
            setLockOf(database, document->lock());
    }

    // Setting null also takes the database off its lock's list, before the pointer there goes
    // stale.
    void databaseToBeDestroyed(ZrDbDatabase* database) override { setLockOf(database, nullptr); }
};

DatabaseOwners::DatabaseOwners() : m_reactor(std::make_unique<Reactor>()) {}

DatabaseOwners::~DatabaseOwners() = default;

// Null for a database without a lock, such as one constructed while no document was current. The
// database itself must not be null.
ZrApDocument* DatabaseOwners::ownerOf(const ZrDbDatabase* database) const
{
    const ZrDocImpLock* lock = lockOf(database);
    return lock ? lock->document() : nullptr;
}
