/*
 * Passes database events on to the registered reactors. Senders fetch the current event object
 * through zrDbEventObj and call one of its send methods, which hands its arguments to the reactors
 * through notify. Another event object can be set in place of the built-in one and then receives
 * the events instead. Reactors may come and go during a notice: a removed one leaves an empty
 * slot, and the list is closed up only when the outermost notice has ended, so positions hold
 * still under a running loop.
 */
#include "database/ZrDbEventImp.h"

#include <utility>

ZR_RX_CLASS(ZrRxEventReactor, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrRxEvent, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrDbEventImp, L"ZrRxEvent", nullptr)

static ZrDbEventImp* replacement = nullptr;

// The built-in object is made at the first call, so events can be sent while other statics are
// still being set up. Ask anew each time instead of keeping the pointer, since the replacement can
// change.
ZrDbEventImp* ZrDbEventImp::zrDbEventObj()
{
    static ZrDbEventImp plain;
    return replacement ? replacement : &plain;
}

// The object isn't owned, and null goes back to the built-in one. Reactors aren't carried over:
// they stay with the event object they were added to.
void ZrDbEventImp::setZrDbEventObj(ZrDbEventImp* imp)
{
    replacement = imp;
}

ZrDbEventImp::~ZrDbEventImp()
{
    // A replacement that is destroyed withdraws itself, so zrDbEventObj goes back to the built-in
    // object rather than return a dangling pointer.
    if (replacement == this)
        replacement = nullptr;
}

void ZrDbEventImp::addReactor(ZrRxEventReactor* reactor)
{
    // Each reactor is listed once, so it hears an event once and a single removal is enough.
    if (reactor && !m_reactors.contains(reactor))
        m_reactors.append(reactor);
}

void ZrDbEventImp::removeReactor(ZrRxEventReactor* reactor)
{
    // Null is turned away before the search, which could otherwise match a slot emptied earlier.
    const int place = reactor ? m_reactors.indexOf(reactor) : -1;
    if (place < 0)
        return;
    // The slot is emptied, not taken out, because moving later reactors down would make a running
    // loop miss one. If B of A, B, C goes while A is being told, the list is A, null, C, and C is
    // still told at position 2.
    m_reactors[place] = nullptr;
    squishReactorArrayIfNeeded();
}

void ZrDbEventImp::squishReactorArrayIfNeeded()
{
    // Puts the work off while a notice is running, nested ones included; notify calls again when
    // the last has ended.
    if (m_notifyDepth || !m_reactors.contains(nullptr))
        return;
    // Built afresh in the old order, so the reactors that remain are still told in the order they
    // were added.
    ZrArray<ZrRxEventReactor*> living;
    for (ZrRxEventReactor* reactor : m_reactors)
        if (reactor)
            living.append(reactor);
    m_reactors = std::move(living);
}

// Reactors may add, remove and notify meanwhile: one that comes during a notice gets the next one.
template <class Notice> void ZrDbEventImp::notify(const Notice& notice)
{
    // Counts nested notices, since a reactor may cause another event. The inner one goes from 1 to
    // 2 and back to 1, not 0, so it leaves the outer loop's list alone.
    ++m_notifyDepth;
    // The list can grow but not shrink while the depth is above 0, so each position below this
    // count stays valid. The slot is read from the list in each round, as an append may have moved
    // the storage.
    const int count = m_reactors.length();
    for (int i = 0; i < count; ++i)
        if (ZrRxEventReactor* const reactor = m_reactors[i])
            notice(*reactor);
    if (--m_notifyDepth == 0)
        squishReactorArrayIfNeeded();
}

// Nothing here remembers that a begin was sent. For this and the other begin notices, it is up to
// the sender to follow with the matching abort or end.
void ZrDbEventImp::sendBeginDxfIn(ZrDbDatabase* db)
{
    notify([&](ZrRxEventReactor& r) { r.beginDxfIn(db); });
}

void ZrDbEventImp::sendAbortDxfIn(ZrDbDatabase* db)
{
    notify([&](ZrRxEventReactor& r) { r.abortDxfIn(db); });
}

void ZrDbEventImp::sendDxfInComplete(ZrDbDatabase* db)
{
    notify([&](ZrRxEventReactor& r) { r.dxfInComplete(db); });
}

void ZrDbEventImp::sendBeginDxfOut(ZrDbDatabase* db)
{
    notify([&](ZrRxEventReactor& r) { r.beginDxfOut(db); });
}

void ZrDbEventImp::sendAbortDxfOut(ZrDbDatabase* db)
{
    notify([&](ZrRxEventReactor& r) { r.abortDxfOut(db); });
}

void ZrDbEventImp::sendDxfOutComplete(ZrDbDatabase* db)
{
    notify([&](ZrRxEventReactor& r) { r.dxfOutComplete(db); });
}

void ZrDbEventImp::sendDwgFileOpened(ZrDbDatabase* db, const wchar_t* fileName)
{
    notify([&](ZrRxEventReactor& r) { r.dwgFileOpened(db, fileName); });
}

void ZrDbEventImp::sendDatabaseConstructed(ZrDbDatabase* db)
{
    notify([&](ZrRxEventReactor& r) { r.databaseConstructed(db); });
}

void ZrDbEventImp::sendDatabaseToBeDestroyed(ZrDbDatabase* db)
{
    notify([&](ZrRxEventReactor& r) { r.databaseToBeDestroyed(db); });
}

// The answer is eOk whatever the reactors do, since notify collects nothing from them. No reactor
// can stop a save through this object.
Zorv::ErrorStatus ZrDbEventImp::sendBeginSave(ZrDbDatabase* db, const wchar_t* fileName)
{
    notify([&](ZrRxEventReactor& r) { r.beginSave(db, fileName); });
    return Zorv::eOk;
}

void ZrDbEventImp::sendSaveComplete(ZrDbDatabase* db, const wchar_t* fileName)
{
    notify([&](ZrRxEventReactor& r) { r.saveComplete(db, fileName); });
}

// Reactors learn only which database it was: the status and the file name aren't handed on.
void ZrDbEventImp::sendAbortSave(ZrDbDatabase* db, Zorv::ErrorStatus, const wchar_t*)
{
    notify([&](ZrRxEventReactor& r) { r.abortSave(db); });
}

void ZrDbEventImp::sendBeginInsert(ZrDbDatabase* to, const wchar_t* blockName, ZrDbDatabase* from)
{
    notify([&](ZrRxEventReactor& r) { r.beginInsert(to, blockName, from); });
}

// Reactors tell this form from the one above by the matrix in place of a block name.
void ZrDbEventImp::sendBeginInsert(ZrDbDatabase* to, const ZrGeMatrix3d& matrix, ZrDbDatabase* from)
{
    notify([&](ZrRxEventReactor& r) { r.beginInsert(to, matrix, from); });
}

// All reactors get the same mapping, not a copy each, so they see what earlier ones have done to
// it.
void ZrDbEventImp::sendOtherInsert(ZrDbDatabase* to, ZrDbIdMapping& mapping, ZrDbDatabase* from)
{
    notify([&](ZrRxEventReactor& r) { r.otherInsert(to, mapping, from); });
}

void ZrDbEventImp::sendAbortInsert(ZrDbDatabase* to)
{
    notify([&](ZrRxEventReactor& r) { r.abortInsert(to); });
}

void ZrDbEventImp::sendEndInsert(ZrDbDatabase* to)
{
    notify([&](ZrRxEventReactor& r) { r.endInsert(to); });
}

void ZrDbEventImp::sendWblockNotice(ZrDbDatabase* db)
{
    notify([&](ZrRxEventReactor& r) { r.wblockNotice(db); });
}

// The point's pointer comes by reference, and the caller's own variable is what is handed on. A
// reactor that takes it by reference can therefore make it point elsewhere, for later reactors and
// the caller too.
void ZrDbEventImp::sendBeginWblock(ZrDbDatabase* to, ZrDbDatabase* from, const ZrGePoint3d*& insertionPoint)
{
    notify([&](ZrRxEventReactor& r) { r.beginWblock(to, from, insertionPoint); });
}

void ZrDbEventImp::sendBeginWblock(ZrDbDatabase* to, ZrDbDatabase* from, ZrDbObjectId block)
{
    notify([&](ZrRxEventReactor& r) { r.beginWblock(to, from, block); });
}

void ZrDbEventImp::sendBeginWblock(ZrDbDatabase* to, ZrDbDatabase* from)
{
    notify([&](ZrRxEventReactor& r) { r.beginWblock(to, from); });
}

void ZrDbEventImp::sendOtherWblock(ZrDbDatabase* to, ZrDbIdMapping& mapping, ZrDbDatabase* from)
{
    notify([&](ZrRxEventReactor& r) { r.otherWblock(to, mapping, from); });
}

void ZrDbEventImp::sendAbortWblock(ZrDbDatabase* to)
{
    notify([&](ZrRxEventReactor& r) { r.abortWblock(to); });
}

void ZrDbEventImp::sendEndWblock(ZrDbDatabase* to)
{
    notify([&](ZrRxEventReactor& r) { r.endWblock(to); });
}

void ZrDbEventImp::sendBeginDeepClone(ZrDbDatabase* to, ZrDbIdMapping& mapping)
{
    notify([&](ZrRxEventReactor& r) { r.beginDeepClone(to, mapping); });
}

// All reactors share the one status. A later one can see and overwrite what an earlier one set,
// and an error there doesn't end the round.
void ZrDbEventImp::sendBeginDeepCloneXlation(ZrDbIdMapping& mapping, Zorv::ErrorStatus* status)
{
    notify([&](ZrRxEventReactor& r) { r.beginDeepCloneXlation(mapping, status); });
}

void ZrDbEventImp::sendAbortDeepClone(ZrDbIdMapping& mapping)
{
    notify([&](ZrRxEventReactor& r) { r.abortDeepClone(mapping); });
}

void ZrDbEventImp::sendEndDeepClone(ZrDbIdMapping& mapping)
{
    notify([&](ZrRxEventReactor& r) { r.endDeepClone(mapping); });
}

void ZrDbEventImp::sendPartialOpenNotice(ZrDbDatabase* db)
{
    notify([&](ZrRxEventReactor& r) { r.partialOpenNotice(db); });
}

void ZrDbEventImp::sendInitialDwgFileOpenComplete(ZrDbDatabase* db)
{
    notify([&](ZrRxEventReactor& r) { r.initialDwgFileOpenComplete(db); });
}

void ZrDbEventImp::sendBeginWblockObjects(ZrDbDatabase* db, ZrDbIdMapping& mapping)
{
    notify([&](ZrRxEventReactor& r) { r.beginWblockObjects(db, mapping); });
}

void ZrDbEventImp::sendBeginAttach(ZrDbDatabase* to, const wchar_t* fileName, ZrDbDatabase* from)
{
    notify([&](ZrRxEventReactor& r) { r.beginAttach(to, fileName, from); });
}

void ZrDbEventImp::sendOtherAttach(ZrDbDatabase* to, ZrDbDatabase* from)
{
    notify([&](ZrRxEventReactor& r) { r.otherAttach(to, from); });
}

// Hands on the drawing that was to be attached, while sendEndAttach hands on the one it was
// attached to.
void ZrDbEventImp::sendAbortAttach(ZrDbDatabase* from)
{
    notify([&](ZrRxEventReactor& r) { r.abortAttach(from); });
}

void ZrDbEventImp::sendEndAttach(ZrDbDatabase* to)
{
    notify([&](ZrRxEventReactor& r) { r.endAttach(to); });
}

// The new id comes before the old. Both have the same type, so the compiler wouldn't notice if
// they were swapped.
void ZrDbEventImp::sendRedirected(ZrDbObjectId newId, ZrDbObjectId oldId)
{
    notify([&](ZrRxEventReactor& r) { r.redirected(newId, oldId); });
}

void ZrDbEventImp::sendComandeered(ZrDbDatabase* to, ZrDbObjectId id, ZrDbDatabase* from)
{
    notify([&](ZrRxEventReactor& r) { r.comandeered(to, id, from); });
}

// As with sendBeginSave, the status is eOk whatever the reactors do; the same goes for the other
// xref notices that return one. The activity number is passed on unchecked.
Zorv::ErrorStatus ZrDbEventImp::sendXrefSubcommandAttachItem(ZrDbDatabase* db, int activity,
                                                             const wchar_t* path)
{
    notify([&](ZrRxEventReactor& r) { r.xrefSubcommandAttachItem(db, activity, path); });
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrDbEventImp::sendXrefSubcommandOverlayItem(ZrDbDatabase* db, int activity,
                                                              const wchar_t* path)
{
    notify([&](ZrRxEventReactor& r) { r.xrefSubcommandOverlayItem(db, activity, path); });
    return Zorv::eOk;
}

// Detach, bind, reload and unload name their block by its id, where attach and overlay give a
// path.
Zorv::ErrorStatus ZrDbEventImp::sendXrefSubcommandDetachItem(ZrDbDatabase* db, int activity,
                                                             ZrDbObjectId block)
{
    notify([&](ZrRxEventReactor& r) { r.xrefSubcommandDetachItem(db, activity, block); });
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrDbEventImp::sendXrefSubcommandBindItem(ZrDbDatabase* db, int activity, ZrDbObjectId block)
{
    notify([&](ZrRxEventReactor& r) { r.xrefSubcommandBindItem(db, activity, block); });
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrDbEventImp::sendXrefSubcommandReloadItem(ZrDbDatabase* db, int activity,
                                                             ZrDbObjectId block)
{
    notify([&](ZrRxEventReactor& r) { r.xrefSubcommandReloadItem(db, activity, block); });
    return Zorv::eOk;
}

void ZrDbEventImp::sendBeginRestore(ZrDbDatabase* to, const wchar_t* name, ZrDbDatabase* from)
{
    notify([&](ZrRxEventReactor& r) { r.beginRestore(to, name, from); });
}

void ZrDbEventImp::sendAbortRestore(ZrDbDatabase* db)
{
    notify([&](ZrRxEventReactor& r) { r.abortRestore(db); });
}

void ZrDbEventImp::sendEndRestore(ZrDbDatabase* db)
{
    notify([&](ZrRxEventReactor& r) { r.endRestore(db); });
}

Zorv::ErrorStatus ZrDbEventImp::sendXrefSubcommandUnloadItem(ZrDbDatabase* db, int activity,
                                                             ZrDbObjectId block)
{
    notify([&](ZrRxEventReactor& r) { r.xrefSubcommandUnloadItem(db, activity, block); });
    return Zorv::eOk;
}

// The names and paths are bare arrays without a length, and reactors get the same pointers. The
// caller must keep them alive until this returns.
Zorv::ErrorStatus ZrDbEventImp::sendXrefSubCommandStart(ZrDbDatabase* db, ZrXrefSubCommand what,
                                                        const ZrArray<ZrDbObjectId>& blocks,
                                                        const wchar_t* const* names,
                                                        const wchar_t* const* paths)
{
    notify([&](ZrRxEventReactor& r) { r.xrefSubCommandStart(db, what, blocks, names, paths); });
    return Zorv::eOk;
}

// Takes the same arguments as the start, so a reactor can match the two, but gives no status back.
void ZrDbEventImp::sendXrefSubCommandAborted(ZrDbDatabase* db, ZrXrefSubCommand what,
                                             const ZrArray<ZrDbObjectId>& blocks, const wchar_t* const* names,
                                             const wchar_t* const* paths)
{
    notify([&](ZrRxEventReactor& r) { r.xrefSubCommandAborted(db, what, blocks, names, paths); });
}

void ZrDbEventImp::sendXrefSubCommandEnd(ZrDbDatabase* db, ZrXrefSubCommand what,
                                         const ZrArray<ZrDbObjectId>& blocks, const wchar_t* const* names,
                                         const wchar_t* const* paths)
{
    notify([&](ZrRxEventReactor& r) { r.xrefSubCommandEnd(db, what, blocks, names, paths); });
}

// Reactors hear of this as preXrefLockFile. It can't refuse the lock either, as the result is
// fixed.
Zorv::ErrorStatus ZrDbEventImp::sendXrefPreXrefLockFile(ZrDbDatabase* db, ZrDbObjectId block)
{
    notify([&](ZrRxEventReactor& r) { r.preXrefLockFile(db, block); });
    return Zorv::eOk;
}
