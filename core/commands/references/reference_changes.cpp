/*
 * Carries out changes to references for commands and programs: unloading, detaching, reloading,
 * binding, attaching, renaming and switching between attachment and overlay. ZorvXrefChange turns
 * typed names into blocks through the reference graph and hands them to changeReferences. That
 * asks programs through StepNotice, opens the log for the current drawing and lets changeAll take
 * the blocks one by one, with notices around each. ReferenceWork is held around the changes. The
 * zredXref functions go through attach, which locks the document first.
 */
#include "references/reference_changes.h"

#include <algorithm>
#include <optional>
#include <set>

#include "application/current_drawing.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "database/external_references.h"
#include "database/meant_names.h"
#include "database/symbol_search.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEventImp.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbProxyObject.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbXrefGraph.h"
#include "documents/ZrApDocManager.h"
#include "documents/ZrApDocument.h"
#include "documents/ZrAxDocLock.h"
#include "drawing/new_curves.h"
#include "files/open_questions.h"
#include "references/message_names.h"
#include "references/newer_files.h"
#include "references/private/activities.h"
#include "references/private/attach.h"
#include "references/private/reference_log.h"
#include "references/private/reference_work.h"
#include "references/private/step_notice.h"

using Status = Zorv::ErrorStatus;

namespace
{

ZrXrefSubCommand stepOf(ReferenceChange change)
{
    switch (change) {
    case ReferenceChange::Unload: return kUnloadReferences;
    case ReferenceChange::Detach: return kDetachReferences;
    case ReferenceChange::Reload: return kReloadReferences;
    default: return kBindReferences;
    }
}

LoggedStep loggedAs(ReferenceChange change)
{
    switch (change) {
    case ReferenceChange::Unload: return LoggedStep::Unload;
    case ReferenceChange::Detach: return LoggedStep::Detach;
    case ReferenceChange::Reload: return LoggedStep::Reload;
    default: return LoggedStep::Bind;
    }
}

// With all that they refer to in turn.
void logReferences(const ZrDbObjectIdArray& blocks, ZrDbDatabase* host)
{
    ZrDbXrefGraph graph;
    getXrefGraphForDb(host, graph);
    ZrDbXrefNodes nodes;
    for (std::size_t i = 1; i < graph.numNodes(); ++i)
        if (blocks.contains(graph.xrefNode(i)->btrId))
            nodes.push_back(graph.xrefNode(i));
    xlogNestedRefs(nodes);
}

// The record is opened after the reload, so that the path comes from the database just read.
Status reload(ZrDbObjectId block)
{
    const Status status = zrdbReloadXref(block);
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block);
    if (status == Zorv::eOk && record && record->xrefDatabase())
        EdInit::tellIfUnsaved(zrdbOriginalXrefFullPathFor(record->xrefDatabase()));
    return status;
}

// A reference has one size in the model. Symbols that are inserted from their file have one on paper.
Status bind(ZrDbObjectId block, bool mergesNames)
{
    ZrString name, file;
    if (const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block);
        record && record->xrefDatabase() && record->xrefDatabase()->annotativedwg()) {
        name = record->getName();
        file = record->pathName();
    }
    const Status status = zrdbBindXref(block, mergesNames);
    if (status == Zorv::eOk && !file.empty())
        sayLoss(Message::BoundSymbolHasOneSize, name, file);
    return status;
}

Status apply(ReferenceChange change, ZrDbObjectId block)
{
    switch (change) {
    case ReferenceChange::Unload: return zrdbUnloadXref(block);
    case ReferenceChange::Detach: return zrdbDetachXref(block);
    case ReferenceChange::Reload: return reload(block);
    case ReferenceChange::BindAndMerge: return bind(block, true);
    default: return bind(block, false);
    }
}

Status tellItem(ReferenceChange change, int activity, ZrDbDatabase* host, ZrDbObjectId block = {})
{
    ZrDbEventImp& events = *ZrDbEventImp::zrDbEventObj();
    switch (change) {
    case ReferenceChange::Unload: return events.sendXrefSubcommandUnloadItem(host, activity, block);
    case ReferenceChange::Detach: return events.sendXrefSubcommandDetachItem(host, activity, block);
    case ReferenceChange::Reload: return events.sendXrefSubcommandReloadItem(host, activity, block);
    default: return events.sendXrefSubcommandBindItem(host, activity, block);
    }
}

// Stops at the first status that isn't eOk, be it from a program or from the change itself; blocks
// done before stay changed. If the start is refused, the loop ends at once, and Failed and Aborted
// are still sent.
Status changeAll(ReferenceChange change, const ZrDbObjectIdArray& blocks, ZrDbDatabase* host)
{
    Status status = tellItem(change, Activity::Starts, host);
    for (const ZrDbObjectId id : blocks) {
        if (status != Zorv::eOk)
            break;
        // Detaching one reference can take a nested one with it, whose id is still in the list.
        if (id.isErased()) // it went with one before
            continue;
        status = tellItem(change, Activity::WillChange, host, id);
        if (status == Zorv::eOk)
            status = apply(change, id);
        if (status == Zorv::eOk && change == ReferenceChange::Reload)
            followAfterUndo(id);
        if (status == Zorv::eOk)
            tellItem(change, Activity::HasChanged, host, id);
    }
    tellItem(change, status == Zorv::eOk ? Activity::Ended : Activity::Failed, host);
    if (status != Zorv::eOk)
        tellItem(change, Activity::Aborted, host);
    return status;
}

ZrDbDatabase* orWorking(ZrDbDatabase* host)
{
    return host ? host : zrdbHostApplicationServices()->workingDatabase();
}

// With a bad argument or a document that can't be locked, the caller's ids stay untouched. After
// that both are written, even if attaching fails, and either pointer may be null.
Status attach(AttachKind kind, const wchar_t* path, const wchar_t* name, ZrDbObjectId* block,
              ZrDbObjectId* reference, const XrefPlace& place, bool quiet, ZrDbDatabase* host)
{
    host = orWorking(host);
    if (!path || !*path || !name || !*name || !host)
        return Zorv::eBadArgument;
    const ZrAxDocLock lock(host, L"XrefApi");
    if (lock.lockStatus() != Zorv::eOk)
        return Zorv::eLocked;
    const Silence silence(quiet);
    const ReferenceWork work;
    ZrDbObjectId madeBlock, madeReference;
    const Status status = attachReference(kind, path, name, *host, place, madeBlock, madeReference);
    if (block)
        *block = madeBlock;
    if (reference)
        *reference = madeReference;
    return status;
}

} // namespace

// A block seen before answers false: it is either still being walked further up or has already
// shown nothing unknown. This also ends circles of blocks. The first proxy found ends the whole
// search.
static bool showsUnknown(ZrDbObjectId block, std::set<ZrDbObjectId>& seen)
{
    ZrDbQuickSpaceIterator entities;
    if (!seen.insert(block).second || !entities.setSpace(block))
        return false;
    for (ZrDbStub* each = entities.currentStub(); each; each = entities.nextStub()) {
        if (ZrDbObjectId(each).objectClass()->isDerivedFrom(ZrDbProxyEntity::desc()))
            return true;
        if (const auto* const inner = ZrDbBlockReference::cast(entities.impEntity());
            inner && showsUnknown(inner->blockTableRecord(), seen))
            return true;
    }
    return false;
}

bool showsUnknown(ZrDbObjectId reference)
{
    std::set<ZrDbObjectId> seen;
    return showsUnknown(reference, seen);
}

// If start isn't answered with eOk, nothing has been changed or logged and end isn't called. Once
// it is, end follows in either case, with the outcome of changeAll.
Status changeReferences(ReferenceChange change, const ZrDbObjectIdArray& blocks, ZrDbDatabase* host)
{
    const ReferenceWork work;
    StepNotice notice(host, stepOf(change));
    // Names and paths are collected before the change, as a detached block could no longer give
    // them to end.
    for (const ZrDbObjectId id : blocks)
        if (const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id); block)
            notice.add(id, block->getName(), block->pathName());
    Status status = notice.start();
    if (status != Zorv::eOk)
        return status;
    std::optional<ReferenceLog> log;
    // The log belongs to the current document, so changes in other drawings aren't written there.
    // The entry stays open until the function returns and takes in what the steps write.
    if (host == curDwg) {
        log.emplace(loggedAs(change));
        logReferences(blocks, host);
    }
    status = changeAll(change, blocks, host);
    notice.end(status == Zorv::eOk);
    return status;
}

// A reference that fits two of the typed patterns is listed twice: "a*" and "ab" both bring ab.
// Callers that need each one once must see to it themselves.
static ZrDbXrefNodes referencesMeant(const ZrDbXrefGraph& graph, const ZrStringArray& typed)
{
    const auto isThere = [&](const ZrString& name) {
        for (std::size_t i = 1; i < graph.numNodes(); ++i)
            if (graph.xrefNode(i)->name.equalsNoCase(name))
                return true;
        return false;
    };
    ZrDbXrefNodes meant;
    for (const ZrString& each : typed) {
        const ZrString pattern = meantNames(each, isThere);
        for (std::size_t i = 1; i < graph.numNodes(); ++i)
            if (wcmatch(graph.xrefNode(i)->name, pattern, true))
                meant.push_back(graph.xrefNode(i));
    }
    return meant;
}

// If a and b both show c, then c goes by itself when a and b are both unloaded, but not with a
// alone. The check for an empty incoming list is needed because all_of is true for an empty range.
static bool goesWithOthers(const ZrDbXrefGraphNode& node, const ZrDbXrefNodes& going)
{
    return node.isNested && !node.incoming.empty() &&
           std::ranges::all_of(node.incoming, [&](const ZrDbXrefGraphNode* by) {
               return std::ranges::find(going, by) != going.end();
           });
}

// Judged against the full list, not the shrinking one: if a shows b and b shows c and all three
// are meant, only a is left.
ZrDbXrefNodes toUnload(const ZrDbXrefNodes& meant)
{
    ZrDbXrefNodes nodes = meant;
    std::erase_if(nodes, [&](const ZrDbXrefGraphNode* each) { return goesWithOthers(*each, meant); });
    return nodes;
}

bool ZorvXrefChange::applyChanges(ZrDbDatabase* host, const wchar_t*)
{
    if (!host)
        host = curDwg;
    // eWrongKind stands as the answer if no reference fits the names; otherwise changeReferences
    // replaces it.
    status = names.isEmpty() || !host ? Zorv::eBadArgument : Zorv::eWrongKind;
    if (status == Zorv::eBadArgument)
        return false;
    ZrDbXrefGraph graph;
    getXrefGraphForDb(host, graph);
    ZrDbObjectIdArray blocks;
    const ZrDbXrefNodes meant = referencesMeant(graph, names);
    for (const ZrDbXrefGraphNode* const node : m_change == ReferenceChange::Unload ? toUnload(meant) : meant)
        if (!blocks.contains(node->btrId))
            blocks.append(node->btrId);
    if (!blocks.isEmpty())
        status = changeReferences(m_change, blocks, host);
    return status == Zorv::eOk;
}

// True if something that would go, named or nested, is also shown by a drawing that stays.
// Example: the drawing shows a and c, and a shows c. Detaching a alone gives true, as the drawing
// itself still shows c; naming both a and c gives false.
bool ZorvXrefDetach::checkForMultipleRefs() const
{
    ZrDbXrefGraph graph;
    getXrefGraphForDb(curDwg, graph);
    const ZrDbXrefNodes named = referencesMeant(graph, names);
    ZrDbXrefNodes going = named;
    graph.getOutgoing(going);
    const auto isIn = [](const ZrDbXrefNodes& nodes, const ZrDbXrefGraphNode* node) {
        return std::ranges::find(nodes, node) != nodes.end();
    };
    return std::ranges::any_of(going, [&](const ZrDbXrefGraphNode* node) {
        return std::ranges::any_of(node->incoming, [&](const ZrDbXrefGraphNode* by) {
            // A null block id marks the drawing's own node. Its hold on a reference ends only if
            // that reference was named, not if it is merely nested in one.
            const bool goesToo = by->btrId.isNull() && isIn(named, node); // the drawing's own wish
            return !goesToo && !isIn(going, by);
        });
    });
}

bool ZorvXrefRename::applyChanges(ZrDbDatabase* host, const wchar_t*)
{
    if (!host)
        host = curDwg;
    const ReferenceWork work;
    ZrDbBlockTableRecord* found = nullptr;
    if (ZrDbSymbolUtilities::openSymbol(found, before, ZrDb::kForWrite, SymUtil::kBlock, host) != Zorv::eOk)
        return false;
    // The name is set only on blocks that come from a reference, so an ordinary block of that name
    // is left alone and the answer is false.
    const bool isDone = found->isFromExternalReference() && found->setName(now) == Zorv::eOk;
    // openSymbol hands over an open record without a guard, so it has to be closed here whether or
    // not the renaming worked.
    found->close();
    return isDone;
}

bool ZorvXrefChangeType::applyChanges(ZrDbDatabase*, const wchar_t*)
{
    const ReferenceWork work;
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block, ZrDb::kForWrite);
    if (!record || !record->isFromExternalReference())
        return false;
    // A reference that is already of the wanted type counts as done, without being written to.
    return record->isFromOverlayReference() == isOverlay ||
           record->setIsFromOverlayReference(isOverlay) == Zorv::eOk;
}

Status zredXrefAttach(const wchar_t* path, const wchar_t* name, ZrDbObjectId* block, ZrDbObjectId* reference,
                      const XrefPlace& place, bool quiet, ZrDbDatabase* host)
{
    return attach(AttachKind::Attachment, path, name, block, reference, place, quiet, host);
}
Status zredXrefOverlay(const wchar_t* path, const wchar_t* name, ZrDbObjectId* block, ZrDbObjectId* reference,
                       const XrefPlace& place, bool quiet, ZrDbDatabase* host)
{
    return attach(AttachKind::Overlay, path, name, block, reference, place, quiet, host);
}
