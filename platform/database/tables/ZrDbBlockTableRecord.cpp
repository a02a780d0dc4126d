/*
 * Keeps what a block knows of itself and of the drawing that it may show, takes in entities, saves
 * and reads its fields, and draws and walks its contents. The state lies in the Data behind imp():
 * getters read it straight, while plain setters go through change(), which asks for write access
 * first. A path name makes the block a reference to another drawing. How that reference fares, its
 * status and its loaded drawing, is kept by the database and looked up by the block's id.
 */
#include "database/ZrDbBlockTableRecord.h"

#include <cmath>

#include "database/blocks/block_contents.h"
#include "database/clone/cloner.h"
#include "database/entity/parts.h"
#include "database/field_versions.h"
#include "database/tables/symbol_data.h"
#include "database/text/fonts_of_pieces.h"
#include "database/xref/references.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbLongTransaction.h"
#include "database/ZrDbSortentsTable.h"
#include "gi/ZrGiContext.h"
#include "gi/ZrGiWorldDraw.h"

ZR_RX_CLASS(ZrDbBlockTableRecord, L"ZrDbSymbolTableRecord", zrrxInstantiateClass<ZrDbBlockTableRecord>)
ZR_FIELD_VERSION(ZrDbBlockTableRecord, 3)

namespace
{

// dwgOutFields() and dwgInFields() carry all of this but space, so reading old fields back leaves
// the list of entities as it is.
class Data : public ZrDbImpSymbolTableRecord
{
public:
    ZrDbSpace space;
    ZrGePoint3d origin;
    ZrString comments;
    ZrDbObjectId layout;
    int insertUnits = 0;
    ZrDbBlockTableRecord::BlockScaling scaling = ZrDbBlockTableRecord::kAny;
    bool isExplodable = true;
    ZrString pathName; // of the drawing that it shows
    bool isOverlay = false;
    bool isNested = false;
    bool isUnloaded = false;
};

// Bits of the byte that ends the saved fields: an overlay that is unloaded gives 1 | 4 = 5. Saved
// records hold these values, so a new flag takes the next free bit and the others stay as they
// are.
enum ReferenceFlag : std::uint8_t { IsOverlay = 1, IsNested = 2, IsUnloaded = 4 };

// The cast rests on the constructor, which gives the base a new Data. Even a const block yields a
// Data that can be changed, so whoever writes to it must see to write access.
Data& data(const ZrDbBlockTableRecord* block)
{
    return static_cast<Data&>(*block->imp());
}

// Sets the field that the pointer to member names. Asking for write access has to come before the
// assignment, as that is when the old state is kept for undo; if it is refused, the field keeps
// its value and the caller gets the status.
template <class T> Zorv::ErrorStatus change(ZrDbBlockTableRecord* block, T Data::*field, const T& value)
{
    const Zorv::ErrorStatus status = block->assertWriteEnabled();
    if (status == Zorv::eOk)
        data(block).*field = value;
    return status;
}

} // namespace

ZrDbBlockTableRecord::ZrDbBlockTableRecord() : ZrDbSymbolTableRecord(new Data) {}

// The list is told its block at each call, so one that is asked for after the block got its id
// knows that id.
ZrDbSpace* ZrDbBlockTableRecord::space() const
{
    ZrDbSpace& space = data(this).space;
    space.setBlock(objectId());
    return &space;
}

Zorv::ErrorStatus ZrDbBlockTableRecord::appendZrDbEntity(ZrDbEntity* entity)
{
    ZrDbObjectId id;
    return appendZrDbEntity(id, entity);
}

// The entity joins the database first and the list last, so a refused one is never listed. After
// any failure id is null. The block itself must already be in a drawing, otherwise there is
// nothing to add to and the answer is eNoDatabase.
Zorv::ErrorStatus ZrDbBlockTableRecord::appendZrDbEntity(ZrDbObjectId& id, ZrDbEntity* entity,
                                                         std::uint64_t handle)
{
    id = {};
    if (!entity)
        return Zorv::eNullObject;
    ZrDbImpDatabase* const database = imp()->database();
    if (!database)
        return Zorv::eNoDatabase;
    // The list isn't part of the block's old state: the entity's own record takes it out again.
    if (const Zorv::ErrorStatus status = assertWriteEnabled(false); status != Zorv::eOk)
        return status;
    // A reference to the entity's own field: an entity without a layer gets the drawing's
    // layerZero through it. A layer of another drawing is refused, not replaced.
    ZrDbStub*& layer = entity->impEntity()->layer;
    if (!layer)
        layer = database->layerZero;
    else if (layer->database() != database)
        return Zorv::eOtherDatabase;
    // A block mustn't hold itself, be it through others: when A holds a reference to B, a
    // reference to A put into B would make drawing them endless. Layouts skip the search.
    if (!isLayout() && zr::blockContains(entity, objectId()))
        return Zorv::eNestedTooDeep;
    zr::giveStyleWithOwnFonts(*entity, *database->database());
    if (const Zorv::ErrorStatus status = database->add(entity, objectId(), handle); status != Zorv::eOk)
        return status;
    // Parts can follow only now that add() has succeeded and their entity has an id in the
    // drawing.
    if (zr::Parts* const parts = entity->impEntity()->parts())
        parts->enterDrawing(entity);
    id = entity->objectId();
    database->needGraphics(id, isLayout());
    space()->append(id);
    return Zorv::eOk;
}

ZrGePoint3d ZrDbBlockTableRecord::origin() const
{
    return data(this).origin;
}
const ZrString& ZrDbBlockTableRecord::comments() const
{
    return data(this).comments;
}
ZrDbObjectId ZrDbBlockTableRecord::getLayoutId() const
{
    return data(this).layout;
}
int ZrDbBlockTableRecord::blockInsertUnits() const
{
    return data(this).insertUnits;
}
ZrDbBlockTableRecord::BlockScaling ZrDbBlockTableRecord::blockScaling() const
{
    return data(this).scaling;
}
bool ZrDbBlockTableRecord::explodable() const
{
    return data(this).isExplodable;
}
// Goes by the first character alone: "*U3" is anonymous, "U3*" and an empty name aren't.
bool ZrDbBlockTableRecord::isAnonymous() const
{
    return getName().starts_with(L"*");
}

// A layout id is enough. Without one the database's model and paper space still count, so they are
// layouts even before a layout is set. A block in no database has just its layout id to go by.
bool ZrDbBlockTableRecord::isLayout() const
{
    const ZrDbImpDatabase* const database = imp()->database();
    return !getLayoutId().isNull() ||
           (database && (objectId() == database->modelSpace || objectId() == database->paperSpace));
}

Zorv::ErrorStatus ZrDbBlockTableRecord::setOrigin(const ZrGePoint3d& origin)
{
    // A NaN or an infinity is refused before change() is called, so nothing is kept for undo.
    const bool finite = std::isfinite(origin.x) && std::isfinite(origin.y) && std::isfinite(origin.z);
    return finite ? change(this, &Data::origin, origin) : Zorv::eBadArgument;
}
Zorv::ErrorStatus ZrDbBlockTableRecord::setComments(const wchar_t* text)
{
    return change(this, &Data::comments, ZrString(text));
}
Zorv::ErrorStatus ZrDbBlockTableRecord::setLayoutId(ZrDbObjectId layout)
{
    return change(this, &Data::layout, layout);
}
Zorv::ErrorStatus ZrDbBlockTableRecord::setBlockInsertUnits(int units)
{
    // Both ends are allowed: 0 and 24 are taken, while -1 and 25 give eBadArgument and leave the
    // old units.
    return units >= 0 && units <= 24 ? change(this, &Data::insertUnits, units) : Zorv::eBadArgument;
}
Zorv::ErrorStatus ZrDbBlockTableRecord::setBlockScaling(BlockScaling scaling)
{
    return change(this, &Data::scaling, scaling);
}
Zorv::ErrorStatus ZrDbBlockTableRecord::setExplodable(bool on)
{
    return change(this, &Data::isExplodable, on);
}

// The drawing that it shows

bool ZrDbBlockTableRecord::isFromExternalReference() const
{
    // The path alone decides. Once it is empty, the overlay, nested and unloaded questions below
    // answer false, though their stored flags stay and count again with a new path.
    return !pathName().empty();
}
bool ZrDbBlockTableRecord::isFromOverlayReference() const
{
    return isFromExternalReference() && data(this).isOverlay;
}
bool ZrDbBlockTableRecord::isNestedReference() const
{
    return isFromExternalReference() && data(this).isNested;
}
bool ZrDbBlockTableRecord::isUnloaded() const
{
    return isFromExternalReference() && data(this).isUnloaded;
}
const ZrString& ZrDbBlockTableRecord::pathName() const
{
    return data(this).pathName;
}

ZrDb::XrefStatus ZrDbBlockTableRecord::xrefStatus() const
{
    if (!isFromExternalReference())
        return ZrDb::kXrfNotAnXref;
    // The block's own flag comes before what the database noted: an unloaded reference says
    // kXrfUnloaded, whatever became of it when it was last looked for.
    return isUnloaded() ? ZrDb::kXrfUnloaded : zr::referenceOf(objectId()).status;
}

ZrDbDatabase* ZrDbBlockTableRecord::xrefDatabase() const
{
    // get() only lends the drawing, so the pointer that is returned doesn't keep it alive.
    return isFromExternalReference() && !isUnloaded() ? zr::referenceOf(objectId()).drawing.get() : nullptr;
}

bool ZrDbBlockTableRecord::isXrefNotified() const
{
    return isFromExternalReference() && zr::referenceOf(objectId()).isChangeTold;
}
// Can be const, as the mark lies with the database's references and not in Data: it needs no write
// access and isn't saved with the fields. Without a path or a database nothing happens.
void ZrDbBlockTableRecord::setXrefNotified(bool notified) const
{
    if (isFromExternalReference() && imp()->database())
        imp()->database()->references().of(objectId()).isChangeTold = notified;
}

Zorv::ErrorStatus ZrDbBlockTableRecord::setPathName(const wchar_t* path)
{
    // Null is an error, but an empty path is taken and turns a reference into a plain block.
    return path ? change(this, &Data::pathName, ZrString(path)) : Zorv::eBadArgument;
}
Zorv::ErrorStatus ZrDbBlockTableRecord::setIsFromOverlayReference(bool overlay)
{
    return change(this, &Data::isOverlay, overlay);
}
Zorv::ErrorStatus ZrDbBlockTableRecord::setIsNestedReference(bool nested)
{
    return change(this, &Data::isNested, nested);
}
Zorv::ErrorStatus ZrDbBlockTableRecord::setIsUnloaded(bool unloaded)
{
    return change(this, &Data::isUnloaded, unloaded);
}

void ZrDbBlockTableRecord::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbSymbolTableRecord::dwgOutFields(filer);
    const Data& block = data(this);
    // The order is the format, and dwgInFields() reads in the same one. A new field goes to the
    // end, with a higher field version, so that older records can still be read.
    filer->writePoint(block.origin);
    filer->writeText(block.comments);
    filer->writeSoftPointerId(block.layout);
    filer->writeInt(block.insertUnits);
    filer->writeInt(block.scaling);
    filer->writeBool(block.isExplodable);
    zr::writePath(*filer, block.pathName, block.isNested ? ZrString() : zr::folderOfDrawing(*this));
    filer->writeByte(static_cast<std::uint8_t>((block.isOverlay ? IsOverlay : 0) |
                                               (block.isNested ? IsNested : 0) |
                                               (block.isUnloaded ? IsUnloaded : 0)));
}

Zorv::ErrorStatus ZrDbBlockTableRecord::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbSymbolTableRecord::dwgInFields(filer);
    Data& block = data(this);
    block.origin = filer->readPoint();
    block.comments = filer->readText();
    block.layout = filer->readSoftPointerId();
    block.insertUnits = static_cast<int>(filer->readInt());
    // Older records end before these two, so scaling and isExplodable keep what they had, which in
    // a new block is kAny and true.
    if (filer->hasFields(desc(), 2)) {
        // Any number but that of kUniform becomes kAny, so a stray value from a file can't get
        // into the enum.
        block.scaling = filer->readInt() == kUniform ? kUniform : kAny;
        block.isExplodable = filer->readBool();
    }
    if (filer->hasFields(desc(), 3)) {
        block.pathName = zr::readPath(*filer, zr::folderOfDrawing(*this));
        const std::uint8_t flags = filer->readByte();
        // A bit that is set converts to true whatever its value: 5 gives 1, 0 and 4, hence an
        // overlay that is unloaded and not nested.
        block.isOverlay = flags & IsOverlay;
        block.isNested = flags & IsNested;
        block.isUnloaded = flags & IsUnloaded;
    }
    return filer->filerStatus();
}

// Opens the table merely to learn if there is one. It comes as a raw pointer, so it must be closed
// here.
static bool hasDrawOrder(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
    ZrDbSortentsTable* order = nullptr;
    if (!block || block->openSortentsTable(order) != Zorv::eOk)
        return false;
    order->close();
    return true;
}

bool ZrDbBlockTableRecord::subWorldDraw(ZrGiWorldDraw* draw)
{
    // What another drawing refers to and isn't seen with it, such as its overlays, nobody misses.
    const bool isMeantToBeSeen = draw->context()->database() == database();
    // Only a drawing that wasn't found or resolved is reported as missing. An unloaded one has a
    // status of its own and raises no complaint.
    if (const ZrDb::XrefStatus status = xrefStatus();
        isMeantToBeSeen && (status == ZrDb::kXrfFileNotFound || status == ZrDb::kXrfUnresolved))
        draw->context()->missesReference(getName());
    const bool showsAll = isLayout();
    // True ends the drawing, because draw() asked for it. An entity that couldn't be opened or
    // isn't to be seen gives false, so the walk goes on with the next. Layouts show all that isn't
    // taken out; for other blocks isSeenInReferences() decides.
    const auto endsWith = [&](ZrDbStub* stub, ZrDbEntity* entity) {
        return entity &&
               (showsAll ? !zr::isTakenOut(stub) : zr::isSeenInReferences(*entity, imp()->database())) &&
               draw->geometry().draw(entity);
    };
    // Pictures of a referenced drawing lie beneath its lines here, too.
    if (const ZrDbObjectId shown = zr::blockShownBy(objectId()); hasDrawOrder(shown)) {
        for (const ZrDbObjectId id : zr::entitiesAsDrawn(shown)) {
            // Opened one at a time: each is closed at the end of its turn, before the next is
            // opened.
            ZrDbObjectPointer<ZrDbEntity> entity(id);
            if (endsWith(id, entity ? entity.object() : nullptr))
                break;
        }
        return true;
    }
    ZrDbQuickSpaceIterator walk;
    // The loop looks at the current stub before it moves on, so it may start only if setSpace()
    // succeeded.
    if (walk.setSpace(objectId()))
        do
            if (endsWith(walk.currentStub(), walk.impEntity()))
                break;
        while (walk.nextStub());
    return true;
}

// Walking

Zorv::ErrorStatus ZrDbBlockTableRecord::newIterator(ZrDbBlockTableRecordIterator*& iterator, bool atBeginning,
                                                    bool skipErased) const
{
    // The caller deletes the iterator. It points to the list inside this block's Data, so it
    // mustn't outlive the block.
    iterator = new ZrDbBlockTableRecordIterator(space(), atBeginning, skipErased);
    return Zorv::eOk;
}

ZrDbBlockTableRecordIterator::ZrDbBlockTableRecordIterator(const ZrDbSpace* space, bool atBeginning,
                                                           bool skipErased)
    : m_space(space), m_skipErased(skipErased)
{
    start(atBeginning);
}

void ZrDbBlockTableRecordIterator::start(bool atBeginning)
{
    m_current = atBeginning ? m_space->first(m_skipErased) : m_space->last(m_skipErased);
}

void ZrDbBlockTableRecordIterator::step(bool forward)
{
    // Beyond either end there is no current entity, and further steps do nothing, backward ones
    // included; start() begins anew.
    if (m_current)
        m_current =
            forward ? ZrDbSpace::next(m_current, m_skipErased) : ZrDbSpace::previous(m_current, m_skipErased);
}

Zorv::ErrorStatus ZrDbBlockTableRecordIterator::getEntity(ZrDbEntity*& entity, ZrDb::OpenMode mode,
                                                          bool openErased) const
{
    // With skipErased off the walk also halts at erased entities, and openErased is what lets
    // those be opened.
    return zrdbOpenObject(entity, m_current, mode, openErased);
}
