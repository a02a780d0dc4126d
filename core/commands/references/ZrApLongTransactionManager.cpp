/*
 * Takes objects out of a block or reference as copies in a layout, and later puts them back or
 * drops them. A check-out goes through takeOut, which verifies the list, adds a transaction object
 * to the drawing, asks the reactors, copies, and makes that transaction the document's current
 * one. checkIn and abortLongTransaction open it by its id and finish in end(), which erases it and
 * clears the current one. While objects are copied or returned, the transaction points to a local
 * id map, and this pointer also marks it as busy.
 */
#include "references/ZrApLongTransactionManager.h"

#include <algorithm>
#include <utility>

#include "application/ZrDocGlobals.h"
#include "database/external_references.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbGroup.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbLongTransaction.h"
#include "database/ZrDbOle2Frame.h"
#include "database/ZrDbProxyObject.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbXrefGraph.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "regeneration/fading.h"
#include "regeneration/regenerate.h"
#include "runtime/registry.h"
#include "selected/document_selections.h"
#include "selected/SSet.h"

ZR_RX_CLASS(ZrApLongTransactionReactor, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrApLongTransactionManager, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrApImpLongTransactionManager, L"ZrApLongTransactionManager", nullptr)

using Status = Zorv::ErrorStatus;
using Transaction = ZrDbObjectPointer<ZrDbLongTransaction>;

namespace
{

// Null without a document manager, or when the drawing belongs to no document, as one that is only
// loaded as a reference may.
ZrDocGlobals* globalsOf(const ZrDbDatabase* drawing)
{
    auto* const document =
        static_cast<ZrApDocImpDocument*>(zrDocManagerPtr() ? zrDocManagerPtr()->document(drawing) : nullptr);
    return document ? document->globals() : nullptr;
}

// A plain function, so that it can be handed to validateReferences and returnWorkSet as their
// test. The manager is looked up anew at each call.
bool isFilteredNow(ZrRxClass* objectClass)
{
    return zrapLongTransactionManagerPtr()->isFiltered(objectClass);
}

// What is taken out, and what only belongs to it.
struct Request {
    // Only the primary ones are handed to the cloning; the secondary ones go to createWorkSet
    // afterwards.
    ZrDbObjectIdArray primary, secondary;
    ZrDbObjectId owner;
};

// Without objects the owner must be given.
Status verifyList(const ZrDbObjectIdArray& objects, Request& request, ZrDbObjectId ownerOfNone)
{
    // takeOut verifies twice with the same request, and without this the second pass would append
    // to the lists of the first.
    request = {};
    // checkOut hands over a null owner, so its empty list ends as eBadArgument below;
    // traceCheckOut gives the owner of the traces.
    if (objects.isEmpty())
        request.owner = ownerOfNone;
    bool isBehindSeparator = false;
    for (const ZrDbObjectId id : objects) {
        // The first null id is the separator, a second one is an error: A, B, null, C gives the
        // primaries A and B and the secondary C, while A, null, B, null is refused.
        if (id.isNull()) {
            if (std::exchange(isBehindSeparator, true))
                return Zorv::eBadArgument;
            continue;
        }
        const ZrDbObjectPointer<ZrDbObject> object(id);
        if (!object)
            return object.openStatus();
        // Filtered classes are refused among the primaries only; behind the separator they pass.
        if (!isBehindSeparator && isFilteredNow(object->isA()))
            return Zorv::eWrongKind;
        // The first object sets the owner that the others must share. The drawing is compared
        // before the owner, so objects of two drawings are told as eOtherDatabase and not as
        // eDifferentOwners.
        if (request.owner.isNull())
            request.owner = object->ownerId();
        if (request.owner.database() != object->database())
            return Zorv::eOtherDatabase;
        if (request.owner != object->ownerId())
            return Zorv::eDifferentOwners;
        (isBehindSeparator ? request.secondary : request.primary).append(id);
    }
    return request.owner.isNull() ? Zorv::eBadArgument : Zorv::eOk;
}

// The reference of the host whose drawing holds the block; null: it is no reference.
ZrDbObjectId referenceShowing(ZrDbObjectId block, const ZrDbDatabase& host)
{
    ZrDbXrefGraph graph;
    getXrefGraphForDb(const_cast<ZrDbDatabase*>(&host), graph);
    // Counting begins at 1, so node 0 is never taken for a reference.
    for (std::size_t i = 1; i < graph.numNodes(); ++i)
        if (graph.xrefNode(i)->database == block.database())
            return graph.xrefNode(i)->btrId;
    return {};
}

// Within one drawing a deep clone does; from another one the objects are cloned across drawings,
// and the type decides how equal names are treated. The work set is made from the pairs in the
// map, so it must wait until the cloning has succeeded.
Status copyOut(ZrDbLongTransaction& transaction, const Request& request, ZrDbIdMapping& map)
{
    ZrDbDatabase& from = *request.owner.database();
    const ZrDbObjectId to = transaction.destinationBlock();
    const auto cloning =
        transaction.type() == ZrDbLongTransaction::kReference ? ZrDb::kDrcDependent : ZrDb::kDrcKeep;
    const Status status = transaction.type() == ZrDbLongTransaction::kOwnDrawing
                              ? from.deepCloneObjects(request.primary, to, map)
                              : from.wblockCloneObjects(request.primary, to, map, cloning);
    return status == Zorv::eOk ? transaction.createWorkSet(map, request.secondary) : status;
}

// What goes back into a referenced drawing is a step of this one.
void recordTogether(ZrDbDatabase& referenced, ZrDbDatabase& here)
{
    ZrDbImpUndoController* const history = here.imp()->undoController();
    // Both drawings may share one history already, and then nothing is set again.
    if (referenced.imp()->undoController() == history)
        return;
    referenced.imp()->setUndoController(history);
    here.imp()->setUndoController(history); // the newest is the main one
}

// The drawing is as it was before, but for what was changed meanwhile.
void end(ZrDbLongTransaction& transaction)
{
    ZrDocGlobals* const globals = globalsOf(transaction.database());
    transaction.erase();
    if (globals) {
        globals->part<DocumentSelections>().erased.term();
        // Without this the next check-out in the document would be refused with eEditedInPlace.
        globals->SetCurrentLongTransaction({});
    }
}

} // namespace

ZrApLongTransactionManager* zrapLongTransactionManagerPtr()
{
    return zr::registered<ZrApLongTransactionManager>(L"ZrApLongTransactionManager");
}

// Goes through the open documents and stops at the first with a current transaction. The iterator
// belongs to the caller, hence the unique_ptr.
bool anyLongTransactionActive()
{
    if (!zrDocManagerPtr())
        return false;
    const std::unique_ptr<ZrApDocumentIterator> each(zrDocManagerPtr()->newZrApDocumentIterator());
    for (; each && !each->done(); each->step())
        if (!zrapLongTransactionManagerPtr()->currentLongTransactionFor(each->document()).isNull())
            return true;
    return false;
}

// Taking out

Status ZrApImpLongTransactionManager::checkOut(ZrDbObjectId& id, ZrArray<ZrDbObjectId>& objects,
                                               ZrDbObjectId toBlock, ZrDbIdMapping& errors,
                                               ZrDbObjectId lockedReference)
{
    const Status status = takeOut(id, objects, toBlock, errors, {});
    // After a failure in takeOut the id is null, so nothing opens here and no reference is locked.
    if (const Transaction transaction(id, ZrDb::kForWrite); transaction)
        transaction->lockReference(lockedReference);
    return status;
}

Status ZrApImpLongTransactionManager::traceCheckOut(ZrDbObjectId& id, ZrArray<ZrDbObjectId>& objects,
                                                    ZrDbObjectId toBlock, ZrDbObjectId owner,
                                                    ZrDbIdMapping& errors)
{
    return takeOut(id, objects, toBlock, errors, owner);
}

// The early checks change nothing in the drawing. From addZrDbObject on there is a transaction to
// get rid of, so later failures are collected in status and cleaned up in one place.
Status ZrApImpLongTransactionManager::takeOut(ZrDbObjectId& id, ZrArray<ZrDbObjectId>& objects,
                                              ZrDbObjectId toBlock, ZrDbIdMapping& errors,
                                              ZrDbObjectId ownerOfNone)
{
    // Cleared first, so the refusals below leave the caller with a null id.
    id = {};
    if (toBlock.isNull())
        return Zorv::eNullId;
    ZrDbDatabase& here = *toBlock.database();
    ZrDocGlobals* const globals = globalsOf(&here);
    if (!globals)
        return Zorv::eNoDocument;
    // A document has one long transaction at a time.
    if (!globals->currentLongTransaction().isNull())
        return Zorv::eEditedInPlace;
    if (globals->document()->database() != &here)
        return Zorv::eOtherDatabase; // that is a reference
    Request request;
    Status status = verifyList(objects, request, ownerOfNone);
    if (status != Zorv::eOk)
        return status;
    {
        // This stands in a scope of its own, so that the layout is no longer held when copies are
        // put into it.
        const ZrDbObjectPointer<ZrDbBlockTableRecord> layout(toBlock);
        if (!layout || !layout->isLayout())
            return layout ? Zorv::eWrongKind : layout.openStatus();
    }
    const ZrDbObjectPointer<ZrDbBlockTableRecord> origin(request.owner);
    if (!origin)
        return Zorv::eWrongKind; // parts can't be taken alone
    // The owner's drawing decides the type: the same one is kOwnDrawing, one found in the host's
    // graph is kReference, and one that is not in it is kOtherDrawing.
    const ZrDbObjectId reference =
        request.owner.database() == &here ? ZrDbObjectId() : referenceShowing(request.owner, here);
    const auto type = request.owner.database() == &here ? ZrDbLongTransaction::kOwnDrawing
                      : reference.isNull()              ? ZrDbLongTransaction::kOtherDrawing
                                                        : ZrDbLongTransaction::kReference;
    const ZrString name = ZrDbSymbolUtilities::getSymbolName(reference.isNull() ? request.owner : reference);

    auto made = std::make_unique<ZrDbLongTransaction>();
    if (status = here.addZrDbObject(id, made.get()); status != Zorv::eOk)
        return status;
    // Once added, the object is the drawing's, so the pointer lets go and only closes it. Had the
    // adding failed, it would still have freed the object.
    made.release()->close();
    Transaction transaction(id, ZrDb::kForWrite);
    ZrDbIdMapping map;
    map.setReferenceName(name);
    transaction->setPlaces(type, request.owner, toBlock, name);
    // The map lives in this call only, so the pointer must be taken back before returning. As long
    // as it is set, abortLongTransaction answers eUnfinished.
    transaction->setActiveIdMap(&map);
    // Kept because the second verifyList overwrites the request, while setPlaces has already
    // recorded this owner. Reactors may change the list, but not move it to another block.
    const ZrDbObjectId owner = request.owner;
    status = askReactors(*transaction, objects);
    if (status == Zorv::eOk)
        status = verifyList(objects, request, ownerOfNone); // they may have changed it
    if (status == Zorv::eOk && request.owner != owner)
        status = Zorv::eBadArgument;
    if (status == Zorv::eOk)
        status = copyOut(*transaction, request, map);
    if (status == Zorv::eOk)
        status = zr::validateReferences(map, isFilteredNow, errors);
    transaction->setActiveIdMap(nullptr);
    if (status != Zorv::eOk) {
        // An empty map means that nothing was copied, as after a veto, and then no abort is told.
        if (!map.pairs().empty())
            tell(&ZrApLongTransactionReactor::abortLongTransaction, *transaction);
        zr::eraseWorkSet(*transaction);
        transaction->erase();
        id = {};
        return status;
    }
    // Told before the transaction becomes the current one, so a reactor that asks
    // currentLongTransactionFor here doesn't find it yet.
    tell(&ZrApLongTransactionReactor::endCheckOut, *transaction);
    globals->SetCurrentLongTransaction(id);
    return status;
}

// Putting back

Status ZrApImpLongTransactionManager::checkIn(ZrDbObjectId id, ZrDbIdMapping& errors, bool keepObjects)
{
    const Transaction transaction(id, ZrDb::kForWrite);
    if (!transaction)
        return transaction.openStatus();
    // The transaction is left as it was, and can still be aborted.
    if (transaction->originBlock().isErased())
        return Zorv::eDifferentOwners; // there is nothing to go back to
    ZrDbIdMapping map;
    transaction->setActiveIdMap(&map);
    tell(&ZrApLongTransactionReactor::beginCheckIn, *transaction);
    // The histories are joined before returnWorkSet, so that what it changes in the referenced
    // drawing is recorded in the shared one.
    if (transaction->type() == ZrDbLongTransaction::kReference)
        recordTogether(*transaction->originBlock().database(), *transaction->database());
    const Status status = zr::returnWorkSet(*transaction, map, isFilteredNow, errors);
    transaction->setActiveIdMap(nullptr);
    // After a failure the copies stay and the transaction remains current, so the user can go on
    // and try again. Reactors have heard beginCheckIn, but hear no endCheckIn.
    if (status != Zorv::eOk)
        return status;
    if (!keepObjects)
        zr::eraseWorkSet(*transaction);
    tell(&ZrApLongTransactionReactor::endCheckIn, *transaction);
    end(*transaction);
    return status;
}

Status ZrApImpLongTransactionManager::abortLongTransaction(ZrDbObjectId id, bool keepObjects)
{
    const Transaction transaction(id, ZrDb::kForWrite);
    if (!transaction)
        return transaction.openStatus();
    // A map is set while a check-out or check-in is under way, for instance when a reactor calls
    // this from its notice.
    if (transaction->activeIdMap())
        return Zorv::eUnfinished;
    // The copies and the transaction still exist while the reactors are told.
    tell(&ZrApLongTransactionReactor::abortLongTransaction, *transaction);
    if (!keepObjects)
        zr::eraseWorkSet(*transaction);
    end(*transaction);
    return Zorv::eOk;
}

void ZrApImpLongTransactionManager::dimDisplay(bool on, bool isTrace)
{
    zrediSetXFadeCtl(on);
    // A trace counts only while dimming is on; switching off ends the trace mode whatever isTrace
    // says.
    traceFade().mode = on && isTrace ? kTraceEdit : kTraceOff;
    regenerate(What::All);
}

ZrDbObjectId ZrApImpLongTransactionManager::currentLongTransactionFor(const ZrApDocument* document) const
{
    return document ? static_cast<const ZrApDocImpDocument*>(document)->globals()->currentLongTransaction()
                    : ZrDbObjectId();
}

// Reactors

void ZrApImpLongTransactionManager::addReactor(ZrApLongTransactionReactor* reactor)
{
    if (reactor)
        m_reactors.add(reactor);
}

void ZrApImpLongTransactionManager::removeReactor(ZrApLongTransactionReactor* reactor)
{
    m_reactors.remove(reactor);
}

Status ZrApImpLongTransactionManager::askReactors(ZrDbLongTransaction& transaction,
                                                  ZrArray<ZrDbObjectId>& objects)
{
    // The list is passed by reference, so a reactor sees what those before it added or took away.
    // A true answer from endAsking is the veto.
    const bool isVetoed = m_reactors.notifyUntil([&](ZrApLongTransactionReactor* reactor) {
        reactor->beginAsking();
        reactor->beginCheckOut(transaction, objects);
        return reactor->endAsking();
    });
    return isVetoed ? Zorv::eVetoed : Zorv::eOk;
}

void ZrApImpLongTransactionManager::tell(void (ZrApLongTransactionReactor::*notice)(ZrDbLongTransaction&),
                                         ZrDbLongTransaction& about)
{
    m_reactors.notify([&](ZrApLongTransactionReactor* reactor) { (reactor->*notice)(about); });
}

// Classes that stay where they are

Status ZrApImpLongTransactionManager::addClassFilter(ZrRxClass* objectClass)
{
    if (!objectClass)
        return Zorv::eNullObject;
    // isFiltered goes by derivation, so either of these bases would keep back entities of every
    // class.
    if (objectClass == ZrDbObject::desc() || objectClass == ZrDbEntity::desc())
        return Zorv::eWrongKind;
    m_filters.append(objectClass);
    return Zorv::eOk;
}

// Null, and classes that aren't database objects, count as filtered too. A filter also holds for
// the classes derived from it.
bool ZrApImpLongTransactionManager::isFiltered(ZrRxClass* objectClass)
{
    return !objectClass || !objectClass->isDerivedFrom(ZrDbObject::desc()) ||
           std::ranges::any_of(m_filters, [=](ZrRxClass* each) { return objectClass->isDerivedFrom(each); });
}

void ZrApImpLongTransactionManager::initClassFilters()
{
    // Running this again appends the same classes once more, which changes no answer of
    // isFiltered.
    for (ZrRxClass* const each : {ZrDbOle2Frame::desc(), ZrDbViewport::desc(), ZrDbProxyEntity::desc(),
                                  ZrDbProxyObject::desc(), ZrDbGroup::desc()})
        addClassFilter(each);
}
