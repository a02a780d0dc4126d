/*
 * Keeps a module's function from leaving objects open or transactions running when it returns or
 * throws. runGuarded notes how many objects are open, runs the work and, when that goes well,
 * closes what is left over. After a throw, transactions are aborted first, then the objects of the
 * current document are closed, and then the user is told.
 */
#include "throat/module_failures.h"

#include "application/say.h"
#include "database/open_count.h"
#include "database/stub.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpObject.h"
#include "database/ZrDbTransactionManager.h"
#include "documents/ZrApDocManager.h"
#include "registry/application_entry.h"
#include "registry/ZrEdCommand.h"
#include "runtime/modules.h"
#include "throat/CommandStack.h"
#include "throat/message_names.h"

namespace
{
ZrDbTransactionManager* transactions() // of the document in front; null without one
{
    ZrApDocument* const document = zrDocManagerPtr() ? zrDocManagerPtr()->curDocument() : nullptr;
    return document ? document->transactionManager() : nullptr;
}

// Else they could be changed no more. Answers how many there were.
int closeWhatStaysOpen()
{
    const ZrApDocument* const document = zrDocManagerPtr()->curDocument();
    int count = 0;
    if (document && document->database())
        document->database()->imp()->stubs().forEach([&](ZrDbStub& stub) {
            // An object can be open more than once, so close() is repeated until it is shut or
            // refuses. The count is of objects: one that was open three times adds 1.
            ZrDbObject* const object = stub.objectInMemory();
            count += object && object->imp()->isOpen();
            while (object && object->imp()->isOpen() && object->close() == Zorv::eOk)
                ;
        });
    return count;
}

void tellFailure(const CommandStackItem& item, const ZrString& reason)
{
    takeBackOpenTransactions();
    closeWhatStaysOpen();
    say(Message::ModuleHasFailed, item.command()->globalName(), item.appHandle()->name, reason);
}
} // namespace

bool runGuarded(const CommandStackItem& item, const std::function<void()>& work)
{
    const int openBefore = zr::openCount();
    try {
        work();
        closeWhatIsLeftOpen(item.command()->globalName(), openBefore);
        return true;
    } catch (...) {
        tellFailure(item, zrrxThrownReason());
    }
    return false;
}

// Others keep theirs, and so do transactions, which end with the command.
void closeWhatIsLeftOpen(const wchar_t* function, int openBefore)
{
    // With objects open beforehand, the module's own can't be told from the others. So 0 before
    // and 2 now leads to closing, while 1 before and 3 now changes nothing.
    if (openBefore != 0 || zr::openCount() <= 0 ||
        (transactions() && transactions()->numActiveTransactions()))
        return;
    if (const int left = closeWhatStaysOpen())
        say(Message::ModuleLeftOpen, function, left);
}

bool takeBackOpenTransactions()
{
    ZrDbTransactionManager* const manager = transactions();
    int active = manager ? manager->numActiveTransactions() : 0;
    const bool areAny = active > 0;
    // With two active, the number goes 2, 1, 0. An abort that doesn't lower it sets `active` to 0,
    // else the loop would turn forever.
    while (active > 0) {
        manager->abortTransaction();
        const int left = manager->numActiveTransactions();
        active = left < active ? left : 0; // one that can't be aborted stays
    }
    return areAny;
}
