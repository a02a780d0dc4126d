// Reading and changing objects, and walking through the drawing.
#include <algorithm>
#include <set>
#include <vector>

#include "application/current_drawing.h"
#include "application/say.h"
#include "base/old_globals.h"
#include "database/classic_lists.h"
#include "database/classic_print.h"
#include "database/hatch_patterns.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbField.h"
#include "database/ZrDbGroup.h"
#include "database/ZrDbHandle.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLeader.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbTable.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbViewportTableRecord.h"
#include "display/display_queue.h"
#include "display/partial_regeneration.h"
#include "modeler/surface.h"
#include "notices/following.h"
#include "regeneration/append.h"
#include "regeneration/ZrScandr.h"
#include "scripting/message_names.h"
#include "scripting/object_lists.h"
#include "scripting/private/list_checks.h"
#include "scripting/private/named_objects.h"
#include "variables/system_variables.h"
#include "viewports/layout_viewports.h"
#include "window/viewport_services.h"

namespace
{
// Merging passes over codes up to typeCode: the name and the type tell which object is meant and
// aren't properties to change.
constexpr int nameCode = -1, extendedData = -3, typeCode = 0, subclassCode = 100, bracesCode = 102;

// --- Parts of objects ---

// The whole that it is a part of; else itself.
ZrDbObjectId wholeOf(ZrDbObjectId id)
{
    // Also opens erased entities, so that an erased one can be judged before it is brought back. A
    // vertex gives its polyline; a line belongs to a block record, which isn't an entity, and
    // gives itself.
    const ZrDbObjectPointer<ZrDbEntity> entity(id, ZrDb::kForRead, true);
    const ZrDbObjectPointer<ZrDbEntity> owner(entity ? entity->ownerId() : ZrDbObjectId());
    return owner ? owner->objectId() : id;
}

// In the order in which objects were made, also from the model to the sheet and back: programs go on from the
// newest one to see what a command has drawn. What stands for the sheet itself may come at any time.
ZrDbObjectId madeAfter(ZrDbStub* entity)
{
    // Null as the start asks for the first entity of the drawing, and null as the result means the
    // end.
    do
        entity = entnext(entity);
    while (entity && isSheetItself(entity->slowObject()));
    return entity;
}

// Programs walk through a block from the name that its table gives.
ZrDbObjectId after(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
    return block ? ZrDbObjectId(zrdbSpaceOf(id)->first(true)) : madeAfter(id);
}

// --- Changes ---

// Lists of these may hold only what changes.
bool mayBePartial(const ZrDbObject& object, const resbuf* list)
{
    constexpr const wchar_t* kinds[] = {L"LINE",     L"POINT",  L"CIRCLE", L"SHAPE",  L"TEXT",
                                        L"ARC",      L"TRACE",  L"SOLID",  L"INSERT", L"ATTDEF",
                                        L"POLYLINE", L"VERTEX", L"ATTRIB", L"3DFACE", L"DIMENSION"};
    const ZrString type = zrdbTypeName(object);
    // One mark of a class is enough to have the list taken as a whole one, whatever its type.
    return !itemOf(list, subclassCode) &&
           std::ranges::any_of(kinds, [&](const wchar_t* kind) { return type.equalsNoCase(kind); });
}

void removeAll(ValueList& list, int code)
{
    // Looks at the item behind `before`, so the first item always stays and the head of the list
    // remains valid. After a removal `before` doesn't move, which catches neighbours with the same
    // code.
    for (resbuf* before = list.get(); before && before->next;)
        if (before->next->restype == code) {
            const ValueList removed(std::exchange(before->next, before->next->next));
            // The item is cut off before its holder goes out of scope; otherwise the rest of the
            // list would be freed with it.
            removed->next = nullptr;
        } else
            before = before->next;
}

// Without a true colour that would hide the number of a new one.
ValueList presentGroups(const ZrDbObject& object, const resbuf* changes)
{
    constexpr int numberCode = 62, trueColourCode = 420, colourNameCode = 430;
    const std::unique_ptr<BagOutFiler> filer = BagOutFiler::make_unique();
    object.dxfOut(filer.get());
    ValueList groups(filer->getResBufChain());
    // For a list with 62 = 1 and an object that has a 420, the 420 goes and the number counts. A
    // new true colour also removes the old 430, which would name the former colour.
    if (itemOf(changes, numberCode) || itemOf(changes, trueColourCode))
        for (const int code : {trueColourCode, colourNameCode})
            removeAll(groups, code);
    return groups;
}

// What the list says, and the rest as the object is. Without marks of classes each group counts where it
// stands.
ValueList completed(const ZrDbObject& object, const resbuf* changes)
{
    std::vector<ValueList> items;
    // Cuts the list into single items with an owner each, so that one can be replaced without
    // touching its neighbours. Marks of classes are freed on the way.
    for (resbuf* rest = presentGroups(object, changes).release(); rest;) {
        resbuf* const item = std::exchange(rest, rest->next);
        item->next = nullptr;
        if (ValueList owned(item); item->restype != subclassCode)
            items.push_back(std::move(owned));
    }
    // New groups can't simply go to the end: behind the start of an inner object they would be
    // read as belonging to that object.
    const auto add = [&]() -> ValueList& { // in front of an object inside of this one
        return *items.insert(
            std::ranges::find_if(items,
                                 [](const ValueList& item) { return item->restype == innerObjectCode; }),
            ValueList());
    };
    bool isInBraces = false, isAttached = false; // there stands what others keep with the object
    for (const resbuf* change = changes; change && change->restype != extendedData; change = change->next) {
        const bool isMark = change->restype == bracesCode;
        const ZrString name = isMark ? change->value.stringValue : L"";
        resbuf single = *change;
        single.next = nullptr;
        // Decided at the opening mark and kept until the closing one. For "{ZORV_REACTORS", 330,
        // "}" the three items are copied in their order; the closing mark is added before
        // isAttached is cleared. Other groups in braces are left out.
        if (isMark && !isInBraces)
            isAttached = name.equalsNoCase(L"{ZORV_XDICTIONARY") || name.equalsNoCase(L"{ZORV_REACTORS");
        if (isMark)
            isInBraces = !name.equalsNoCase(L"}");
        if (isAttached)
            add().reset(zrutCopyRb(&single));
        isAttached &= isInBraces;
        if (change->restype <= typeCode || isMark || isInBraces)
            continue;
        // The first item with the code is replaced. If a list says 40 = 5 and later 40 = 7, the
        // second replaces the first and 7 stays.
        const auto place = std::ranges::find_if(
            items, [&](const ValueList& item) { return item->restype == change->restype; });
        (place == items.end() ? add() : *place).reset(zrutCopyRb(&single));
    }
    ValueList whole;
    // Linked from the back, so that `whole` owns the finished tail at each step and nothing has
    // two owners.
    for (auto item = items.rbegin(); item != items.rend(); ++item) {
        (*item)->next = whole.release();
        whole = std::move(*item);
    }
    return whole;
}

// Lists of other kinds hold some groups several times, such as corners. Then they hold them all.
bool repeatsGroups(const resbuf* list)
{
    // Two groups 10 make the list a complete one. The type and negative codes don't count, as they
    // say nothing about corners or the like.
    for (; list && list->restype != extendedData; list = list->next)
        if (list->restype > typeCode && itemOf(list->next, list->restype))
            return true;
    return false;
}

// Also where an object inside of it has such a group, too: but columns have their own width and height.
bool isClearlyOwn(const resbuf* whole, const resbuf& own)
{
    constexpr int width = 41, height = 46;
    const resbuf *const inner = itemOf(whole, innerObjectCode), *const again = itemOf(own.next, own.restype);
    if (inner && (own.restype == width || own.restype == height))
        return false;
    // A second group with this code is harmless only if it is the inner object's first one. Code
    // 10 once before the inner object and once in it is clear; twice before it is not.
    return !again || again == itemOf(inner, own.restype);
}

// Their groups count by the marks of classes before them. Null: which one is meant can't be told.
ValueList completedByClass(const ZrDbObject& object, const resbuf* changes)
{
    constexpr int textCode = 1, beginningOfText = 3;
    ValueList whole = presentGroups(object, changes);
    // A long text stands in several pieces, the last of them in group 1. Old beginnings left in
    // place would be read in front of the new text.
    if (itemOf(changes, textCode))
        removeAll(whole, beginningOfText);
    resbuf* mark = whole.get();
    // Behind this mark stand the groups that entities have in common. If there is none, `mark`
    // ends as null, and groups the object lacks can't be added.
    while (mark &&
           !(mark->restype == subclassCode && ZrString(mark->value.stringValue).equalsNoCase(L"ZrDbEntity")))
        mark = mark->next;
    for (const resbuf* change = changes; change && change->restype != extendedData; change = change->next) {
        if (change->restype <= typeCode)
            continue;
        auto* const own = const_cast<resbuf*>(itemOf(whole.get(), change->restype));
        // A group the object has must be clearly its own. One that it lacks is accepted only if it
        // is common to entities, since only then is the class it belongs to known.
        const bool isClear = own ? isClearlyOwn(whole.get(), *own) : mark && isCommonGroup(change->restype);
        if (!isClear)
            return {};
        resbuf single = *change;
        single.next = nullptr;
        ValueList copy(zrutCopyRb(&single));
        if (own) {
            // The swap leaves the old value in the copy, which frees it at the end of the step.
            std::swap(own->value, copy->value);
        } else {
            // Set directly behind the mark, so that it is read as part of that class. Several new
            // groups end up in reverse order.
            copy->next = mark->next;
            mark->next = copy.release();
        }
    }
    return whole;
}

// Corners of a polyline are read like those of a new one, whose list begins with its type. Other kinds would
// lose what stands between theirs.
ValueList beginningWithType(const ZrDbObject& object, const resbuf* changes)
{
    ValueList whole(zrutNewRb(typeCode));
    // The text is copied because the list frees its strings.
    whole->value.stringValue = strsave(zrdbTypeName(object));
    // A name at the front is dropped, so that the type stands first. The list must not be empty.
    whole->next = zrutCopyRb(changes->restype == nameCode ? changes->next : changes);
    return whole;
}

// Records that drawings can't do without, or not under another name.
struct ProtectedRecord {
    SymbolKind kind;
    bool mayChange; // all but its name
    const wchar_t* name;
};
constexpr ProtectedRecord protectedRecords[] = {{SymbolKind::Block, true, L"*Model_Space"},
                                                {SymbolKind::Block, true, L"*Paper_Space"},
                                                {SymbolKind::Layer, true, L"0"},
                                                {SymbolKind::TextStyle, true, L"Standard"},
                                                {SymbolKind::DimStyle, true, L"Standard"},
                                                {SymbolKind::Linetype, false, L"Continuous"},
                                                {SymbolKind::Linetype, false, L"ByBlock"},
                                                {SymbolKind::Linetype, false, L"ByLayer"},
                                                {SymbolKind::Viewport, false, L"*Active"}};

// A layer "0" may get another colour but no other name, while "Continuous" may not change at all.
// A name that differs only in case doesn't count as a new one. For applications any new name is
// refused, not just for records in the table above.
bool isProtected(const ZrDbObject& object, const resbuf* list)
{
    const auto* const record = ZrDbSymbolTableRecord::cast(&object);
    const ZrDbObjectPointer<ZrDbSymbolTable> table(record ? record->ownerId() : ZrDbObjectId());
    if (!table)
        return false;
    const resbuf* const name = itemOf(list, 2);
    const bool isRenamed = name && !record->getName().equalsNoCase(name->value.stringValue);
    const auto rule = std::ranges::find_if(protectedRecords, [&](const ProtectedRecord& each) {
        return each.kind == table->symbolKind() && record->getName().equalsNoCase(each.name);
    });
    if (table->symbolKind() == SymbolKind::Application)
        return isRenamed; // objects have data under that name
    return rule != std::end(protectedRecords) && (!rule->mayChange || isRenamed);
}

// What can't change: vertices are flat or in space, and polylines stay no meshes.
int faultOfFlags(const ZrDbObject& object, const resbuf* list)
{
    constexpr int flagsCode = 70, inSpace = 32, grid = 16, faces = 64;
    const resbuf* const flags = itemOf(list, flagsCode);
    const ZrString type = zrdbTypeName(object);
    const bool isVertex = type.equalsNoCase(L"VERTEX");
    if (!flags || !(isVertex || type.equalsNoCase(L"POLYLINE")))
        return ListError::None;
    const ValueList present = zrdbFieldList(object);
    const resbuf* const old = itemOf(present.get(), flagsCode);
    // Exclusive or leaves the bits that change. A vertex going from 32 to 0 differs by 32 and is
    // refused; a polyline going from 1 to 0 differs by 1, which touches neither 16 nor 64, and may
    // change. A missing old group counts as 0.
    const int differing = (old ? old->value.shortValue : 0) ^ flags->value.shortValue;
    if (differing & (isVertex ? inSpace : grid | faces))
        return isVertex ? ListError::VertexFlags : ListError::PolylineFlags;
    return ListError::None;
}

// A reference in a block may get another one to show, but none that shows the first.
bool makesCircle(const ZrDbObject& object, const resbuf* list)
{
    const resbuf* const name = ZrDbBlockReference::cast(&object) ? itemOf(list, 2) : nullptr;
    ZrDbObjectId shown;
    if (!name || ZrDbSymbolUtilities::getBlockId(shown, name->value.stringValue, curDwg) != Zorv::eOk)
        return false;
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(object.ownerId());
    ZrDbObjectIdArray references; // also of what shows it
    if (!block || block->isLayout() || block->getBlockReferenceIds(references, false) != Zorv::eOk)
        return false;
    // The references found show this block, directly or through others, and blockId tells where
    // each of them stands. If this reference is in A, and A is inserted in B, then B may not be
    // shown here: B would contain A, which would contain B. The block itself is tested apart, as
    // it need not be among those places.
    return shown == block->objectId() || std::ranges::any_of(references, [&](ZrDbObjectId id) {
               const ZrDbObjectPointer<ZrDbEntity> reference(id);
               return reference && reference->blockId() == shown;
           });
}

bool namesNoPattern(const ZrDbObject& object, const resbuf* list)
{
    const auto* const hatch = ZrDbHatch::cast(&object);
    const resbuf* const name = hatch && !hatch->isSolidFill() ? itemOf(list, 2) : nullptr;
    // A name that stays the same isn't looked up, so a hatch can still be changed when its pattern
    // can't be found any more.
    if (!name || hatch->patternName().equalsNoCase(name->value.stringValue))
        return false;
    bool isOfItsOwnFile = false;
    return zr::findHatchPattern(name->value.stringValue, curDwg, isOfItsOwnFile).fault !=
           zr::PatternFault::None;
}

// Runs before anything is written, so a refused list leaves the object as it was. The first fault
// found is the one reported.
int faultOfChange(const ZrDbObject& object, const resbuf* list)
{
    const resbuf* const type = itemOf(list, typeCode);
    // The type may be left out. For records of symbol tables a differing one is let through.
    if (type && !zrdbTypeName(object).equalsNoCase(type->value.stringValue) &&
        !ZrDbSymbolTableRecord::cast(&object))
        return ListError::OtherType;
    if (const resbuf* const handle = itemOf(list, 5);
        handle && ZrDbHandle(handle->value.stringValue) != object.getZrDbHandle())
        return ListError::Handle;
    if (isProtected(object, list) || ZrDbSymbolTable::cast(&object)) // its records change by themselves
        return ListError::OfDrawing;
    int fault = ZrDbEntity::cast(&object) ? faultOf(list, zrdbTypeName(object), ListUse::Change)
                                          : faultOfRecord(list, ZrDbSymbolTableRecord::cast(&object));
    // The later checks run only after the earlier ones found nothing, so that the first reason
    // isn't overwritten.
    if (fault == ListError::None)
        fault = faultOfStrangers(object, list);
    if (fault == ListError::None)
        fault = faultOfFlags(object, list);
    if (fault != ListError::None)
        return fault;
    if (namesNoPattern(object, list))
        return ListError::NoSuchName;
    return makesCircle(object, list) ? ListError::OfDrawing + Zorv::eCircularReference : ListError::None;
}

// Lists of other objects mean something else where a group is missing.
bool hasPlainGroups(const ZrDbObject& object)
{
    return ZrDbEntity::cast(&object) || ZrDbSymbolTableRecord::cast(&object) ||
           ZrDbPlotSettings::cast(&object);
}

// Null: it is part of a list, and where that belongs can't be told.
ValueList wholeList(const ZrDbObject& object, const resbuf* list, bool& isPartial)
{
    // For a CIRCLE with only a group 40, `completed` adds the rest by code. Other kinds with plain
    // groups go by their classes, unless the list has marks or repeats a group. What remains is
    // taken as it stands, apart from polylines without a type. `isPartial` tells the caller
    // whether groups were filled in from the object.
    isPartial = mayBePartial(object, list);
    if (isPartial)
        return completed(object, list);
    isPartial = hasPlainGroups(object) && !itemOf(list, subclassCode) && !repeatsGroups(list);
    if (isPartial)
        return completedByClass(object, list);
    if (ZrDbPolyline::cast(&object) && !itemOf(list, typeCode))
        return beginningWithType(object, list);
    return ValueList(zrutCopyRb(list));
}

int change(ZrDbObject& object, const resbuf* list)
{
    if (const int fault = faultOfChange(object, list); fault != ListError::None)
        return refuse(fault, ListStatus::Rejected);
    bool isPartial = false;
    const ValueList whole = wholeList(object, list, isPartial);
    if (!whole)
        return refuse(ListError::Missing, ListStatus::Rejected);
    // Reads the merged list, so properties the program didn't mention are written back with their
    // present values.
    BagInFiler filer(whole.get());
    Zorv::ErrorStatus status = object.dxfIn(&filer);
    if (auto* const group = ZrDbGroup::cast(&object); group && itemOf(list, subclassCode))
        setListedMembers(*group, list);
    // Merging stops at the extended data, so for a partial list it is set here, from the item
    // behind its mark. Whole lists carry it through dxfIn already.
    if (const resbuf* const data = itemOf(list, extendedData); status == Zorv::eOk && isPartial && data)
        status = object.setXData(data->next);
    return status == Zorv::eOk ? ListStatus::Normal
                               : refuse(ListError::OfDrawing + status, ListStatus::Rejected);
}

// Between the model and the sheets.
int moveToItsSpace(ZrDbObjectId id, const resbuf* list)
{
    const resbuf* const place = listedPlace(list);
    ZrDbObjectId present;
    // Viewports stay where they are: for them `present` remains null, no owner opens, and nothing
    // is moved.
    if (const ZrDbObjectPointer<ZrDbEntity> entity(id); entity && !ZrDbViewport::cast(entity))
        present = entity->ownerId();
    const ZrDbObjectPointer<ZrDbBlockTableRecord> owner(present);
    if (!place || !owner || !owner->isLayout())
        return ListStatus::Normal;
    // Group 410 names a layout; the other kind of place is a number that only chooses between the
    // model and the sheet in use. An entity on some other sheet is therefore moved by name only.
    const bool isNamed = place->restype == 410,
               isInUse = present == curDwg->modelSpaceId() || present == curDwg->paperSpaceId();
    const ZrDbObjectId named = isNamed ? blockOfLayout(place->value.stringValue) : ZrDbObjectId();
    // A name that leads to no layout, or to the one the entity is on already, is no error: the
    // change itself has succeeded by now.
    if (isNamed ? named.isNull() || named == present : !isInUse)
        return ListStatus::Normal;
    const Zorv::ErrorStatus status =
        isNamed ? moveEntityTo(id, named) : moveEntityTo(id, place->value.shortValue == 1);
    return status == Zorv::eOk ? ListStatus::Normal
                               : refuse(ListError::OfDrawing + status, ListStatus::Rejected);
}

ZrDbObjectIdArray applicationsLike(const resbuf* patterns)
{
    ZrDbObjectIdArray found;
    const ZrDbObjectPointer<ZrDbSymbolTable> table(curDwg->tableId(SymbolKind::Application));
    if (!table)
        return found;
    for (const std::unique_ptr<ZrDbSymbolTableIterator> each(table->newIterator()); !each->done();
         each->step())
        if (const ZrDbObjectPointer<ZrDbSymbolTableRecord> record(each->getRecordId()); record)
            for (const resbuf* pattern = patterns; pattern; pattern = pattern->next)
                if (pattern->restype == RTSTR &&
                    zrutWcMatchEx(record->getName(), pattern->value.stringValue, true)) {
                    found.append(record->objectId());
                    // An application that fits several patterns is taken once.
                    break;
                }
    return found;
}

int give(ZrDbObjectId id, zds_name* name)
{
    // Cleared first, so that after a failure the caller doesn't go on with an old name.
    if (name)
        *name = {};
    if (!name || id.isNull() || zrdbGetZdsName(*name, id) != Zorv::eOk)
        return ListStatus::Error;
    return ListStatus::Normal;
}
} // namespace

resbuf* listOfObject(ZrDbObjectId id, const ZrDbObjectIdArray* applications)
{
    const ZrDbObjectPointer<ZrDbObject> object(id);
    if (!object)
        return nullptr;
    const std::unique_ptr<BagOutFiler> filer = BagOutFiler::make_unique();
    // Puts the object's name into the list, by which zrdbEntMod later finds the object again.
    filer->initializeEntname(id);
    // The chain passes to whoever calls; the filer is gone when this returns.
    return object->dxfOut(filer.get(), false, applications) == Zorv::eOk ? filer->getResBufChain() : nullptr;
}

resbuf* zrdbEntGet(const zds_name* name)
{
    return zrdbEntGetX(name, nullptr);
}

// Others may have changed before it.
static bool followsOthers(ZrDbObjectId id)
{
    const ZrRxClass* const kinds[] = {ZrDbHatch::desc(), ZrDbDimension::desc(), ZrDbLeader::desc(),
                                      ZrDbTable::desc(), ZrDbViewport::desc(),  ZrDbSurface::desc()};
    const auto isOf = [&](const ZrRxClass* kind) { return id.objectClass()->isDerivedFrom(kind); };
    // Without a known class the answer is yes: a needless update costs time, a missed one would
    // give an outdated list.
    if (!id.objectClass() || std::ranges::any_of(kinds, isOf))
        return true;
    // Opened only when the class hasn't decided yet, because fields can be in objects of other
    // kinds.
    const ZrDbObjectPointer<ZrDbObject> object(id);
    return object && ZrDbField::hasFields(object);
}

resbuf* zrdbEntGetX(const zds_name* name, const resbuf* applications)
{
    const ZrDbObjectId id = objectNamed(name);
    if (id.isNull() || !curDwg)
        return nullptr;
    // Has to come before the list is made, or it would show the state before the others changed.
    if (followsOthers(id))
        letFollowersFollow();
    const ZrDbObjectIdArray wanted = applicationsLike(applications);
    return listOfObject(id, wanted.isEmpty() ? nullptr : &wanted);
}

void completeFromList(ZrDbObjectId id)
{
    const bool isLeader = id.objectClass() == ZrDbLeader::desc();
    // For other kinds the pointer gets a null id, so nothing is opened for writing. A leader is
    // attached again to the annotation that its list names.
    if (const ZrDbObjectPointer<ZrDbLeader> leader(isLeader ? id : ZrDbObjectId(), ZrDb::kForWrite);
        leader && !leader->annotationObjId().isNull())
        leader->attachAnnotation(leader->annotationObjId());
    zrdbWatchBoundary(id);
    if (const int count = zrdbFindFields(id))
        sayLoss(Message::FieldsInSymbolAreTexts, count);
}

// It is seen wherever the block is shown.
static void noteChangeInBlock(ZrDbObjectId changed)
{
    const bool isBlock = changed.objectClass() == ZrDbBlockTableRecord::desc();
    // A changed vertex leads to its polyline and from there to the block. A changed block record
    // is looked at itself, as its owner is only the table.
    const ZrDbObjectPointer<ZrDbObject> object(isBlock ? ZrDbObjectId() : wholeOf(changed));
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(object ? object->ownerId() : changed);
    if (block && !block->isLayout())
        blockHasChanged(block->objectId());
}

// Others may still have to follow these. Once one is erased, nobody knows how it had changed.
static std::set<ZrDbObjectId> changedFollowed;
// Registered while static objects are set up; the variable merely holds the result. The set is
// declared before it and so exists by then.
[[maybe_unused]] static const bool haveFollowed =
    changesRest.follow([](const RestOfChanges&) { changedFollowed.clear(); });

int zrdbEntMod(const resbuf* given)
{
    // The steps below work on the list in place, so they get a copy and the caller's list stays as
    // given.
    const ValueList copy(zrutCopyRb(given));
    const resbuf* const list = copy.get();
    const resbuf* const name = lastItemOf(list, nameCode);
    if (!name)
        return refuse(list ? ListError::Missing : ListError::EmptyList, ListStatus::Rejected);
    // The id is read before the list is rearranged, since `name` points into it.
    const ZrDbObjectId id = ownObjectNamed(&name->value.nameValue);
    if (id.isNull())
        return ListStatus::Rejected;
    if (const int fault = faultOfForeignNames(copy.get()); fault != ListError::None)
        return refuse(fault, ListStatus::Rejected);
    if (const ZrRxClass* const kind = id.objectClass(); kind && kind->isDerivedFrom(ZrDbEntity::desc()))
        beginWithName(copy.get());
    // From here on `list` sees the tidied items, as it points to the head of the same copy.
    takeLastGroups(copy.get());
    int status = ListStatus::Rejected;
    {
        // The block closes the object before completeFromList opens it for writing again and
        // moveToItsSpace moves it.
        const ZrDbObjectPointer<ZrDbObject> object(id, ZrDb::kForWrite);
        if (object.openStatus() == Zorv::eOnLockedLayer)
            failed(ListError::LockedLayer);
        else if (object) {
            status = change(*object, list);
            // Only objects with reactors can have followers, so only these are remembered for
            // zrdbEntDel.
            if (!object->reactors().isEmpty())
                changedFollowed.insert(id);
        } else
            refuse(ListError::OfDrawing + object.openStatus());
    }
    completeFromList(id);
    noteChangeInBlock(id);
    // A move is tried only after the change was accepted; its own failure then becomes the answer.
    return status == ListStatus::Normal ? moveToItsSpace(id, list) : status;
}

int zrdbEntDel(const zds_name* name)
{
    const ZrDbObjectId id = ownObjectNamed(name);
    if (id.isNull())
        return ListStatus::Error;
    // Followers catch up while the entity still exists.
    if (changedFollowed.contains(id))
        letFollowersFollow();
    // Erased entities are opened as well, because a second call brings the entity back: the flag
    // passed to erase is the opposite of its present state. Parts such as a vertex are refused,
    // since they go and come with their whole.
    const ZrDbObjectPointer<ZrDbEntity> entity(id, ZrDb::kForWrite, true);
    if (entity.openStatus() == Zorv::eOnLockedLayer)
        return failed(ListError::LockedLayer);
    noteChangeInBlock(id);
    const Zorv::ErrorStatus status = !entity             ? entity.openStatus()
                                     : wholeOf(id) != id ? Zorv::eNotApplicable
                                                         : entity->erase(!entity->isErased());
    return status == Zorv::eOk ? ListStatus::Normal : refuse(ListError::OfDrawing + status);
}

int zrdbEntUpd(const zds_name* name)
{
    const ZrDbObjectId id = objectNamed(name);
    if (id.isNull())
        return ListStatus::Error;
    // A part has no picture of its own to renew: for a vertex the polyline is drawn again.
    const ZrDbObjectId whole = wholeOf(id);
    if (const ZrDbObjectPointer<ZrDbEntity> entity(whole); !entity)
        return ListStatus::Error;
    queueGraphicsUpdate(&whole, 1); // the new picture takes the place of the old one
    return ListStatus::Normal;
}

int zrdbEntNext(const zds_name* name, zds_name* next)
{
    if (!curDwg)
        return ListStatus::Error;
    if (!name)
        return give(madeAfter(nullptr), next);
    const ZrDbObjectId id = objectNamed(name);
    // An invalid name must stay null here. Passed to madeAfter, it would count as the start and
    // give the first entity, and a program's loop would begin again instead of ending.
    return give(id.isNull() ? id : after(id), next);
}

int zrdbEntLast(zds_name* last)
{
    // The newest, also where a viewport of a sheet is drawn in.
    const int status = give(curDwg ? eidlast() : nullptr, last);
    // Both a missing drawing and an empty one end here with the same error.
    return status == ListStatus::Normal ? status : refuse(ListError::NothingThere);
}

bool handent(const wchar_t* handle, zds_name* name)
{
    ZrDbObjectId id;
    // A text that is no handle of this drawing leaves the id null, and `give` then clears the name
    // and fails.
    if (curDwg && handle)
        curDwg->getZrDbObjectId(id, false, ZrDbHandle(handle));
    if (give(id, name) == ListStatus::Normal)
        return true;
    refuse(ListError::NoSuchObject);
    return false;
}

int zrdbRegApp(const wchar_t* application)
{
    if (!curDwg || !application)
        return ListStatus::Error;
    // A known application gives an error status but stays registered, so programs may ignore this
    // answer.
    if (const ZrDbObjectPointer<ZrDbSymbolTable> known(curDwg->tableId(SymbolKind::Application));
        known && known->has(application))
        return failed(ListError::InvalidSymbol);
    return curDwg->registerApp(application) == Zorv::eOk ? ListStatus::Normal : refuse(ListError::NoSuchName);
}

// --- Views ---

namespace
{
bool isUsable(const ZrDbViewTableRecord& view)
{
    // Written with > so that values that are no numbers fail, too.
    return view.height() > 0 && view.width() > 0 && view.lensLength() > 0 &&
           !view.viewDirection().isZeroLength();
}

int setViewOfCurrentViewport(const resbuf* list)
{
    ZrDbViewTableRecord view;
    if (zredGetCurrentView(view) != Zorv::eOk)
        return refuse(ListError::NoSuchViewport);
    // Begins with the present view, so the list needs to hold only what changes.
    const ValueList whole = completed(view, list);
    BagInFiler filer(whole.get());
    // The view is a local copy up to this point; when it is refused, the viewport keeps what it
    // showed.
    if (view.dxfIn(&filer) != Zorv::eOk || !isUsable(view))
        return refuse(ListError::InvalidView);
    return listStatus(zredSetCurrentView(&view, nullptr) == Zorv::eOk);
}
} // namespace

int zredSetView(const resbuf* view, int viewport)
{
    const int current = getSysVarInt(L"CVPORT");
    if (!curDwg || !view)
        return ListStatus::Error;
    if (viewport == 0 || viewport == current)
        return setViewOfCurrentViewport(view);
    // If the switch fails, the current viewport is still the old one and there is nothing to
    // restore.
    if (!setSysVarInt(L"CVPORT", viewport))
        return refuse(ListError::NoSuchViewport);
    const int status = setViewOfCurrentViewport(view);
    // Restored also when the view was refused, so the user's viewport stays current; the status is
    // kept from before.
    setSysVarInt(L"CVPORT", current);
    return status;
}
