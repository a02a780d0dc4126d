/*
 * Lets one block show different sets of its entities, by keeping named visibility states in a
 * graph attached to it. The original block shows its first state; for another state a reference is
 * pointed to an unnamed copy with other entities hidden, and a note on that copy names the
 * original and the state. Choosing a state finds it in the graph, reuses or builds the copy, moves
 * the reference and then adjusts the visibility of its attributes. Most lookups go through the
 * original, so they accept the block or one of its copies. After the original changes, refresh has
 * to run to bring the copies in line.
 */
#include "database/dynamic_blocks.h"

#include <algorithm>
#include <set>

#include "database/annotative_objects.h"
#include "database/blocks/block_contents.h"
#include "database/classic_lists.h"
#include "database/classic_names.h"
#include "database/clone/cloner.h"
#include "database/entity/setters.h"
#include "database/filer/field_values.h"
#include "database/group_lists.h"
#include "database/held_fields.h"
#include "database/stub.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbHandle.h"
#include "database/ZrDbXrecord.h"

ZR_RX_CLASS(ZrDbEvalGraph, L"ZrDbObject", zrrxInstantiateClass<ZrDbEvalGraph>)

using Status = Zorv::ErrorStatus;
using Block = ZrDbObjectPointer<ZrDbBlockTableRecord>;

namespace
{
constexpr const wchar_t* graphKey = L"ZORV_ENHANCEDBLOCK";
constexpr const wchar_t* representationKey = L"ZORV_BLOCKREPRESENTATION"; // the dynamic block, and its state
constexpr short blockCode = 340, stateCode = 1;

struct Data : ZrDbImpObject {
    void fields(zr::Fields& f) override
    {
        f.list(points, [&](ZrDbEvalGraph::InsertionPoint& each) {
            f(0, each.point);
            f(0, each.direction);
            // The same rule as in setInsertionPoints, kept here for points that don't come through
            // that setter.
            if (!zr::isFinite(each.point) || !zr::isFinite(each.direction))
                f.refuse();
        });
        f.list(states, [&](ZrDbEvalGraph::VisibilityState& each) {
            f(0, each.name);
            f(zr::watched(), each.hidden);
        });
    }

    std::vector<ZrDbEvalGraph::InsertionPoint> points;
    std::vector<ZrDbEvalGraph::VisibilityState> states;
};

// The cast holds because the constructor gives each graph a Data. A const graph still yields data
// that can be written, so the setters write to it only inside zr::change.
Data& data(const ZrDbEvalGraph* graph)
{
    return static_cast<Data&>(*graph->imp());
}

// Works on locked layers, too. An entity that can't be opened is passed over and the caller isn't
// told.
void setVisible(ZrDbObjectId id, bool isVisible)
{
    ZrDbEntity* entity = nullptr;
    if (zrdbForceOpenObjectOnLockedLayer(entity, id) != Zorv::eOk)
        return;
    entity->setVisibility(isVisible ? ZrDb::kVisible : ZrDb::kInvisible);
    entity->close();
}

// ---- Blocks without a name, each for one state of a dynamic block

struct Representation {
    ZrDbObjectId original; // null: the block is none
    ZrString state;
};

// Somebody may have it open for writing.
const ZrDbBlockTableRecord* recordOf(ZrDbObjectId block)
{
    return block.isErased() ? nullptr
                            : ZrDbBlockTableRecord::cast(static_cast<ZrDbStub*>(block)->slowObject());
}

// The answer is empty for a named block, for one without a note and for a note whose first two
// items aren't the id and the state name in the order that note() writes them.
Representation representationOf(ZrDbObjectId block)
{
    const ZrDbBlockTableRecord* const record = recordOf(block);
    if (!record || !record->isAnonymous())
        return {};
    const ZrDbObjectPointer<ZrDbXrecord> note(zrdbAttached(record, representationKey));
    resbuf* const list = note ? note->rbChain() : nullptr;
    Representation found;
    if (list && list->restype == blockCode && list->next && list->next->restype == stateCode) {
        // Both items are read before the list is released below.
        zrdbGetObjectId(found.original, list->value.nameValue);
        found.state = list->next->value.stringValue;
    }
    zrutRelRb(list);
    // With its original erased, the block no longer counts as a copy and originalBlockTableRecord
    // returns the block itself.
    return found.original.isErased() ? Representation() : found;
}

// Partners' blocks without a name tell in their data which one they show in another size or state.
ZrDbObjectId originalOfOthers(ZrDbObjectId block)
{
    constexpr short program = 1001, handle = 1005;
    const ZrDbBlockTableRecord* const record = recordOf(block);
    const ValueList data(record && record->isAnonymous() ? record->xData() : nullptr);
    bool isMeant = false;
    // Each 1001 item opens the section of one program, so the flag is set anew there and handles
    // in other sections are ignored. In the items 1001 "X", 1005 "1A", 1001 "YDbBlockRepBTag",
    // 1005 "2F", the handle 1A is skipped and 2F is looked up. A handle that leads to no object
    // lets the search go on; the first that does decides the result.
    for (const resbuf* item = data.get(); item; item = item->next) {
        if (item->restype == program)
            isMeant = ZrString(item->value.stringValue).ends_with(L"DbBlockRepBTag");
        ZrDbObjectId original;
        if (isMeant && item->restype == handle &&
            block.database()->getZrDbObjectId(original, false, ZrDbHandle(item->value.stringValue)) ==
                Zorv::eOk)
            return recordOf(original) ? original : ZrDbObjectId();
    }
    return {};
}

Status note(ZrDbBlockTableRecord& block, const Representation& representation)
{
    zds_name original;
    zrdbGetZdsName(original, representation.original);
    resbuf* const list = zrutBuildList(blockCode, &original, stateCode, representation.state.c_str(), 0);
    auto made = std::make_unique<ZrDbXrecord>();
    made->setFromRbChain(list);
    zrutRelRb(list);
    const Status status = zrdbAttach(&block, representationKey, made.get());
    // Ownership is given up only once the record is attached; on failure the unique_ptr deletes
    // it.
    return status == Zorv::eOk ? made.release()->close() : status;
}

// Case is ignored, as in setVisibilityStates, so one name can't match two states. The result
// points into the graph's own list: it is valid only while the graph stays open and its states
// aren't replaced.
const ZrDbEvalGraph::VisibilityState* findState(const ZrDbEvalGraph& graph, const wchar_t* name)
{
    const auto& states = graph.visibilityStates();
    const auto found =
        std::ranges::find_if(states, [=](const auto& each) { return each.name.equalsNoCase(name); });
    return found == states.end() ? nullptr : &*found;
}

// All that the original has, but with other entities hidden.
Status fill(ZrDbObjectId block, ZrDbObjectId original, const ZrDbEvalGraph::VisibilityState& state)
{
    {
        const Block from(original), to(block, ZrDb::kForWrite);
        if (!from || !to)
            return Zorv::eNotMade;
        to->setOrigin(from->origin());
        to->setBlockInsertUnits(from->blockInsertUnits());
        to->setBlockScaling(from->blockScaling());
        to->setExplodable(from->explodable());
        ZrDbAnnotativeObjectPE& kind = *ZrDbAnnotativeObjectPE::of(to);
        kind.setAnnotative(to, kind.annotative(from));
    }
    ZrDbIdMapping copies;
    const ZrDbObjectIdArray entities = zr::entitiesOf(original);
    if (const Status status = original.database()->deepCloneObjects(entities, block, copies);
        status != Zorv::eOk)
        return status;
    // The state lists ids of the original's entities, so the original id is looked up and its
    // clone is changed. Visibility is set both ways because clones start out like their originals,
    // which show the first state. If that one hides A and this one hides B, the clone of A must be
    // shown and the clone of B hidden.
    for (const ZrDbObjectId id : entities)
        setVisible(copies.find(id), !state.hidden.contains(id));
    return Zorv::eOk;
}

// The state must belong to a graph that the caller keeps open, as it is read until the end of the
// filling.
Status represent(ZrDbObjectId original, const ZrDbEvalGraph::VisibilityState& state, ZrDbObjectId& block)
{
    // A copy that already shows the state is shared, so references in the same state need only one
    // block. The search has closed the block table again before it is opened for writing below.
    for (const ZrDbObjectId each : ZrDbBlockRepresentation::all(original))
        if (representationOf(each).state.equalsNoCase(state.name)) {
            block = each;
            return Zorv::eOk;
        }
    {
        const ZrDbObjectPointer<ZrDbBlockTable> table(original.database()->tableId(SymbolKind::Block),
                                                      ZrDb::kForWrite);
        if (!table)
            return table.openStatus();
        auto made = std::make_unique<ZrDbBlockTableRecord>();
        made->setName(zr::freeName(*table, L"*U"));
        if (const Status status = table->add(block, made.get()); status != Zorv::eOk)
            return status;
        // The database owns the record after the add, so from here it is closed and not deleted.
        ZrDbBlockTableRecord& added = *made.release();
        const Status status = note(added, {original, state.name});
        added.close();
        if (status != Zorv::eOk)
            return status;
    }
    return fill(block, original, state);
}

// Texts whose pattern is hidden are hidden, too.
void hideTexts(ZrDbBlockReference& reference)
{
    std::set<ZrString> hidden;
    for (const ZrDbObjectId id : zr::entitiesOf(reference.blockTableRecord()))
        if (const ZrDbObjectPointer<ZrDbAttributeDefinition> pattern(id);
            pattern && pattern->visibility() == ZrDb::kInvisible)
            hidden.insert(pattern->tag());
    // An attribute with an id is opened through that id for the change; one without an id isn't in
    // a database and is changed directly.
    for (int i = 0; i < reference.numAttributes(); ++i)
        if (ZrDbAttribute* const text = reference.attributeAt(i); text && !text->objectId().isNull())
            setVisible(text->objectId(), !hidden.contains(text->tag()));
        else if (text)
            text->setVisibility(hidden.contains(text->tag()) ? ZrDb::kInvisible : ZrDb::kVisible);
}
} // namespace

// ---- What a block knows

ZrDbEvalGraph::ZrDbEvalGraph() : ZrDbObject(new Data) {}

const std::vector<ZrDbEvalGraph::InsertionPoint>& ZrDbEvalGraph::insertionPoints() const
{
    return data(this).points;
}
const std::vector<ZrDbEvalGraph::VisibilityState>& ZrDbEvalGraph::visibilityStates() const
{
    return data(this).states;
}

Status ZrDbEvalGraph::setInsertionPoints(std::vector<InsertionPoint> points)
{
    const bool isSound = std::ranges::all_of(points, [](const InsertionPoint& each) {
        return zr::isFinite(each.point) && zr::isFinite(each.direction);
    });
    return zr::change(this, isSound, [&] { data(this).points = std::move(points); });
}

// Names are compared in upper case, so "Open" and "OPEN" together give eKeyExists and the old
// states stay. An empty list is accepted. The first state has a special role, as it is the one the
// original block shows.
Status ZrDbEvalGraph::setVisibilityStates(std::vector<VisibilityState> states)
{
    std::set<ZrString> names;
    for (const VisibilityState& each : states)
        if (!names.insert(ZrString(each.name).makeUpper()).second)
            return Zorv::eKeyExists;
    return zr::change(this, !names.contains(L""), [&] { data(this).states = std::move(states); });
}

// An error is returned only if the graph was not attached, so the caller still owns it then. After
// eOk it belongs to the database and the caller has to close it.
Status ZrDbEvalGraph::postToBlock(ZrDbObjectId block)
{
    {
        const Block record(block, ZrDb::kForWrite);
        if (!record)
            return record.openStatus();
        if (const Status status = zrdbAttach(record, graphKey, this); status != Zorv::eOk)
            return status;
    }
    // Puts the block into its first state. If the first state hides A and the second hides B, A
    // becomes invisible and B visible. Entities that no state hides are left as they are. With no
    // states the loop doesn't run, so front() is never asked of an empty list.
    for (const VisibilityState& state : data(this).states)
        for (const ZrDbObjectId id : state.hidden)
            setVisible(id, !data(this).states.front().hidden.contains(id));
    return Zorv::eOk;
}

// For an unnamed copy this is the graph of its original, as copies carry only a note.
ZrDbObjectId ZrDbEvalGraph::ofBlock(ZrDbObjectId block)
{
    const ZrDbBlockTableRecord* const record =
        recordOf(ZrDbBlockRepresentation::originalBlockTableRecord(block));
    return record ? zrdbAttached(record, graphKey) : ZrDbObjectId();
}

// Partners' programs keep theirs under a key of their own, with all that the block's parameters need.
static ZrDbObjectIdArray graphsOfOthers(ZrDbObjectId block)
{
    ZrDbObjectIdArray graphs;
    const ZrDbBlockTableRecord* const record = recordOf(block);
    const ZrDbObjectPointer<ZrDbDictionary> attached(record ? record->extensionDictionary() : ZrDbObjectId());
    if (!attached)
        return graphs;
    // The key of this program's own graph has the same ending. The test for exactly the Xrecord
    // class keeps that graph out of the list.
    for (ZrDbDictionaryIterator entry(attached); !entry.done(); entry.next())
        if (entry.objectId().objectClass() == ZrDbXrecord::desc() &&
            ZrString(entry.name()).ends_with(L"_ENHANCEDBLOCK"))
            graphs.append(entry.objectId());
    return graphs;
}

// They tell of entities that are gone now.
static void removeGraphsOfOthers(ZrDbObjectId block)
{
    // The ids are gathered before anything is removed, so no dictionary changes while an iterator
    // runs over it.
    for (const ZrDbObjectId id : graphsOfOthers(block)) {
        const ZrDbObjectPointer<ZrDbXrecord> graph(id, ZrDb::kForWrite);
        const ZrDbObjectPointer<ZrDbDictionary> attached(graph ? graph->ownerId() : ZrDbObjectId(),
                                                         ZrDb::kForWrite);
        if (attached) {
            attached->remove(id);
            graph->erase();
        }
    }
}

// Graphs of others go first, even if the result is then eKeyNotFound because the block has none of
// this kind. Given an unnamed copy, the graph that goes is the one of its original.
Status ZrDbEvalGraph::remove(ZrDbObjectId block)
{
    removeGraphsOfOthers(block);
    const ZrDbObjectPointer<ZrDbEvalGraph> graph(ofBlock(block), ZrDb::kForWrite);
    if (!graph)
        return Zorv::eKeyNotFound;
    const ZrDbObjectPointer<ZrDbDictionary> holder(graph->ownerId(), ZrDb::kForWrite);
    // The comma drops the entry from the dictionary first; the status returned is that of the
    // erase.
    return holder ? holder->remove(graph->objectId()), graph->erase() : holder.openStatus();
}

bool ZrDbEvalGraph::hasGraph(const ZrDbObject* object, const wchar_t* name)
{
    return object && !zrdbAttached(object, name).isNull();
}

// What the target had is removed in any case, so it ends up without a graph if the source has
// none.
void zr::copyGraph(ZrDbObjectId from, ZrDbObjectId to, const ZrDbIdMapping& copies)
{
    ZrDbEvalGraph::remove(to);
    const ZrDbObjectPointer<ZrDbEvalGraph> graph(ZrDbEvalGraph::ofBlock(from));
    if (!graph)
        return;
    std::vector<ZrDbEvalGraph::VisibilityState> states = graph->visibilityStates();
    // Hidden entities are held by id, and those ids name entities of the source. Each is exchanged
    // for its copy, or the new graph would hide and show entities of the old block.
    for (ZrDbEvalGraph::VisibilityState& each : states)
        for (ZrDbObjectId& id : each.hidden)
            id = copies.find(id);
    auto copy = std::make_unique<ZrDbEvalGraph>();
    copy->setInsertionPoints(graph->insertionPoints());
    copy->setVisibilityStates(std::move(states));
    // On failure nothing holds the copy yet, and the unique_ptr deletes it.
    if (copy->postToBlock(to) == Zorv::eOk)
        copy.release()->close();
}

// ---- References

bool ZrDbBlockRefContext::isEnhancedBlock() const
{
    return !ZrDbEvalGraph::ofBlock(m_reference.blockTableRecord()).isNull();
}

// An unnamed copy tells its state in its note. Otherwise the block shows its first state, and a
// block without a graph or without states gives an empty name.
ZrString ZrDbBlockRefContext::visibilityState() const
{
    const ZrDbObjectId block = m_reference.blockTableRecord();
    if (const Representation shown = representationOf(block); !shown.original.isNull())
        return shown.state;
    const ZrDbObjectPointer<ZrDbEvalGraph> graph(ZrDbEvalGraph::ofBlock(block));
    return graph && !graph->visibilityStates().empty() ? graph->visibilityStates().front().name : ZrString();
}

// The name is looked up in the original's graph, so a reference that already shows a copy can
// change to another state. An unknown name gives eKeyNotFound and leaves the reference alone.
Status ZrDbBlockRefContext::setVisibilityState(const wchar_t* name)
{
    const ZrDbObjectId original =
        ZrDbBlockRepresentation::originalBlockTableRecord(m_reference.blockTableRecord());
    const ZrDbObjectPointer<ZrDbEvalGraph> graph(ZrDbEvalGraph::ofBlock(original));
    const ZrDbEvalGraph::VisibilityState* const state = graph ? findState(*graph, name) : nullptr;
    if (!state)
        return Zorv::eKeyNotFound;
    ZrDbObjectId block = original;
    // The first state needs no copy. With the states Open and Shut, "open" leads back to the
    // original, while "Shut" leads to an unnamed block.
    if (state != graph->visibilityStates().data())
        if (const Status status = represent(original, *state, block); status != Zorv::eOk)
            return status;
    const Status status = m_reference.setBlock(block);
    if (status == Zorv::eOk)
        hideTexts(m_reference);
    return status;
}

// If the other reference shows no unnamed copy, this one stays as it is. Otherwise the state's
// name is sought in this reference's own graph, which gives eKeyNotFound if it has no such state.
Status ZrDbBlockRefContext::replayNonDbHistory(const ZrDbBlockReference& from)
{
    const Representation chosen = representationOf(from.blockTableRecord());
    return chosen.original.isNull() ? Zorv::eOk : setVisibilityState(chosen.state);
}

// ---- Representations

ZrDbObjectId ZrDbBlockRepresentation::originalBlockTableRecord(ZrDbObjectId block)
{
    const ZrDbObjectId original = representationOf(block).original;
    return original.isNull() ? block : original;
}

// Looks through the whole block table and asks originalOf about each record that isn't erased, so
// the cost grows with the number of blocks. A null block or a table that can't be opened gives an
// empty list.
template <class Original>
static ZrDbObjectIdArray representing(ZrDbObjectId dynamicBlock, const Original& originalOf)
{
    ZrDbObjectIdArray found;
    if (dynamicBlock.isNull())
        return found;
    const ZrDbObjectPointer<ZrDbBlockTable> table(dynamicBlock.database()->tableId(SymbolKind::Block));
    for (int i = 0; table && i < table->recordCount(); ++i)
        if (!table->idAt(i).isErased() && originalOf(table->idAt(i)) == dynamicBlock)
            found.append(table->idAt(i));
    return found;
}

ZrDbObjectIdArray ZrDbBlockRepresentation::all(ZrDbObjectId dynamicBlock)
{
    return representing(dynamicBlock, [](ZrDbObjectId each) { return representationOf(each).original; });
}

ZrDbObjectIdArray ZrDbBlockRepresentation::ofOthers(ZrDbObjectId dynamicBlock)
{
    return representing(dynamicBlock, originalOfOthers);
}

// Others' data is asked first because originalBlockTableRecord never answers null: it would return
// the unnamed block itself.
ZrString ZrDbBlockRepresentation::nameOf(ZrDbObjectId block)
{
    const ZrDbObjectId others = originalOfOthers(block);
    return ZrDbSymbolUtilities::getSymbolName(others.isNull() ? originalBlockTableRecord(block) : others);
}

// True for originals and copies of this kind, for others' unnamed blocks whose original still
// exists, and for blocks that carry others' graphs.
bool ZrDbBlockRepresentation::isDynamic(ZrDbObjectId block)
{
    return !ZrDbEvalGraph::ofBlock(block).isNull() || !originalOfOthers(block).isNull() ||
           !graphsOfOthers(block).isEmpty();
}

void ZrDbBlockRepresentation::refresh(ZrDbObjectId dynamicBlock)
{
    const ZrDbObjectPointer<ZrDbEvalGraph> graph(ZrDbEvalGraph::ofBlock(dynamicBlock));
    for (const ZrDbObjectId block : all(dynamicBlock)) {
        const auto* const state = graph ? findState(*graph, representationOf(block).state) : nullptr;
        // The copy is filled anew in place and keeps its id, so the references to it needn't be
        // moved. Its old contents go first, or the entities would be there twice.
        if (state) {
            zr::eraseContents(block);
            fill(block, dynamicBlock, *state);
            continue;
        }
        // The state is gone, or the whole graph is, so references return to the original and show
        // its first state. Their texts are adjusted after the move, since other definitions may be
        // hidden there.
        for (const ZrDbObjectId id : zr::referencesTo({static_cast<ZrDbStub*>(block)}, true))
            if (ZrDbBlockReference* reference = nullptr;
                zrdbForceOpenObjectOnLockedLayer(reference, id) == Zorv::eOk) {
                reference->setBlock(dynamicBlock);
                hideTexts(*reference);
                reference->close();
            }
    }
}
