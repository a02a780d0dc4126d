/*
 * Settles what objects copied from another drawing refer to, once they are here. Using the mapping
 * from originals to copies, it ties copied fields to objects of this drawing that match the
 * originals, and counts the fields still untied and the dimension associations that lost a point.
 * References to blocks that the caller lists, and the objects that follow them, go to hooks set
 * elsewhere. Originals are opened again during this work, so the other drawing must still be
 * loaded.
 */
#include "database/clone/arrivals.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <set>
#include <tuple>

#include "database/base/changes.h"
#include "database/blocks/block_contents.h"
#include "database/cells/cell_fields.h"
#include "database/clone/cloner.h"
#include "database/drawing_units.h"
#include "database/fields/field_code.h"
#include "database/open_objects.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimAssoc.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbField.h"
#include "database/ZrDbTable.h"
#include "runtime/ZrRxClass.h"

namespace zr
{

namespace
{

// Searches this drawing for the one entity that matches an original of the other. Answers and
// indexes are kept for the object's lifetime and never refreshed, so it should live no longer than
// one pass; the drawing and the mapping are held by reference and must outlive it.
class Counterparts
{
public:
    // Not among what has just come. In another unit they are larger by that.
    Counterparts(const ZrDbDatabase& here, const ZrDbIdMapping& copies, double larger = 1)
        : m_here(here), m_copies(copies), m_larger(larger)
    {
    }

    // Of something in the model or a block of another drawing, or an attribute there. Null: there is none, or
    // several.
    ZrDbObjectId of(ZrDbObjectId original);

private:
    using Place = std::tuple<double, double, double>;
    using ByPlace = std::multimap<Place, ZrDbObjectId>;

    static Place placeOf(const ZrDbEntity* entity);
    ZrDbObjectId find(ZrDbObjectId original);
    ZrDbObjectId findInBlock(const ZrDbEntity& original) const;
    const ByPlace& allOf(const ZrRxClass* kind);

    const ZrDbDatabase& m_here;
    const ZrDbIdMapping& m_copies;
    const double m_larger;
    // One index of the model space for each class asked for, filled by allOf on first use.
    std::map<const ZrRxClass*, ByPlace> m_kinds;
    // Answers by original, null ones too, so a failed search is not repeated.
    std::map<ZrDbObjectId, ZrDbObjectId> m_found;
};

ZrDbObjectId Counterparts::of(ZrDbObjectId original)
{
    // The null entry goes in before the search. find may come back here for the owner of an
    // attribute; that insertion leaves this iterator valid, as a std::map never moves its entries.
    const auto [found, isNew] = m_found.try_emplace(original);
    if (isNew)
        found->second = find(original);
    return found->second;
}

// Null: there is none, or several.
static ZrDbObjectId onlyOneAlike(const ZrDbEntity& entity, const ZrDbObjectIdArray& candidates)
{
    ZrDbObjectId found;
    for (const ZrDbObjectId each : candidates) {
        // Only candidates of exactly the same class are opened; the others become a null id and
        // drop out below.
        const ZrDbObjectPointer<ZrDbEntity> other(each.objectClass() == entity.isA() ? each : ZrDbObjectId());
        if (!other || !areAlike(entity, *other))
            continue;
        // A second match makes the choice ambiguous, and no tie is better than one to the wrong
        // object.
        if (!found.isNull())
            return {};
        found = each;
    }
    return found;
}

// By their tags, what the attributes of a block tell of.
static std::map<ZrString, ZrDbObjectIdArray> toldByAttributesOf(ZrDbObjectId block)
{
    std::map<ZrString, ZrDbObjectIdArray> told;
    for (const ZrDbObjectId each : entitiesOf(block)) {
        const ZrDbObjectPointer<ZrDbAttributeDefinition> pattern(
            each.objectClass() == ZrDbAttributeDefinition::desc() ? each : ZrDbObjectId());
        // Attributes without a field are left out; if a tag occurs twice, the later one counts.
        if (const auto field = pattern ? presentField(*pattern) : nullptr)
            told[pattern->tag()] = field->objects();
    }
    return told;
}

// The block of that name here may be drawn otherwise, and has the same attributes then.
ZrDbObjectId Counterparts::findInBlock(const ZrDbEntity& original) const
{
    ZrDbIdPair block{original.ownerId(), {}};
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block.key);
    // Goes on only if the mapping leads to a block that was here already. For a block that was
    // itself copied, the contents came along and the mapping has them. Layouts are no blocks to
    // search in.
    if (!record || record->isLayout() || !m_copies.compute(block) || block.isCloned)
        return {};
    if (const ZrDbObjectId same = onlyOneAlike(original, entitiesOf(block.value)); !same.isNull())
        return same;
    const auto ours = toldByAttributesOf(block.value);
    // If likeness gives no single answer, the position in a field does: an original that is object
    // 1 in the field of a tag there corresponds to object 1 in the field of the same tag here,
    // provided that list has at least two.
    for (const auto& [tag, objects] : toldByAttributesOf(block.key)) {
        const int place = objects.indexOf(original.objectId());
        const auto other = place < 0 ? ours.end() : ours.find(tag);
        if (other != ours.end() && place < other->second.length())
            return other->second[place];
    }
    return {};
}

ZrDbObjectId Counterparts::find(ZrDbObjectId original)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(original);
    if (!entity)
        return {};
    // An attribute has the same index in its block reference as its counterpart has in the
    // matching reference, so the owner is looked up first, through of(), which remembers it for
    // the next attribute.
    if (ZrDbAttribute::cast(entity.object())) {
        const ZrDbObjectPointer<ZrDbBlockReference> theirs(entity->ownerId()), ours(of(entity->ownerId()));
        for (int i = 0; theirs && ours && i < theirs->numAttributes(); ++i)
            if (theirs->attributeAt(i)->objectId() == original) // both have the same ones
                return ours->attributeAt(i)->objectId();
        return {};
    }
    if (entity->ownerId() != original.database()->modelSpaceId())
        return findInBlock(*entity);
    ZrDbEntity* larger = nullptr;
    if (m_larger != 1 && entity->getTransformedCopy(ZrGeMatrix3d::scaling(m_larger), larger) != Zorv::eOk)
        return {};
    const std::unique_ptr<const ZrDbEntity> copy(larger);
    const ZrDbEntity& sought = larger ? *larger : *entity;
    ZrDbObjectIdArray there;
    // The place only narrows the candidates; onlyOneAlike then compares them in full.
    const auto [first, last] = allOf(entity->isA()).equal_range(placeOf(&sought));
    for (auto each = first; each != last; ++each)
        there.append(each->second);
    return onlyOneAlike(sought, there);
}

Counterparts::Place Counterparts::placeOf(const ZrDbEntity* entity)
{
    constexpr double grain = 1e-3; // who shares it is compared as a whole
    ZrArray<ZrGePoint3d> points;
    // Entities that yield no points share the place 0, 0, 0, on both sides of the search, so they
    // can still meet there.
    if (!entity || entity->getStretchPoints(points) != Zorv::eOk || points.isEmpty())
        return {};
    // Counts in grains: 12.3456 becomes 12346.
    const auto rounded = [](double value) { return std::round(value / grain) + 0.; }; // no -0
    return {rounded(points[0].x), rounded(points[0].y), rounded(points[0].z)};
}

const Counterparts::ByPlace& Counterparts::allOf(const ZrRxClass* kind)
{
    const auto [found, isNew] = m_kinds.try_emplace(kind);
    if (!isNew)
        return found->second;
    // What has just arrived is kept out, or an original could be matched with a copy instead of
    // something that stood here before.
    std::set<ZrDbObjectId> copies;
    for (const ZrDbIdPair& pair : m_copies.pairs())
        if (pair.isCloned)
            copies.insert(pair.value);
    for (const ZrDbObjectId id : entitiesOf(m_here.modelSpaceId()))
        if (id.objectClass() == kind && !copies.contains(id))
            found->second.emplace(placeOf(ZrDbObjectPointer<ZrDbEntity>(id).object()), id);
    return found->second;
}

bool hasFields(ZrDbObjectId id)
{
    // The erased test comes first, so that the class is asked only of objects that still exist.
    const ZrRxClass* const kind = id.isErased() ? nullptr : id.objectClass();
    return kind && (kind->isDerivedFrom(ZrDbField::desc()) || kind->isDerivedFrom(ZrDbTable::desc()));
}

int countFields(ZrDbObject& object, const FieldCode::Count& count)
{
    auto* const field = ZrDbField::cast(&object);
    auto* const table = ZrDbTable::cast(&object);
    // Objects that are neither field nor table count 0.
    return field ? count(codeOf(*field)) : table ? countInCells(*table, count) : 0;
}

int leftBehind(ZrDbObject& object)
{
    return countFields(object, &FieldCode::leftBehind);
}

int countFields(const ZrDbDatabase& drawing, const std::function<int(ZrDbObject&)>& count)
{
    int all = 0;
    drawing.imp()->stubs().forEach([&](ZrDbStub& stub) {
        // Objects that can't hold fields turn into a null id here and are never opened.
        if (const ZrDbObjectPointer<ZrDbObject> object(hasFields(&stub) ? ZrDbObjectId(&stub)
                                                                        : ZrDbObjectId());
            object)
            all += count(*object);
    });
    return all;
}

} // namespace

// Of what is as large as in the other drawing; 1 without units.
static double growthFrom(const ZrDbIdMapping& copies, const ZrDbDatabase& here)
{
    // The first pair stands for all: its original tells which drawing they came from.
    const ZrDbDatabase* const theirs =
        copies.pairs().empty() ? nullptr : copies.pairs().begin()->key.database();
    // For example, 0.0254 metres there and 0.001 here give 25.4.
    const double from = theirs ? metresOfUnit(theirs->insunits()) : 0, to = metresOfUnit(here.insunits());
    return from > 0 && to > 0 ? from / to : 1;
}

int settleFields(const ZrDbIdMapping& copies, const ZrDbDatabase& here)
{
    int count = 0;
    const double larger = growthFrom(copies, here);
    Counterparts counterparts(here, copies, larger);
    // A copy that came along goes before a lookalike that was here already.
    const auto find = [&](ZrDbObjectId original) {
        const ZrDbObjectId copy = copies.find(original); // that came by itself
        return copy.isNull() ? counterparts.of(original) : copy;
    };
    // Such fields are not tied again, since the same object measures differently in the new unit;
    // they stay in the count of those left behind.
    const auto hasOtherNumbers = [&](ZrDbObject& original) { // which its text keeps
        return larger != 1 && countFields(original, std::mem_fn(&FieldCode::tellsSizes)) > 0;
    };
    for (const ZrDbIdPair& pair : copies.pairs()) {
        ZrDbObject* copy = nullptr;
        // The open comes last in this test, so nothing is left open when a pair is skipped.
        if (!pair.isCloned || !hasFields(pair.value) ||
            zrdbForceOpenObjectOnLockedLayer(copy, pair.value) != Zorv::eOk)
            continue;
        const ZrDbObjectPointer<ZrDbObject> original(pair.key);
        // Write access is asked for last, only when there is something to change.
        if (original && leftBehind(*copy) && !hasOtherNumbers(*original) &&
            copy->assertWriteEnabled() == Zorv::eOk) {
            if (auto* const field = ZrDbField::cast(copy)) {
                codeOf(*field).findCounterparts(codeOf(*ZrDbField::cast(original.object())), find);
                // Must follow the search, because only then does the field list the objects it was
                // newly tied to.
                followObjects(pair.value, field->objects());
            } else if (auto* const table = ZrDbTable::cast(copy)) {
                findCounterpartsInCells(*ZrDbTable::cast(original.object()), *table, find);
                followObjects(pair.value, table->objectsOfFields());
            }
        }
        // Counted after the attempt, so only what is still untied adds to the result.
        count += leftBehind(*copy);
        copy->close();
    }
    return count;
}

int settleDimensions(const ZrDbIdMapping& copies, const ZrDbDatabase&)
{
    int lost = 0;
    for (const ZrDbIdPair& pair : copies.pairs()) {
        const bool isTied =
            pair.isCloned && !pair.value.isErased() && pair.value.objectClass() == ZrDbDimAssoc::desc();
        const ZrDbObjectPointer<ZrDbDimAssoc> ties(isTied ? pair.value : ZrDbObjectId());
        const ZrDbObjectPointer<ZrDbDimAssoc> original(ties ? pair.key : ZrDbObjectId());
        // A point that had no geometry in the original either is no loss.
        const auto hasLost = [&](int index) {
            return !original->pointRef(index).geometry.isNull() && ties->pointRef(index).geometry.isNull();
        };
        // An association adds 1 at most, however many of its four points are lost. Without an
        // original, hasLost is not called, as it would use a null pointer.
        lost += original && (hasLost(0) || hasLost(1) || hasLost(2) || hasLost(3));
    }
    return lost;
}

int fieldsLeftBehind(const ZrDbDatabase& drawing)
{
    return countFields(drawing, leftBehind);
}

void settleReferences(const ZrDbIdMapping& copies, const std::vector<ZrString>& differing)
{
    // Grouped so that the hook is called once for each block, with all its references.
    std::map<ZrDbObjectId, std::vector<ZrDbObjectId>> byBlock; // of the other drawing
    for (const ZrDbIdPair& pair : copies.pairs()) {
        const ZrRxClass* const kind =
            pair.isCloned && !pair.value.isErased() ? pair.value.objectClass() : nullptr;
        if (!kind || !kind->isDerivedFrom(ZrDbBlockReference::desc()))
            continue;
        const ZrDbObjectPointer<ZrDbBlockReference> original(pair.key);
        ZrDbIdPair block{original ? original->blockTableRecord() : ZrDbObjectId(), {}};
        // compute fills in the rest of the pair, so it has to run before isCloned and value are
        // read. A block that was copied already looks as it did there and needs nothing.
        const ZrDbObjectPointer<ZrDbBlockTableRecord> record(
            copies.compute(block) && !block.isCloned ? block.value : ZrDbObjectId());
        if (record && std::ranges::find(differing, record->getName()) != differing.end())
            byBlock[block.key].push_back(pair.value);
    }
    // Runs after the loop, when the references opened there are closed again.
    if (const auto show = arrivalHooks().showOtherBlock)
        for (const auto& [theirs, references] : byBlock)
            show(references, theirs);
}

void followOtherBlocks(const ZrDbIdMapping& copies, const std::vector<OtherBlock>& blocks)
{
    const auto follow = arrivalHooks().followOtherBlocks;
    if (blocks.empty() || !follow)
        return;
    std::set<const ZrDbStub*> here;
    for (const OtherBlock& each : blocks)
        here.insert(static_cast<ZrDbStub*>(each.ours));
    // Sets, so that an object following several references is passed on once.
    std::set<ZrDbObjectId> copied, followers;
    for (const ZrDbIdPair& pair : copies.pairs())
        if (pair.isCloned)
            copied.insert(pair.value);
    for (const ZrDbObjectId id : referencesTo(here, false)) {
        // References that stood here before the copying are passed over.
        const ZrDbObjectPointer<ZrDbObject> reference(copied.contains(id) ? id : ZrDbObjectId());
        if (!reference)
            continue;
        for (const ZrDbObjectId follower : reference->reactors())
            followers.insert(follower);
        tellFollowers(id);
    }
    if (!followers.empty())
        follow(blocks, followers);
}

// One set of hooks for the whole program, returned by reference so that others can fill it in. A
// hook may be unset; the functions above test it before they call it.
ArrivalHooks& arrivalHooks()
{
    static ArrivalHooks hooks;
    return hooks;
}

} // namespace zr
