// New objects from lists. What has parts is collected until it is whole.
#include <algorithm>
#include <array>
#include <vector>

#include "application/current_drawing.h"
#include "application/say.h"
#include "application/shown_space.h"
#include "application/ZrDocGlobals.h"
#include "database/block_values.h"
#include "database/classic_lists.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbDimAssoc.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbFcf.h"
#include "database/ZrDbGroup.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbLeader.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbPolyFaceMesh.h"
#include "database/ZrDbPolygonMesh.h"
#include "database/ZrDbShape.h"
#include "database/ZrDbTable.h"
#include "database/ZrDbTableStyle.h"
#include "database/ZrDbVertexOwner.h"
#include "display/partial_regeneration.h"
#include "documents/DocumentCommands.h"
#include "geometry/matrices.h"
#include "input/symbol_request.h"
#include "scripting/application_input.h"
#include "scripting/message_names.h"
#include "scripting/object_lists.h"
#include "scripting/private/list_checks.h"
#include "scripting/private/named_objects.h"

namespace
{

constexpr int extendedData = -3, styleCode = 3, tableStyleCode = 342;

// An object on its way from the list to the drawing, with its vertices or attributes. Until append
// has put them there, they belong to the pointers here and end with them.
struct Whole {
    ZrDbObjectOfList made;
    std::vector<std::unique_ptr<ZrDbObject>> parts;
    const wchar_t* part = nullptr; // its type; null: the object has none, or has all
    short partFlags = 0;           // that each of them has, whatever its list says

    ZrDbEntity& entity() { return *ZrDbEntity::cast(made.object.get()); }
};

// Kept with the document from one list to the next. Without a `block` an object goes into the
// drawing as soon as it is whole; with one, all wait here until ENDBLK.
struct Collected { // of one drawing
    std::vector<Whole> objects;
    std::unique_ptr<ZrDbBlockTableRecord> block; // that they will belong to

    // Only the last object can lack parts, for make refuses to begin another one before that.
    Whole* waiting() { return !objects.empty() && objects.back().part ? &objects.back() : nullptr; }
};

// --- Into the drawing ---

Zorv::ErrorStatus append(ZrDbBlockTableRecord& block, Whole& whole, ZrDbObjectIdArray& made)
{
    ZrDbEntity& entity = whole.entity();
    if (const auto status = block.appendZrDbEntity(&entity); status != Zorv::eOk)
        return status;
    // Only now does the drawing own it; released before, it would be lost when the block refuses
    // it.
    whole.made.object.release();
    made.append(entity.objectId());
    ZrDbObjectIdArray parts{entity.objectId()};
    Zorv::ErrorStatus status = Zorv::eOk;
    for (auto part = whole.parts.begin(); part != whole.parts.end() && status == Zorv::eOk; ++part) {
        status = zr::appendVertex(&entity, ZrDbEntity::cast(part->get()));
        if (status == Zorv::eOk) {
            parts.append((*part)->objectId());
            part->release()->close();
        }
    }
    // Closed before the ids are gone through below, as the parts have been in the loop.
    entity.close();
    for (const ZrDbObjectId id : parts)
        completeFromList(id);
    return status;
}

void erase(const ZrDbObjectIdArray& objects)
{
    for (const ZrDbObjectId id : objects)
        if (const ZrDbObjectPointer<ZrDbEntity> entity(id, ZrDb::kForWrite); entity)
            entity->erase();
}

// The layout named in the list comes first. Without one, or if it isn't found, the flag decides
// between paper and model space.
ZrDbObjectId placeOf(const ZrDbObjectOfList& made)
{
    const ZrDbObjectId block = made.layout.empty() ? ZrDbObjectId() : blockOfLayout(made.layout);
    if (!block.isNull())
        return block;
    return made.isOnSheet ? curDwg->paperSpaceId() : curDwg->modelSpaceId();
}

int finishObject(Collected& collected, zds_name* name)
{
    // Taken out of the collection before anything can fail, so a refused object isn't left
    // waiting.
    Whole whole = std::move(collected.objects.back());
    collected.objects.pop_back();
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(placeOf(whole.made), ZrDb::kForWrite);
    ZrDbObjectIdArray made;
    const Zorv::ErrorStatus status = block ? append(*block, whole, made) : block.openStatus();
    if (status != Zorv::eOk) {
        erase(made);
        return refuse(ListError::OfDrawing + status, ListStatus::Rejected);
    }
    const ZrDbObjectPointer<ZrDbEntity> entity(made[0]);
    // An object with parts gives the name of its sequence end, one without gives its own. `parts`
    // still has its size here, though append has emptied the pointers in it.
    if (name)
        zrdbGetZdsName(*name, whole.parts.empty() ? made[0] : zr::sequenceEndOf(&*entity));
    return ListStatus::Normal;
}

// A block that is there already keeps its references, and its old objects when the new ones can't be made.
int finishBlock(Collected& collected)
{
    const ZrString name = collected.block->getName();
    ZrDbObjectId id;
    {
        const ZrDbObjectPointer<ZrDbSymbolTable> blocks(curDwg->tableId(SymbolKind::Block), ZrDb::kForWrite);
        if (!blocks)
            return refuse(ListError::BlockFailed, ListStatus::Rejected);
        // A new name goes into the table, and the record passes to the drawing. If the name is
        // there, the record stays in `collected` and serves only for its name and origin.
        if (blocks->getAt(name, id) != Zorv::eOk && blocks->add(id, collected.block.get()) == Zorv::eOk)
            collected.block.release()->close();
    }
    // True when the block was there before and is defined anew: a new one has just been released.
    const bool isAnew = collected.block != nullptr;
    ZrDbObjectPointer<ZrDbBlockTableRecord> block(id, ZrDb::kForWrite);
    if (!block || block->isLayout())
        return refuse(ListError::BlockFailed, ListStatus::Rejected);
    ZrDbObjectIdArray before, made;
    ZrDbQuickSpaceIterator walk;
    // Has to be done before the new objects are appended, else these would be among the old ones
    // and be erased with them.
    for (walk.setSpace(id); walk.currentStub(); walk.nextStub())
        before.append(walk.currentStub());
    const bool isWhole = std::ranges::all_of(
        collected.objects, [&](Whole& each) { return append(*block, each, made) == Zorv::eOk; });
    // One of the two sets always goes: the old objects after success, or after a failure the new
    // ones that got in before it.
    erase(isWhole ? before : made);
    if (!isWhole) {
        // The record was added only for this definition, so it goes again when its objects fail.
        if (!isAnew)
            block->erase();
        return refuse(ListError::BlockFailed, ListStatus::Rejected);
    }
    if (isAnew) {
        block->setOrigin(collected.block->origin());
        blockHasChanged(id); // also where it was empty
    } else
        block->setBlockInsertUnits(
            curDwg->insunits()); // else colleagues with other settings get another size
    keepInputText(block->getName());
    block.close();
    if (isAnew)
        zr::handValuesOver(id);
    // Not Normal, so zrdbEntMakeX clears the collection, and the next list starts outside of any
    // block.
    return ListStatus::Keyword;
}

// --- One list ---

// Nobody would see it.
bool isEmpty(const ZrDbMLeader& note)
{
    return note.leaders().empty() && !note.mtext() && !note.blockReference();
}

// Asked when SEQEND comes. An insert is whole with any number of attributes. A grid of 3 by 4
// needs at least 12 vertices, and other polylines need at least two. Faces are no vertices, but
// their corners must not point beyond the last one.
bool isWhole(const Whole& collected)
{
    if (ZrDbBlockReference::cast(collected.made.object.get()))
        return true;
    const auto isFace = [](const auto& part) { return ZrDbFaceRecord::cast(part.get()); };
    const auto vertices =
        static_cast<int>(collected.parts.size() - std::ranges::count_if(collected.parts, isFace));
    if (const auto* const grid = ZrDbPolygonMesh::cast(collected.made.object.get()))
        return grid->mSize() > 1 && grid->nSize() > 1 && vertices >= grid->mSize() * grid->nSize();
    const auto hasCorners = [&](const auto& part) {
        const auto* const face = ZrDbFaceRecord::cast(part.get());
        for (int corner = 0, number = 0; face && corner < 4; ++corner)
            if (face->getVertexAt(corner, number) == Zorv::eOk && std::abs(number) > vertices)
                return false;
        return true;
    };
    return vertices > 1 && std::ranges::all_of(collected.parts, hasCorners);
}

bool hasDimensionStyle(const ZrDbEntity& entity)
{
    return ZrDbDimension::cast(&entity) || ZrDbLeader::cast(&entity) || ZrDbFcf::cast(&entity);
}

// A plan may be seen turned. Lists of dimensions that are there, with their value, tell how these are read,
// as do those that say how the text runs.
void readAsDrawnNow(ZrDbDimension& dimension, const resbuf* list)
{
    constexpr int value = 42, horizontal = 51, textRotation = 53;
    const auto isGiven = [&](int code) { return itemOf(list, code) != nullptr; };
    ZrGeMatrix3d toWorld;
    // Besides dimensions that tell their direction themselves, ordinate ones are left alone, and
    // all of them when there is no user coordinate system to read.
    if (std::ranges::any_of(std::array{value, horizontal, textRotation}, isGiven) ||
        !dimension.dimBlockId().isNull() || dimension.isKindOf(ZrDbOrdinateDimension::desc()) ||
        !zrdbUcsMatrix(toWorld))
        return;
    const ZrGeVector3d normal = dimension.normal(), x = toWorld * ZrGeVector3d::kXAxis;
    // The angle is measured about the normal, so it is only set where the dimension faces the same
    // way as the user's Z axis.
    if (normal.isCodirectionalTo(toWorld * ZrGeVector3d::kZAxis))
        dimension.setHorizontalRotation(normal.perpVector().angleTo(x, normal));
}

int faultOfBlockName(const wchar_t* name)
{
    ZrDbObjectId id;
    ZrDbSymbolUtilities::getBlockId(id, name, curDwg);
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
    // A name that isn't in the drawing is fine with a star, since nameOfBlock numbers it, or if it
    // may be a new one.
    if (!block)
        return *name == L'*' || mayBeNewName(name) ? ListError::None : ListError::NoSuchName;
    return block->isFromExternalReference() || block->isDependent() ? ListError::BlockOfReference
                                                                    : ListError::None;
}

// Checks what BLOCK needs: a name, flags, and no sign that the block comes from another drawing.
int faultOfBlock(const resbuf* name, const resbuf* flags)
{
    constexpr int anonymous = 1, ofReferences = 4 | 8 | 16 | 32;
    if (!name || !name->value.stringValue)
        return ListError::NoBlockName;
    if (!flags)
        return ListError::NoBlockFlags;
    if (flags->value.shortValue & ofReferences)
        return ListError::BlockOfReference;
    if (const int fault = faultOfBlockName(name->value.stringValue); fault != ListError::None)
        return fault;
    const bool hasStar = name->value.stringValue[0] == L'*';
    // Star and flag must agree. "*U" with flags 1 passes; "*U" with 0 is refused, as is "Door"
    // with 1.
    return hasStar == ((flags->value.shortValue & anonymous) != 0) ? ListError::None : ListError::BlockName;
}

// One that is there already is defined anew. Else a star and a letter get the next free number.
ZrString nameOfBlock(const wchar_t* given)
{
    const ZrString name(given);
    const ZrDbObjectPointer<ZrDbSymbolTable> blocks(curDwg->tableId(SymbolKind::Block));
    if (!name.starts_with(L"*") || !blocks || blocks->has(name))
        return name;
    // Only the star and the letter count. If "*U7" isn't there and "*U1" is taken, the block
    // becomes "*U2".
    const ZrString kind = name.substr(0, 2);
    for (int number = 1;; ++number)
        if (const ZrString free = ZrString::format(L"%s%d", kind.c_str(), number); !blocks->has(free))
            return free;
}

int beginBlock(Collected& collected, const resbuf* list)
{
    const resbuf *const name = itemOf(list, 2), *const origin = itemOf(list, 10),
                        *const comments = itemOf(list, 4);
    if (const int fault = faultOfBlock(name, itemOf(list, 70)); fault != ListError::None)
        return refuse(fault, ListStatus::Rejected);
    // Lives outside of the drawing until ENDBLK. A program that stops halfway leaves nothing in
    // the table.
    collected.block = std::make_unique<ZrDbBlockTableRecord>();
    if (collected.block->setName(nameOfBlock(name->value.stringValue)) != Zorv::eOk)
        return refuse(ListError::NoSuchName, ListStatus::Rejected);
    if (origin)
        collected.block->setOrigin(
            {origin->value.pointValue[0], origin->value.pointValue[1], origin->value.pointValue[2]});
    if (comments)
        collected.block->setComments(comments->value.stringValue);
    return ListStatus::Normal;
}

int addListedEntries(ZrDbObjectId dictionary, const resbuf* list)
{
    constexpr int keyCode = 3, softCode = 350, hardCode = 360;
    zds_name name;
    zrdbGetZdsName(name, dictionary);
    // Each key must be followed at once by the name of its object, as 350 or 360. The first pair
    // that isn't so, or that the dictionary refuses, ends the loop.
    for (const resbuf* key = itemOf(list, keyCode); key; key = itemOf(key->next, keyCode)) {
        const resbuf* const entry = key->next;
        const bool isEntry = entry && (entry->restype == softCode || entry->restype == hardCode);
        if (!isEntry ||
            zrdbDictAdd(&name, key->value.stringValue, &entry->value.nameValue) != ListStatus::Normal)
            return ListStatus::Rejected;
    }
    return ListStatus::Normal;
}

// Makes what has no graphics: a symbol record goes to the table for its class, ties of a dimension
// to that dimension, and all else into the drawing. Such objects need no parts, so nothing is
// collected, not even while a block is being defined.
int makeRecord(const resbuf* list, zds_name* name)
{
    if (const int fault = faultOfRecord(list, nullptr); fault != ListError::None)
        return refuse(fault, ListStatus::Rejected);
    std::unique_ptr<ZrDbObject> object = createNonDBObjectFromZadResbufChain(list, curDwg).object;
    ZrDbObjectId id;
    if (auto* const record = ZrDbSymbolTableRecord::cast(object.get())) {
        // The class of the record finds the table. The loop ends once a table has given the record
        // an id; if none suits, the id stays null and the list is refused below.
        for (int kind = 1; kind < static_cast<int>(symbolKinds) && id.isNull(); ++kind) {
            const ZrDbObjectPointer<ZrDbSymbolTable> table(curDwg->tableId(static_cast<SymbolKind>(kind)),
                                                           ZrDb::kForWrite);
            if (table && record->isKindOf(table->recordClass()) && table->add(id, record) != Zorv::eOk)
                return refuse(ListError::NoSuchName, ListStatus::Rejected);
        }
    } else if (auto* const ties = ZrDbDimAssoc::cast(object.get())) {
        const Zorv::ErrorStatus status = ties->post(ties->dimObjId());
        // The user is told why, and the id stays null, so the list is refused as well.
        if (status == Zorv::eNotApplicable)
            say(Message::NothingToFollow);
        if (status == Zorv::eOk)
            id = ties->objectId();
    } else if (!object || curDwg->addZrDbObject(id, object.get()) != Zorv::eOk) {
        return refuse(ListError::CantBeMade, ListStatus::Rejected);
    }
    if (id.isNull())
        return refuse(ListError::CantBeMade, ListStatus::Rejected);
    if (auto* const group = ZrDbGroup::cast(object.get())) // what isn't in a drawing has no members
        setListedMembers(*group, list);
    // Asked before the object is released and closed, since it must not be touched through this
    // pointer afterwards.
    const bool isDictionary = ZrDbDictionary::cast(object.get());
    object.release()->close();
    if (name)
        zrdbGetZdsName(*name, id);
    return isDictionary ? addListedEntries(id, list) : ListStatus::Normal;
}

// A POLYLINE waits for vertices whatever its 66 says, an INSERT for attributes only if its 66
// isn't 0. Null means that the object is whole at once.
const wchar_t* partsThatFollow(const ZrString& type, const resbuf* list)
{
    const resbuf* const follow = itemOf(list, 66);
    if (type.equalsNoCase(L"POLYLINE"))
        return L"VERTEX";
    return type.equalsNoCase(L"INSERT") && follow && follow->value.shortValue ? L"ATTRIB" : nullptr;
}

// Vertices in space and of grids; those of faces tell themselves what they are.
short flagsOfParts(const resbuf* list)
{
    constexpr short inSpace = 8, isGrid = 16, vertexInSpace = 32, vertexOfGrid = 64;
    const resbuf* const flags = itemOf(list, 70);
    const short kind = flags ? flags->value.shortValue : 0;
    // A polyline with 70 as 9, which is 8 + 1, gives its vertices 32; a grid with 16 gives them
    // 64.
    return static_cast<short>((kind & inSpace ? vertexInSpace : 0) | (kind & isGrid ? vertexOfGrid : 0));
}

int addPart(Whole& whole, const resbuf* list)
{
    if (const int fault = faultOf(list, whole.part, ListUse::New); fault != ListError::None)
        return refuse(fault, ListStatus::Rejected);
    const ValueList complete = withCurrentProperties(list, whole.part);
    resbuf* flags = complete.get();
    while (flags->restype != 70 && flags->next)
        flags = flags->next;
    if (whole.partFlags && flags->restype != 70)
        flags = flags->next = zrutNewRb(70);
    // Added to the flags that the list has, not put in their place: 1 and 32 make 33.
    if (whole.partFlags)
        flags->value.shortValue |= whole.partFlags;
    whole.parts.push_back(createNonDBObjectFromZadResbufChain(complete.get(), curDwg).object);
    // A part that can't be made leaves a null behind, but the refusal makes zrdbEntMakeX drop the
    // whole collection, so isWhole never meets it.
    return whole.parts.back() ? ListStatus::Normal : refuse(ListError::CantBeMade, ListStatus::Rejected);
}

// Decides by the type and by what is collected so far. The order of the tests matters: parts and
// SEQEND come first, then any other type is refused while an object waits for its parts. BLOCK and
// ENDBLK open and close a definition, and what remains is a new object.
int make(Collected& collected, const resbuf* list, const ZrString& type, zds_name* name)
{
    const auto is = [&](const wchar_t* other) { return type.equalsNoCase(other); };
    Whole* const waiting = collected.waiting();
    if (is(L"SEQEND") || (waiting && is(waiting->part))) {
        if (!waiting)
            return refuse(ListError::CantBeMade, ListStatus::Rejected);
        if (is(L"SEQEND")) {
            if (!isWhole(*waiting))
                return refuse(ListError::Vertices, ListStatus::Rejected);
            // Null marks it as whole, so that waiting() passes over it. In a block it stays
            // collected until ENDBLK.
            waiting->part = nullptr;
            return collected.block ? ListStatus::Normal : finishObject(collected, name);
        }
        return addPart(*waiting, list);
    }
    if (waiting || (is(L"BLOCK") && collected.block)) {
        say(waiting ? Message::PartIsMissing : Message::BlockInBlock);
        return ListStatus::Rejected;
    }
    if (is(L"BLOCK"))
        return beginBlock(collected, list);
    if (is(L"ENDBLK"))
        return collected.block ? finishBlock(collected)
                               : refuse(ListError::BlockFailed, ListStatus::Rejected);
    // Reached only when no object waits for such a part.
    if (is(L"VERTEX") || is(L"ATTRIB"))
        return refuse(ListError::CantBeMade, ListStatus::Rejected);
    if (is(L"VIEWPORT"))
        return failed(ListError::Viewport), ListStatus::Rejected;
    // Table records and other objects leave here, so what follows deals with entities alone.
    const ListContents contents = whatIsInThisResbufChain(list);
    if (contents == ListContents::SymbolRecord || contents == ListContents::Object)
        return makeRecord(list, name);
    if (const int fault = faultOf(list, type, ListUse::New); fault != ListError::None)
        return refuse(fault, ListStatus::Rejected);
    const ValueList complete = withCurrentProperties(list, type);
    Whole whole{createNonDBObjectFromZadResbufChain(complete.get(), curDwg),
                {},
                partsThatFollow(type, list),
                flagsOfParts(list)};
    // Only when 410 comes last; a later 67 wins over it.
    if (const resbuf* const place = listedPlace(list); place && place->restype == 410)
        whole.made.layout = place->value.stringValue;
    // For a type that is known as an entity, its values are to blame; else the type can't be made
    // at all.
    if (!ZrDbEntity::cast(whole.made.object.get()))
        return refuse(contents == ListContents::Entity ? ListError::Size : ListError::CantBeMade,
                      ListStatus::Rejected);
    // The object could be made, but what its list names wasn't found: a shape has no style, or a
    // hatch that isn't solid has no pattern lines.
    if (const auto* const shape = ZrDbShape::cast(whole.made.object.get()); shape && !shape->styleId())
        return refuse(ListError::NoSuchName, ListStatus::Rejected);
    if (const auto* const hatch = ZrDbHatch::cast(whole.made.object.get());
        hatch && !hatch->isSolidFill() && hatch->numPatternDefinitions() == 0)
        return refuse(ListError::NoSuchName, ListStatus::Rejected);
    if (const auto* const note = ZrDbMLeader::cast(whole.made.object.get()); note && isEmpty(*note))
        return refuse(ListError::Missing, ListStatus::Rejected);
    // The drawing's current variables count only if the list names no style and brings no extended
    // data, which may hold values of its own.
    if (hasDimensionStyle(whole.entity()) && !itemOf(list, styleCode) && !itemOf(list, extendedData))
        zrdbTakeDimensionVariables(whole.entity(), *curDwg);
    // The user's view says how to read it only if the dimension goes straight into the space that
    // is being worked in. In a block there is no such view.
    if (auto* const dimension = ZrDbDimension::cast(whole.made.object.get());
        dimension && !collected.block && placeOf(whole.made) == workedSpaceId())
        readAsDrawnNow(*dimension, list);
    if (auto* const table = ZrDbTable::cast(whole.made.object.get()); table && !itemOf(list, tableStyleCode))
        table->setTableStyle(curDwg->ctablestyle().isErased() ? createDefaultTableStyle(*curDwg)
                                                              : curDwg->ctablestyle());
    // `waiting` is null by now, so it doesn't matter that the vector may move its objects.
    collected.objects.push_back(std::move(whole));
    return collected.waiting() || collected.block ? ListStatus::Normal : finishObject(collected, name);
}

int make(Collected& collected, const resbuf* list, zds_name* name)
{
    // The steps below write to the list, while the caller's own must stay as it is.
    const ValueList copy(zrutCopyRb(list));
    auto* const type = const_cast<resbuf*>(itemOf(copy.get(), 0));
    if (!type || !type->value.stringValue) {
        say(Message::TypeIsMissing);
        return refuse(ListError::UnknownGroup, ListStatus::Rejected);
    }
    // Has to come before objects are made from the list, since it also clears the names that a
    // copy from another drawing brings along.
    if (const int fault = faultOfForeignNames(copy.get()); fault != ListError::None)
        return refuse(fault, ListStatus::Rejected);
    takeLastGroups(copy.get());
    const ZrString capitals = ZrString(type->value.stringValue).makeUpper();
    zrutUpdString(type->value.stringValue, capitals);
    return make(collected, copy.get(), capitals, name);
}

} // namespace

// Null if there is no such layout. It comes back open, so its block is read before it is closed
// again.
ZrDbObjectId blockOfLayout(const ZrString& name)
{
    ZrDbLayout* const layout = zrdbLayoutManager()->findLayoutNamed(name, curDwg);
    if (!layout)
        return {};
    const ZrDbObjectId block = layout->getBlockTableRecordId();
    layout->close();
    return block;
}

void dropUnfinishedBlock()
{
    ZrDocGlobals* const document = GetDocGlobals();
    if (!document || !document->part<Collected>().block)
        return;
    // Emptied first, then told. The record was never in the drawing, so it ends here together with
    // the objects collected for it.
    const Collected unfinished = std::exchange(document->part<Collected>(), {});
    say(Message::BlockIsUnfinished, unfinished.block->getName());
}

// Takes one list at a time. Parts and blocks need several calls, and what they have collected
// waits in the document in between. Normal means that the list was accepted, though perhaps only
// collected; `name` is then still 0.
int zrdbEntMakeX(const resbuf* list, zds_name* name)
{
    ZrDocGlobals* const document = GetDocGlobals();
    // Cleared before anything else, so that a refused list never leaves an old name behind.
    if (name)
        *name = {};
    if (!document || !curDwg)
        return ListStatus::Rejected;
    Collected& collected = document->part<Collected>();
    const int status = list ? make(collected, list, name) : ListStatus::Rejected;
    // Any other status ends what was begun. If the fourth vertex is refused, the polyline and its
    // first three are dropped too, as is a block around them, and the program has to begin again.
    // A finished block returns Keyword and is cleared the same way.
    if (status != ListStatus::Normal)
        collected = {};
    return status;
}
