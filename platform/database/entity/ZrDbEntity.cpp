/*
 * Keeps the properties that entities have in common, such as layer, colour, linetype and plot
 * style, in a ZrDbImpEntity, and files them and hands them to the display. Most setters check
 * their arguments first, then go through changeData(), which wants the entity open for writing and
 * can carry the edit on to its parts. Seldom used values lie together in a separate Rare, which an
 * entity with the usual ones does without. Setters that take a name look up its id and call the
 * overload for ids. Filing leaves out what is usual, so out() and in() must agree on defaults and
 * order.
 */
#include "database/ZrDbEntity.h"

#include <cmath>

#include "database/entity/layer_in_use.h"
#include "database/entity/looks_of_parts.h"
#include "database/entity/parts.h"
#include "database/held_fields.h"
#include "database/host/editor_calls.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbPolyline.h"
#include "geometry/plane.h"
#include "gi/ZrGiSubEntityTraits.h"

ZR_RX_CLASS(ZrDbEntity, L"ZrDbObject", nullptr)

ZrDbEntity::ZrDbEntity() : ZrDbEntity(new ZrDbImpEntity) {}
ZrDbEntity::ZrDbEntity(ZrDbImpEntity* imp) : ZrDbObject(imp) {}
ZrDbEntity::~ZrDbEntity() = default;

ZrDbImpEntity* ZrDbEntity::impEntity() const
{
    // The cast is unchecked. It holds because both constructors here hand a ZrDbImpEntity to the
    // base.
    return static_cast<ZrDbImpEntity*>(imp());
}

// Shared by the entities without a Rare of their own. As constinit it is ready before any dynamic
// initialization, so entities made that early can read it, too.
static constinit const ZrDbImpEntity::Rare usual;

const ZrDbImpEntity::Rare& ZrDbImpEntity::rare() const
{
    // The reference may point into m_rare, so it must not be used after the next setRare() of this
    // entity.
    return m_rare ? *m_rare : usual;
}
void ZrDbImpEntity::setRare(const Rare& values)
{
    // Values equal to the usual ones free the memory again, so a null m_rare means just that. The
    // copy is made before the old one goes, so values may be a reference from this entity's own
    // rare().
    m_rare = values == usual ? nullptr : std::make_unique<const Rare>(values);
}

// edit(data) of the entity, and of its vertices or attributes.
template <class Edit>
static Zorv::ErrorStatus changeData(ZrDbEntity* entity, bool withParts, const Edit& edit)
{
    // Without write access nothing is changed, neither here nor in the parts.
    const Zorv::ErrorStatus status = entity->assertWriteEnabled();
    if (status != Zorv::eOk)
        return status;
    edit(*entity->impEntity());
    // Null when the caller doesn't want the parts or there are none; the loop then doesn't run.
    const zr::Parts* const parts = withParts ? entity->impEntity()->parts() : nullptr;
    for (std::size_t i = 0; parts && i < parts->count(); ++i) {
        // A part in a drawing has to be opened first, and is so even on a locked layer. One that
        // isn't in a drawing yet is changed directly. What can't be opened is skipped, and the
        // status returned remains that of the entity itself.
        ZrDbEntity *const part = parts->at(i), *open = nullptr;
        if (part &&
            (!part->database() || zrdbForceOpenObjectOnLockedLayer(open, part->objectId()) == Zorv::eOk))
            changeData(part, false, edit);
        // Closes just what was opened here; a part without a drawing leaves this null.
        if (open)
            open->close();
    }
    return status;
}

// For a single field, named by a pointer to member. T is deduced from the field and from the
// value, which must agree exactly: hence the casts to ZrDbStub* and short in the callers.
template <class T>
static Zorv::ErrorStatus change(ZrDbEntity* entity, T ZrDbImpEntity::*field, const T& value, bool withParts)
{
    return changeData(entity, withParts, [&](ZrDbImpEntity& data) { data.*field = value; });
}

template <class Edit>
static Zorv::ErrorStatus changeRare(ZrDbEntity* entity, bool withParts, const Edit& edit)
{
    // A Rare is const and may be the shared one, so a copy is edited and set back. Each part
    // starts from its own values, and only what edit touches becomes the same in all.
    return changeData(entity, withParts, [&](ZrDbImpEntity& data) {
        ZrDbImpEntity::Rare values = data.rare();
        edit(values);
        data.setRare(values);
    });
}

static ZrDbDatabase* databaseFor(const ZrDbEntity* entity)
{
    // An entity that isn't in a drawing yet goes by the working one. That can be null, and the
    // callers check for it.
    ZrDbDatabase* const own = entity->database();
    return own ? own : zrdbHostApplicationServices()->workingDatabase();
}

// Also while the caller has it open for writing, as one who has just made a layer.
template <class T> static const T* peek(ZrDbObjectId id, Zorv::ErrorStatus& status, bool alsoErased = false)
{
    const ZrDbObjectPointer<T> opened(id, ZrDb::kForRead, alsoErased);
    status = opened.openStatus();
    if (status != Zorv::eOpenForWrite)
        return opened.object();
    // Opening was refused since somebody is writing to the object, so it is taken from memory as
    // it stands. An object of another class gives null and eNotThatClass.
    const T* const own = T::cast(static_cast<ZrDbStub*>(id)->actual()->objectInMemory());
    status = own ? Zorv::eOk : Zorv::eNotThatClass;
    return own;
}

template <class Table>
static Zorv::ErrorStatus findRecord(const ZrDbEntity* entity, const wchar_t* name, ZrDbObjectId& id)
{
    const ZrDbDatabase* const database = databaseFor(entity);
    if (!database)
        return Zorv::eNoDatabase;
    // The table may be open for writing at this moment, as when a caller is just adding the
    // record, so peek() is used here.
    Zorv::ErrorStatus status;
    const Table* const table = peek<Table>(database->tableId(Table::kind), status);
    return table ? table->getAt(name, id) : status;
}

static ZrString nameOf(ZrDbObjectId record)
{
    Zorv::ErrorStatus status;
    // Erased records still tell their name. An id that leads to no record gives an empty string.
    const auto* const known = peek<ZrDbSymbolTableRecord>(record, status, true);
    return known ? known->getName() : ZrString();
}

// Common properties

void ZrDbEntity::setDatabaseDefaults(ZrDbDatabase* database)
{
    if (!database)
        database = databaseFor(this);
    // There is no status to return: without a drawing or write access the entity silently stays as
    // it was.
    if (!database || assertWriteEnabled() != Zorv::eOk)
        return;
    ZrDbImpEntity& entity = *impEntity();
    entity.layer = database->clayer();
    entity.color = database->cecolor().entityColor();
    // Starts from the usual values, not from those of the entity, so a plot style that it had
    // before is dropped.
    ZrDbImpEntity::Rare rare;
    rare.material = database->cmaterial();
    rare.colorBook = database->cecolor().bookName();
    rare.colorName = database->cecolor().colorName();
    entity.setRare(rare);
    // The linetype ByLayer is stored as null, as in setLinetype(); linetypeId() turns it back into
    // an id.
    entity.linetype =
        database->celtype() == database->byLayerLinetype() ? ZrDbObjectId() : database->celtype();
    entity.linetypeScale = database->celtscale();
    entity.lineWeight = database->celweight();
    // -1 stands for by layer and -2 for by block. From 0 on it is a percentage of transparency,
    // while setAlphaPercent() takes the opposite share: 30 becomes 1 - 0.3 = 0.7, and 0 becomes 1.
    const short percent = database->cetransparency();
    entity.transparency = percent == -1   ? ZrCmTransparency(ZrCmTransparency::kByLayer)
                          : percent == -2 ? ZrCmTransparency(ZrCmTransparency::kByBlock)
                                          : ZrCmTransparency();
    if (percent >= 0)
        entity.transparency.setAlphaPercent(1 - percent / 100.0);
    // Has to come after setRare() above, which would overwrite the style. Styles by name count
    // only while plotStyleMode() is off.
    if (const ZrString& style = database->cplotstyle(); !database->plotStyleMode() && style != L"ByLayer")
        setPlotStyleName(style);
    if (auto* const polyline = database->plinegen() ? ZrDbPolyline::cast(this) : nullptr)
        polyline->setPlinegen(true);
}

static zr::HandLooksOver handLooksOver;

// There is room for one function: a later call replaces the earlier one. Until the first call
// setPropertiesFrom() does without.
bool zr::useLooksOfParts(HandLooksOver handOver)
{
    handLooksOver = handOver;
    return true;
}

Zorv::ErrorStatus ZrDbEntity::setPropertiesFrom(const ZrDbEntity* other)
{
    if (!other)
        return Zorv::eNullObject;
    if (const Zorv::ErrorStatus status = assertWriteEnabled(); status != Zorv::eOk)
        return status;
    ZrDbImpEntity& mine = *impEntity();
    const ZrDbImpEntity& theirs = *other->impEntity();
    // Ids of one drawing mean nothing in another. The layer stands for the other ids in this
    // check, and an entity outside any drawing isn't checked.
    if (database() && theirs.layer && theirs.layer->database() != imp()->database())
        return Zorv::eOtherDatabase;
    mine.layer = theirs.layer;
    mine.color = theirs.color;
    mine.linetype = theirs.linetype;
    mine.linetypeScale = theirs.linetypeScale;
    mine.lineWeight = theirs.lineWeight;
    mine.transparency = theirs.transparency;
    mine.invisible = theirs.invisible;
    mine.setRare(theirs.rare());
    // Comes last, so the function finds the entity's own properties already taken over.
    if (handLooksOver)
        handLooksOver(*other, *this);
    return Zorv::eOk;
}

ZrDbObjectId ZrDbEntity::layerId() const
{
    return zr::layerInUse(*impEntity());
}
ZrString ZrDbEntity::layer() const
{
    return nameOf(layerId());
}

Zorv::ErrorStatus ZrDbEntity::setLayer(ZrDbObjectId layer, bool subents, bool allowHidden)
{
    Zorv::ErrorStatus status;
    // peek() lets a layer be used that its maker still has open for writing.
    const auto* const record = peek<ZrDbLayerTableRecord>(layer, status);
    if (!record)
        return status;
    if (record->isHidden() && !allowHidden)
        return Zorv::eBadArgument;
    // While the entity is in no drawing, a layer of any drawing is taken.
    if (database() && record->database() != database())
        return Zorv::eOtherDatabase;
    return change(this, &ZrDbImpEntity::layer, static_cast<ZrDbStub*>(layer), subents);
}

Zorv::ErrorStatus ZrDbEntity::setLayer(const wchar_t* name, bool subents, bool allowHidden)
{
    ZrDbObjectId id;
    const Zorv::ErrorStatus status = findRecord<ZrDbLayerTable>(this, name, id);
    return status == Zorv::eOk ? setLayer(id, subents, allowHidden) : status;
}

ZrCmColor ZrDbEntity::color() const
{
    ZrCmColor color = impEntity()->color;
    const ZrDbImpEntity::Rare& rare = impEntity()->rare();
    // The stored colour has no room for names; those of a colour book lie in Rare and are put back
    // here.
    if (!rare.colorName.empty())
        color.setNames(rare.colorBook, rare.colorName);
    return color;
}
short ZrDbEntity::colorIndex() const
{
    return impEntity()->color.colorIndex();
}

Zorv::ErrorStatus ZrDbEntity::setColor(const ZrCmColor& color, bool subents)
{
    return changeData(this, subents, [&](ZrDbImpEntity& data) {
        // Both names are replaced along with the value. A colour without names thus clears the old
        // ones, which color() would otherwise attach to it.
        data.color = color.entityColor();
        ZrDbImpEntity::Rare rare = data.rare();
        rare.colorBook = color.bookName();
        rare.colorName = color.colorName();
        data.setRare(rare);
    });
}

Zorv::ErrorStatus ZrDbEntity::setColorIndex(short index, bool subents)
{
    return index >= 0 && index <= ZrCm::indexNone ? setColor(ZrCmColor::fromIndex(index), subents)
                                                  : Zorv::eBadArgument;
}

ZrDbObjectId ZrDbEntity::linetypeId() const
{
    if (ZrDbStub* const own = impEntity()->linetype)
        return own;
    const ZrDbDatabase* const database = databaseFor(this);
    return database ? database->byLayerLinetype() : ZrDbObjectId();
}

ZrString ZrDbEntity::linetype() const
{
    return nameOf(linetypeId());
}

Zorv::ErrorStatus ZrDbEntity::setLinetype(ZrDbObjectId linetype, bool subents)
{
    // Null ids end here, too, and get a status of their own. Below, the linetype's database is
    // used without a check.
    if (linetype.isErased())
        return linetype.isNull() ? Zorv::eNullId : Zorv::eErased;
    if (database() && linetype.database() != database())
        return Zorv::eOtherDatabase;
    // Compared within the linetype's own drawing, since the entity may not have one yet.
    const bool byLayer = linetype == linetype.database()->byLayerLinetype();
    return change(this, &ZrDbImpEntity::linetype, byLayer ? nullptr : static_cast<ZrDbStub*>(linetype),
                  subents);
}

Zorv::ErrorStatus ZrDbEntity::setLinetype(const wchar_t* name, bool subents)
{
    ZrDbObjectId id;
    const Zorv::ErrorStatus status = findRecord<ZrDbLinetypeTable>(this, name, id);
    return status == Zorv::eOk ? setLinetype(id, subents) : status;
}

double ZrDbEntity::linetypeScale() const
{
    return impEntity()->linetypeScale;
}

Zorv::ErrorStatus ZrDbEntity::setLinetypeScale(double scale, bool subents)
{
    // The comparison turns away zero, negative numbers and NaN; isfinite() is there for infinity.
    return scale > 0 && std::isfinite(scale) ? change(this, &ZrDbImpEntity::linetypeScale, scale, subents)
                                             : Zorv::eBadArgument;
}

ZrDb::LineWeight ZrDbEntity::lineWeight() const
{
    return static_cast<ZrDb::LineWeight>(impEntity()->lineWeight);
}

Zorv::ErrorStatus ZrDbEntity::setLineWeight(ZrDb::LineWeight weight, bool subents)
{
    return zrgiIsValidLineWeight(weight)
               ? change(this, &ZrDbImpEntity::lineWeight, static_cast<short>(weight), subents)
               : Zorv::eBadArgument;
}

ZrCmTransparency ZrDbEntity::transparency() const
{
    return impEntity()->transparency;
}

Zorv::ErrorStatus ZrDbEntity::setTransparency(const ZrCmTransparency& transparency, bool subents)
{
    return change(this, &ZrDbImpEntity::transparency, transparency, subents);
}

ZrDbObjectId ZrDbEntity::materialId() const
{
    return impEntity()->rare().material;
}

Zorv::ErrorStatus ZrDbEntity::setMaterial(ZrDbObjectId material, bool subents)
{
    // A null id is allowed and takes the material away.
    if (!material.isNull() && database() && material.database() != database())
        return Zorv::eOtherDatabase;
    return changeRare(this, subents, [&](ZrDbImpEntity::Rare& rare) { rare.material = material; });
}

ZrDb::PlotStyleNameType ZrDbEntity::getPlotStyleNameId(ZrDbObjectId& id) const
{
    id = impEntity()->rare().plotStyle;
    return impEntity()->rare().plotStyleType;
}

Zorv::ErrorStatus ZrDbEntity::setPlotStyleName(ZrDb::PlotStyleNameType type, ZrDbObjectId id, bool subents)
{
    if (type < ZrDb::kPlotStyleByLayer || type > ZrDb::kPlotStyleById ||
        (type == ZrDb::kPlotStyleById && id.isErased()))
        return Zorv::eBadArgument;
    return changeRare(this, subents, [&](ZrDbImpEntity::Rare& rare) {
        rare.plotStyleType = type;
        // An id is kept only with kPlotStyleById. For the other types it is dropped, so no stale
        // style is filed or shown.
        rare.plotStyle = type == ZrDb::kPlotStyleById ? id : ZrDbObjectId();
    });
}

Zorv::ErrorStatus ZrDbEntity::setPlotStyleName(const wchar_t* name, bool subents)
{
    const ZrString wanted(name);
    // These two words are no entries to look up, so they are dealt with before the dictionary is
    // opened, whatever their case.
    if (wanted.equalsNoCase(L"ByLayer") || wanted.equalsNoCase(L"ByBlock"))
        return setPlotStyleName(
            wanted.equalsNoCase(L"ByLayer") ? ZrDb::kPlotStyleByLayer : ZrDb::kPlotStyleByBlock, {}, subents);
    const ZrDbDatabase* const drawing = databaseFor(this);
    // Without a drawing the id is null, the opening fails, and its status is what the caller gets.
    const ZrDbObjectPointer<ZrDbDictionary> styles(drawing ? drawing->plotStyleNameDictionaryId()
                                                           : ZrDbObjectId());
    ZrDbObjectId id;
    // The qualified name calls this class's own getAt(), even if the dictionary is of a derived
    // class that overrides it.
    const Zorv::ErrorStatus status = styles ? styles->ZrDbDictionary::getAt(name, id) : styles.openStatus();
    return status == Zorv::eOk ? setPlotStyleName(ZrDb::kPlotStyleById, id, subents) : status;
}

Zorv::ErrorStatus ZrDbEntity::setVisibility(ZrDb::Visibility visibility, bool subents)
{
    return change(this, &ZrDbImpEntity::invisible, visibility == ZrDb::kInvisible, subents);
}

void ZrDbEntity::setShown(bool shown)
{
    // Needs no write access and isn't filed: this is a state of the display, apart from the
    // visibility that the drawing stores. Without a change the display isn't told.
    if (impEntity()->notShown == !shown)
        return;
    impEntity()->notShown = !shown;
    if (imp()->stub())
        zr::tellDisplay(imp()->stub());
}
bool ZrDbEntity::isShown() const
{
    return !impEntity()->notShown;
}

ZrDbObjectId ZrDbEntity::blockId() const
{
    return ownerId();
}

void ZrDbEntity::recordGraphicsModified(bool modified)
{
    imp()->setGraphicsModified(modified);
}

// Filing. What is usual isn't stored; the first byte says what is there.

namespace
{
// These bits are stored in files, so their values must stay. IsInvisible is the whole value in
// itself; for the others data follows.
enum Part : std::uint8_t {
    HasColor = 0x01,
    HasLinetype = 0x02,
    HasLinetypeScale = 0x04,
    HasLineWeight = 0x08,
    HasTransparency = 0x10,
    IsInvisible = 0x20,
    HasRare = 0x40
};
}

void ZrDbImpEntity::fields(zr::Fields& f)
{
    if (ZrDbDwgFiler* const filer = f.filer()) // exchange files and lists have them in one form for all
        f.reads() ? in(*filer) : out(*filer);
}

void ZrDbImpEntity::out(ZrDbDwgFiler& filer) const
{
    static const ZrDbImpEntity usual;
    // An entity with a colour and a line weight of its own, and the rest as usual, gets 0x01 |
    // 0x08 = 0x09. After that byte come the layer, the colour and the line weight, and nothing
    // else.
    const auto parts = static_cast<std::uint8_t>(
        (color == usual.color ? 0 : HasColor) | (linetype ? HasLinetype : 0) |
        (linetypeScale == 1 ? 0 : HasLinetypeScale) | (lineWeight == usual.lineWeight ? 0 : HasLineWeight) |
        (transparency == usual.transparency ? 0 : HasTransparency) | (invisible ? IsInvisible : 0) |
        (hasRare() ? HasRare : 0));
    filer.writeByte(parts);
    // The layer has no bit, as it is written for every entity. It is the one that layerInUse()
    // answers, not the bare field.
    filer.writeHardPointerId(zr::layerInUse(*this));
    if (parts & HasColor)
        filer.writeUInt(color.getRGBM());
    if (parts & HasLinetype)
        filer.writeHardPointerId(linetype);
    if (parts & HasLinetypeScale)
        filer.writeReal(linetypeScale);
    if (parts & HasLineWeight)
        filer.writeInt(lineWeight);
    if (parts & HasTransparency)
        filer.writeUInt(transparency.word());
    if (parts & HasRare) {
        const Rare& rare = this->rare();
        filer.writeHardPointerId(rare.material);
        filer.writeHardPointerId(rare.plotStyle);
        filer.writeByte(static_cast<std::uint8_t>(rare.plotStyleType));
        filer.writeText(rare.colorBook);
        filer.writeText(rare.colorName);
    }
}

void ZrDbImpEntity::in(ZrDbDwgFiler& filer)
{
    // The reads must follow the order of the writes in out(), since nothing in the stream marks
    // where a value begins.
    const std::uint8_t parts = filer.readByte();
    layer = filer.readHardPointerId();
    // What is absent gets its default instead of keeping what the object held before. The default
    // must equal what out() leaves out, or entities would change by being saved and read.
    color = ZrCmEntityColor(ZrCm::kByLayer);
    if (parts & HasColor)
        color.setRGBM(static_cast<std::uint32_t>(filer.readUInt()));
    linetype = parts & HasLinetype ? filer.readHardPointerId() : ZrDbObjectId();
    linetypeScale = parts & HasLinetypeScale ? filer.readReal() : 1;
    lineWeight = parts & HasLineWeight ? static_cast<short>(filer.readInt()) : short{ZrDb::kWidthByLayer};
    transparency = {};
    if (parts & HasTransparency)
        transparency.setWord(static_cast<std::uint32_t>(filer.readUInt()));
    invisible = parts & IsInvisible;
    // Without HasRare the entity must fall back to the usual values, even if it had others until
    // now.
    m_rare = nullptr;
    if (parts & HasRare) {
        Rare rare;
        rare.material = filer.readHardPointerId();
        rare.plotStyle = filer.readHardPointerId();
        rare.plotStyleType = static_cast<ZrDb::PlotStyleNameType>(filer.readByte());
        rare.colorBook = filer.readText();
        rare.colorName = filer.readText();
        setRare(rare);
    }
}

unsigned ZrDbEntity::subSetAttributes(ZrGiDrawableTraits* traits)
{
    const ZrDbImpEntity& entity = *impEntity();
    // Without traits only the flags are worked out.
    if (traits) {
        traits->setTrueColor(entity.color);
        traits->setLayer(entity.layer);
        // Goes through linetypeId(), as the field is null for ByLayer and the traits are to get a
        // real id.
        traits->setLineType(linetypeId());
        traits->setLineTypeScale(linetypeScale());
        traits->setLineWeight(lineWeight());
        traits->setTransparency(entity.transparency);
        const ZrDbImpEntity::Rare& rare =
            entity.rare(); // also by layer: the traits still hold those of the block
        traits->setMaterial(rare.material);
        traits->setPlotStyleName(rare.plotStyleType, rare.plotStyle);
        if (const ZrDbExtrusion* const extrusion = entity.extrusion())
            traits->setThickness(extrusion->thickness());
    }
    // Either reason is enough to hide the entity: the visibility stored in the drawing, or
    // setShown(false).
    return ZrGiAttribute::Entity |
           (visibility() == ZrDb::kInvisible || entity.notShown ? ZrGiAttribute::Invisible : 0);
}
