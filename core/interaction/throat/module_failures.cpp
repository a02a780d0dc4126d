#include "throat/module_failures.h"

#include "application/say.h"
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
// Else they could be changed no more.
void closeWhatStaysOpen(ZrDbDatabase& drawing)
{
    drawing.imp()->stubs().forEach([](ZrDbStub& stub) {
        ZrDbObject* const object = stub.objectInMemory();
        while (object && object->imp()->isOpen() && object->close() == Zorv::eOk)
            ;
    });
}

void tellFailure(const CommandStackItem& item, const ZrString& reason)
{
    takeBackOpenTransactions();
    if (const ZrApDocument* const document = zrDocManagerPtr()->curDocument();
        document && document->database())
        closeWhatStaysOpen(*document->database());
    say(Message::ModuleHasFailed, item.command()->globalName(), item.appHandle()->name, reason);
}
} // namespace

bool runGuarded(const CommandStackItem& item, const std::function<void()>& work)
{
    try {
        work();
        return true;
    } catch (...) {
        tellFailure(item, zrrxThrownReason());
    }
    return false;
}

bool takeBackOpenTransactions()
{
    ZrApDocument* const document = zrDocManagerPtr() ? zrDocManagerPtr()->curDocument() : nullptr;
    ZrDbTransactionManager* const transactions = document ? document->transactionManager() : nullptr;
    int active = transactions ? transactions->numActiveTransactions() : 0;
    const bool areAny = active > 0;
    while (active > 0) {
        transactions->abortTransaction();
        const int left = transactions->numActiveTransactions();
        active = left < active ? left : 0; // one that can't be aborted stays
    }
    return areAny;
}
