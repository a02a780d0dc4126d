/*
 * Writes database objects as groups, for exchange files and for lists. writeEntity, writeObject
 * and writeRecord lead to writeHead for type, handle, attachments and owner, and then to class
 * marks and fields. For entities and other objects, a form found by findOriginal goes first, then
 * special forms, then the class's list of groups, and bytes when there is no such list. The writer
 * remembers the last class and layer to save lookups. It also keeps the jogged radius that
 * writeOriginal found, so writeXData must follow the writing of the same object.
 */
#include "database/exchange/object_writer.h"
#include "database/needed_fields.h"

#include <utility>

#include "database/annotative/annotation_data.h"
#include "database/classic_lists.h"
#include "database/entity/layer_in_use.h"
#include "database/entity/parts.h"
#include "database/exchange/computed_pictures.h"
#include "database/exchange/dictionary_keys.h"
#include "database/exchange/handle_filer.h"
#include "database/exchange/kinds/hatch_fields.h"
#include "database/exchange/others/foreign.h"
#include "database/exchange/others/foreign_objects.h"
#include "database/exchange/others/jogged_radii.h"
#include "database/exchange/others/layers_in_views.h"
#include "database/exchange/others/originals.h"
#include "database/exchange/others/others_forms.h"
#include "database/exchange/others/own_groups.h"
#include "database/exchange/others/usual_entries.h"
#include "database/exchange/scales/annotative_marks.h"
#include "database/exchange/scales/scales_of_views.h"
#include "database/exchange/scales/written_attachments.h"
#include "database/file/source.h"
#include "database/group_lists.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbHelix.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbPlotSettings.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbProxyObject.h"
#include "database/ZrDbSymbolTable.h"
#include "database/ZrDbTable.h"
#include "database/ZrDbXrecord.h"
#include "runtime/utf8.h"
#include "runtime/ZrRxClass.h"

namespace zr
{

int blockFlags(const ZrDbBlockTableRecord& block)
{
    const auto isAttribute = [](const ZrDbStub* entity) {
        return ZrDbObjectId(const_cast<ZrDbStub*>(entity))
            .objectClass()
            ->isDerivedFrom(ZrDbAttributeDefinition::desc());
    };
    // The walk stops at the first attribute definition, so a non-null entity below means that the
    // block has one. An anonymous block with such a definition gets Anonymous and HasAttributes; a
    // layout's block doesn't get Anonymous even if its name is one.
    const ZrDbStub* entity = block.space()->first(true);
    while (entity && !isAttribute(entity))
        entity = ZrDbSpace::next(entity, true);
    return (block.isAnonymous() && !block.isLayout() ? BlockFlag::Anonymous : 0) |
           (entity ? BlockFlag::HasAttributes : 0) |
           (block.isFromExternalReference() ? BlockFlag::Reference : 0) |
           (block.isFromOverlayReference() ? BlockFlag::Overlay : 0);
}

ObjectWriter::ObjectWriter(GroupWriter& piece, const ObjectWriter& whole)
    : m_out(piece), m_fields(piece), m_isOnSheet(whole.m_isOnSheet)
{
    // A writer for a piece takes over just the sheet flag and what is left out. Other settings of
    // the whole, such as m_attachments or m_layout, are not passed on.
    m_fields.leftOut = whole.m_fields.leftOut;
}

// Its dictionary, and who watches it.
void ObjectWriter::writeAttachments(const ZrDbObject& object)
{
    const ZrDbImpObject::Extras* const extras = object.imp()->extras();
    // A handle other than 0 means that m_attachments has a dictionary for this object, which then
    // takes the place of the object's own one. An erased dictionary isn't written, and then the
    // braces are left out too.
    const std::uint64_t made = m_attachments ? m_attachments->dictionaryFor(object) : 0;
    if (made || (extras && !extras->extensionDictionary.isErased())) {
        m_out.text(102, "{ZORV_XDICTIONARY");
        made ? m_out.handle(360, made) : m_fields.put(360, extras->extensionDictionary);
        m_out.text(102, "}");
    }
    if (extras && !extras->persistentReactors.isEmpty()) {
        m_out.text(102, "{ZORV_REACTORS");
        for (const ZrDbObjectId reactor : extras->persistentReactors)
            m_fields.put(330, reactor);
        m_out.text(102, "}");
    }
}

// All objects begin alike.
void ObjectWriter::writeHead(std::string_view type, const ZrDbObject& object, int handleCode)
{
    m_out.text(0, type);
    // An id set by writeLine goes before the object's own. An object with neither gets a free
    // handle if the writer hands them out, and otherwise no handle at all.
    const ZrDbStub* const stub = m_id ? m_id : object.imp()->stub();
    if (stub)
        m_out.handle(handleCode, stub->handle);
    else if (m_freeHandle)
        m_out.handle(handleCode, freeHandle());
    if (const ZrDbImpObject::Extras* const extras = object.imp()->extras();
        m_out.names() && extras && !extras->xdata.empty())
        m_out.keep(keptGroups(object));
    writeAttachments(object);
    // This must be in the head, because readAnnotation looks for the block only in the groups
    // before the body.
    if (const AnnotationData& annotation = annotationOf(object); !annotation.isUsual())
        writeAnnotation(annotation, object);
    // m_freeOwner is just for objects without an id. One that has an id but no owner gets no 330.
    if (stub && stub->owner)
        m_out.handle(330, stub->owner->handle);
    else if (!stub && m_freeOwner)
        m_out.handle(330, m_freeOwner);
}

void ObjectWriter::writeAnnotation(const AnnotationData& annotation, const ZrDbObject& object)
{
    const auto* const kind = ZrDbAnnotativeObjectPE::of(&object);
    m_out.text(102, "{ZORV_ANNOTATION");
    // The same bits that readAnnotation takes apart: 1 for annotative, 2 for following the paper,
    // so 3 is both.
    m_out.integer(70, (annotation.isAnnotative ? 1 : 0) | (annotation.followsPaper ? 2 : 0));
    m_out.real(40, annotation.factor);
    m_fields.put(341, annotation.shown);
    for (const ZrDbObjectContextData& each : annotation.contexts) {
        // The scale must come before its numbers, since the reader adds each 41 to the last 340.
        m_fields.put(340, each.scale);
        // Where it is shown now, it may have been moved since.
        for (const double value : kind&& each.scale == annotation.shown ? kind->placeOf(object) : each.place)
            m_out.real(41, value);
    }
    m_out.text(102, "}");
}

void ObjectWriter::writeXData(const ZrDbObject& object)
{
    // Without extras an object has no extended data of its own. Layouts go on all the same, and
    // dataInFile decides what they get.
    if (!object.imp()->extras() && !ZrDbLayout::cast(&object))
        return;
    const ValueList data = dataInFile(object, m_out, m_attachments);
    // Filled by writeOriginal for the object written just before. It clears this at each call, so
    // the radius of an earlier entity isn't used here.
    if (!m_joggedRadius.empty())
        forgetFactor(data.get(), *ZrDbEntity::cast(&object), m_joggedRadius);
    writeList(m_out, data.get());
}

void ObjectWriter::writeClassName(const ZrRxClass* aClass)
{
    m_out.text(100, toUtf8(aClass->name()));
}

void ObjectWriter::writeAsBytes(const ZrDbObject& object)
{
    // The filer and the groups get the same versions, so that what is announced agrees with the
    // bytes. They stand before the bytes as pairs of 1 and 70, by which readBytes can refuse
    // fields that are too new.
    const FieldVersions versions = neededVersions(object);
    HandleFiler filer;
    filer.setOtherFields(&versions);
    filer.beginWriting();
    object.dwgOutFields(&filer);
    m_out.hidden([&] {
        for (const FieldVersion& each : versions) {
            m_out.text(1, toUtf8(each.className));
            m_out.integer(70, each.version);
        }
        writeBytes(filer);
    });
}

// As the module that knows the class would, so that its object comes back where that is there.
void ObjectWriter::writeUnknown(const ZrDbObject& object, const FileClass& itsClass)
{
    // The object must have an id, as both the database and the handle come from its stub. Unlike
    // writeAsBytes this also writes the class name, and the versions are those in `itsClass`
    // rather than newly worked out.
    const ZrDbStub* const stub = object.objectId();
    ObjectFiler filer(*stub->database());
    filer.setOwnHandle(stub->handle);
    filer.beginWriting();
    object.dwgOutFields(&filer);
    m_out.text(100, toUtf8(itsClass.name));
    // This pair tells readBytes that the filer knew the object's own handle. It belongs with
    // setOwnHandle above: one without the other would leave writer and reader with different
    // settings.
    m_out.text(1, toUtf8(ZrDbProxyObject::desc()->name()));
    m_out.integer(70, ownHandleVersion);
    for (const FieldVersion& each : itsClass.fields) {
        m_out.text(1, toUtf8(each.className));
        m_out.integer(70, each.version);
    }
    writeBytes(filer);
}

void ObjectWriter::writeBytes(const ZrDbDwgUndoFiler& filer)
{
    // isAllBytes knows an object in bytes by a 160 behind the last 100, so the class name must be
    // out before this and no further one may follow. For 300 bytes the 160 holds 300, and the
    // bytes follow in 310.
    m_out.integer(160, static_cast<std::int64_t>(filer.size()));
    m_out.bytes(310, {filer.data(), filer.size()});
}

void ObjectWriter::writeRecord(const ExchangeTable& table, const ZrDbObject& object)
{
    // The cast isn't checked: the object must be a record of this very table, since
    // table.record.write expects that class.
    const auto& record = static_cast<const ZrDbSymbolTableRecord&>(object);
    // Dimension styles have their handle in 105, as DXF has it; records of the other tables use 5.
    writeHead(table.record.type, record, table.kind == SymbolKind::DimStyle ? 105 : 5);
    m_out.text(100, "ZrDbSymbolTableRecord");
    writeClassName(table.record.aClass);
    m_out.text(2, record.getName());
    table.record.write(m_fields, record);
}

// What has the fields of another class and more begins as that one.
static const ZrRxClass* firstPartOf(const ZrRxClass* aClass, bool isList)
{
    if (aClass == ZrDbHelix::desc())
        return ZrDbSpline::desc();
    // In a file a class derived from ZrDbDimension begins with the mark ZrDbDimension, and one
    // derived from ZrDbTaggedText with ZrDbText. In a list both keep their own name. A helix
    // begins as a spline in either case.
    for (const ZrRxClass* const first : {ZrDbDimension::desc(), ZrDbTaggedText::desc()})
        if (!isList && aClass->isDerivedFrom(first))
            return first == ZrDbTaggedText::desc() ? ZrDbText::desc() : first;
    return aClass;
}

// Others look for fields behind the mark of the class that has them there.
static std::vector<std::string> marksFor(const GroupWriter& out, const ZrRxClass* aClass,
                                         const std::string& usual)
{
    struct Marks {
        const wchar_t* name;
        std::vector<std::string> theirs;
    };
    static const std::vector<Marks> all{{L"ZrDbArc", {"ZrDbCircle"}}, // its angles have their own
                                        {L"ZrDbSolid", {"ZrDbTrace"}},
                                        {L"ZrDbSequenceEnd", {}},
                                        {L"ZrDb2dVertex", {"ZrDbVertex", "ZrDb2dVertex"}},
                                        {L"ZrDb3dPolylineVertex", {"ZrDbVertex", "ZrDb3dPolylineVertex"}},
                                        {L"ZrDbPolygonMeshVertex", {"ZrDbVertex", "ZrDbPolygonMeshVertex"}},
                                        {L"ZrDbPolyFaceMeshVertex", {"ZrDbVertex", "ZrDbPolyFaceMeshVertex"}},
                                        {L"ZrDbPdfReference", {"ZrDbUnderlayReference"}},
                                        {L"ZrDbDwfReference", {"ZrDbUnderlayReference"}},
                                        {L"ZrDbDgnReference", {"ZrDbUnderlayReference"}},
                                        {L"ZrDbPdfDefinition", {"ZrDbUnderlayDefinition"}},
                                        {L"ZrDbDwfDefinition", {"ZrDbUnderlayDefinition"}},
                                        {L"ZrDbDgnDefinition", {"ZrDbUnderlayDefinition"}},
                                        {L"ZrDbSpatialFilter", {"ZrDbFilter", "ZrDbSpatialFilter"}}};
    // The lookup goes by the real class and not by `usual`. ZrDb2dVertex gets two marks in a file
    // and ZrDbSequenceEnd none; a class that isn't in the table gets the usual one, as does every
    // class when the output has no names().
    const ZrString name = aClass->name();
    const auto found = std::ranges::find_if(all, [&](const Marks& each) { return name == each.name; });
    return out.names() && found != all.end() ? found->theirs : std::vector{usual};
}

static std::string typeOf(const FileClass& unknown)
{
    // A class named MyGear goes out as the type MYGEAR.
    return toUtf8(ZrString(unknown.name).makeUpper());
}

void ObjectWriter::writeEntity(const ZrDbEntity& entity)
{
    // The order matters. writeOriginal has written the whole object if it returns true, and an
    // object of an unknown class must be caught before writeAs, which would write it under the
    // class that it has here.
    if (writeOriginal(entity))
        return;
    if (const FileClass unknown = unknownClassOf(entity); !unknown.name.empty()) {
        writeHead(typeOf(unknown), entity);
        m_out.text(100, "ZrDbEntity");
        writeProperties(*entity.impEntity());
        writeUnknown(entity, unknown);
        return;
    }
    if (entity.isA() == ZrDbHatch::desc() && m_out.names() &&
        isPolygonOfMap(static_cast<const ZrDbHatch&>(entity)))
        return writePolygon(entity, static_cast<const ZrDbHatch&>(entity));
    // The hatch made here lends only its shape. The polyline itself still gives handle, layer and
    // color.
    if (entity.isA() == ZrDbPolyline::desc() && m_out.names())
        if (const auto unfilled = unfilledPolygonOfMap(static_cast<const ZrDbPolyline&>(entity)))
            return writePolygon(entity, *unfilled);
    writeAs(entity, entity);
}

void ObjectWriter::writePolygon(const ZrDbEntity& entity, const ZrDbHatch& shape)
{
    writeHead(typeOfPolygons, entity);
    m_out.text(100, "ZrDbEntity");
    writeProperties(*entity.impEntity());
    m_out.text(100, classOfPolygons);
    // Head and properties came from the entity, the outline comes from `shape`; the two are
    // different objects when an unfilled polyline is written.
    writePolygonFields(m_fields, shape, WrittenGroups(numbersOfOriginal(entity)));
}

// Programs that look for fields behind their class find the block there.
void ObjectWriter::writeForOthers(const ZrDbEntity& entity, const ZrString& picture)
{
    writeHead("INSERT", entity);
    m_out.text(102, ownObjectBegins);
    m_out.text(1, m_className);
    // m_known and m_className must be those of this entity's class, which writeAs sees to before
    // it calls this. The entity's own fields stand in a 102 block ahead of ZrDbEntity, apart from
    // the fields of the block reference below.
    m_known->write(m_fields, entity);
    m_out.text(102, "}");
    m_out.text(100, "ZrDbEntity");
    writeProperties(*entity.impEntity());
    writeClassName(ZrDbBlockReference::desc());
    m_out.text(2, picture);
    const auto* const table = ZrDbTable::cast(&entity);
    // A table's reference is placed at the table's position, a ZrDbMLeader's at the origin.
    m_fields.put(10, table ? table->position() : ZrGePoint3d());
}

void ObjectWriter::writeAs(const ZrDbEntity& entity, const ZrDbEntity& shown)
{
    // Neighbors are often of one class, so the lookups are done when the class changes. The four
    // members belong together: to renew one without the others would put a type over another
    // class's fields.
    if (const ZrRxClass* const aClass = entity.isA(); aClass != m_class) {
        m_class = aClass;
        m_known = findExchangeClass(aClass);
        m_className = toUtf8(firstPartOf(aClass, m_fields.isList())->name());
        m_marks = marksFor(m_out, aClass, m_className);
    }
    // Head and properties are taken from `entity`, and the listed fields from `shown`. Classes
    // without a list write `entity` as bytes instead.
    const ZrDbImpEntity& data = *entity.impEntity();
    const wchar_t* const listName = m_class->dxfName();
    const bool mayBePicture = m_class == ZrDbTable::desc() || m_class == ZrDbMLeader::desc();
    const ZrString picture =
        mayBePicture && m_fields.pictures ? m_fields.pictures->blockOf(entity) : ZrString();
    // In output with names() the picture takes a form of its own. Elsewhere the entity goes on
    // below as an INSERT with the picture's name in a 2, followed by its own fields.
    if (!picture.empty() && m_out.names())
        return writeForOthers(entity, picture);
    if (!picture.empty()) // all programs know references to blocks
        writeHead("INSERT", entity);
    else
        writeHead(m_known ? m_known->type : listName ? toUtf8(listName) : m_className, entity);
    m_out.text(100, "ZrDbEntity");
    writeProperties(data);
    // Announces that vertices or attributes follow as entities of their own.
    if (const Parts* const parts = entity.impEntity()->parts(); parts && parts->count())
        m_out.integer(66, 1);
    if (!m_known)
        writeModelerText(m_out, entity);
    // The marks must precede the fields and the bytes, as readBytes drops what it gathered before
    // a 100.
    for (const std::string& mark : m_marks)
        m_out.text(100, mark);
    if (!picture.empty())
        m_out.text(2, picture);
    if (m_known)
        m_known->write(m_fields, shown);
    else
        writeAsBytes(entity);
}

void ObjectWriter::writeLine(const ZrDbLine& line, const ZrDbStub& id)
{
    // writeHead takes handle and owner from this id, so the line itself needn't be in a drawing.
    // Unlike writeEntity, this also ends the object.
    m_id = &id;
    writeAs(line, line);
    m_out.endObject();
}

bool ObjectWriter::writeOriginal(const ZrDbObject& object)
{
    const ZrDbImpObject::Extras* const extras = object.imp()->extras();
    // Cleared before the early returns, so that an object without such a form doesn't inherit the
    // radius of the one before it.
    m_joggedRadius.clear();
    if (m_release.empty() || !extras || extras->xdata.empty()) // as nearly all
        return false;
    // The form is written to a piece first and then read back, because its first group is the type
    // that writeHead needs. Head and properties come from the object as it is now, and the
    // remaining groups are copied behind them.
    GroupWriter original(true, 16);
    if (!findOriginal(object, m_release, original))
        return false;
    GroupReader groups(original.written());
    Group group;
    groups.next(group);
    writeHead(group.text, object);
    if (group.text == joggedRadius)
        m_joggedRadius = original.written();
    if (const auto* const entity = ZrDbEntity::cast(&object)) {
        m_out.text(100, "ZrDbEntity");
        writeProperties(*entity->impEntity());
    }
    while (groups.next(group))
        m_out.copy(group);
    return true;
}

void ObjectWriter::writeProperties(const ZrDbImpEntity& entity)
{
    static const ZrCmTransparency usual;
    // Most of what follows is written only where it differs from the usual value. The reader sets
    // just what it finds, so an entity without a 48 or 60 keeps the values it was made with.
    if (m_isOnSheet)
        m_out.integer(67, 1);
    if (!m_layout.empty())
        m_out.text(410, m_layout);
    // The layer is opened and its name encoded only when it differs from the last entity's. A
    // missing layer, or an id that leads to no record, gives "0".
    if (ZrDbStub* const inUse = layerInUse(entity); inUse != m_layer) {
        m_layer = inUse;
        const auto* const layer = m_layer ? ZrDbSymbolTableRecord::cast(m_layer->slowObject()) : nullptr;
        m_layerName = layer ? m_out.encoded(layer->getName()) : "0";
    }
    m_out.text(8, m_layerName);
    m_fields.putName(6, entity.linetype);
    const ZrDbImpEntity::Rare& rare = entity.rare();
    if (!entity.color.isByLayer()) {
        ZrCmColor color(entity.color);
        // The entity's color doesn't hold the names from a color book; they are kept apart in
        // `rare` and have to be put back before the color is written.
        if (!rare.colorBook.empty() || !rare.colorName.empty())
            color.setNames(rare.colorBook, rare.colorName);
        writeColor(m_out, color);
    }
    if (entity.linetypeScale != 1)
        m_out.real(48, entity.linetypeScale);
    if (entity.invisible)
        m_out.integer(60, 1);
    if (entity.lineWeight != ZrDb::kWidthByLayer)
        m_out.integer(370, entity.lineWeight);
    if (entity.transparency != usual)
        m_out.integer(440, entity.transparency.word());
    m_fields.put(347, ZrDbObjectId(rare.material));
    // By layer is what readRare assumes when both groups are missing and the entity is new, so
    // neither is written then. Otherwise the type goes with the style, as the 390 alone would be
    // read as by id.
    if (rare.plotStyleType != ZrDb::kPlotStyleByLayer) {
        m_out.integer(380, rare.plotStyleType);
        m_fields.put(390, ZrDbObjectId(rare.plotStyle));
    }
}

void ObjectWriter::writeObject(const ZrDbObject& object)
{
    if (writeOriginal(object))
        return;
    if (const auto* const dictionary = ZrDbDictionary::cast(&object)) {
        // A dictionary with a default entry is written as a plain one first; its own mark and the
        // 340 with that entry come behind the entries.
        const auto* const other = ZrDbDictionaryWithDefault::cast(dictionary);
        writeHead(other ? "ZRDBDICTIONARYWDFLT" : "DICTIONARY", object);
        writeClassName(ZrDbDictionary::desc());
        writeEntries(*dictionary);
        if (other) {
            writeClassName(other->isA());
            m_fields.put(340, usualEntry(*other));
        }
    } else if (const auto* const record = ZrDbXrecord::cast(&object);
               record && !foreignTypeOf(*record).empty()) {
        writeHead(toUtf8(foreignTypeOf(*record)), object);
        writeForeignObject(m_fields, *record);
    } else if (record) {
        writeHead("XRECORD", object);
        writeClassName(object.isA());
        // readObject skips this and the class name before it, so the data must come after both.
        m_out.integer(280, 1);
        const ValueList list = listInFile(*record);
        // Works on the list made for the file, so it has to be done before writeList.
        putScaleOfView(*record, list.get());
        writeList(m_out, list.get());
    } else if (const ExchangeClass* const known = findExchangeClass(object.isA())) {
        writeHead(known->type, object);
        // A layout gets the mark ZrDbPlotSettings here and not its own, since its groups begin
        // with the page setup.
        const bool isPage = object.isKindOf(ZrDbPlotSettings::desc()); // layouts begin as one
        const ZrRxClass* const first = isPage ? ZrDbPlotSettings::desc() : object.isA();
        for (const std::string& mark : marksFor(m_out, first, toUtf8(first->name())))
            m_out.text(100, mark);
        known->write(m_fields, object);
    } else if (const FileClass unknown = unknownClassOf(object); !unknown.name.empty()) {
        writeHead(typeOf(unknown), object);
        writeUnknown(object, unknown);
    } else {
        // The last resort, for a class without a list: its name in capitals as the type, then the
        // name as mark, then bytes, from which readBytes can restore it.
        writeHead(toUtf8(ZrString(object.isA()->name()).makeUpper()), object);
        writeClassName(object.isA());
        writeAsBytes(object);
    }
}

void ObjectWriter::writeEntries(const ZrDbDictionary& dictionary)
{
    // There are three cases. Without an owner it is the drawing's own dictionary; with an owner
    // that is no dictionary it is an extension dictionary; within another dictionary it is
    // neither, and its keys go out unchanged.
    const bool isOfDrawing = dictionary.ownerId().isNull();
    const ZrRxClass* const owner = dictionary.ownerId().objectClass();
    const bool isExtension = owner && !owner->isDerivedFrom(ZrDbDictionary::desc());
    if (isExtension)
        m_out.integer(280, 1); // its entries are copied with the object
    m_out.integer(281, 1);     // of entries of one name the first stays
    const DictionaryOf dictionaryOf = isOfDrawing ? DictionaryOf::Drawing : DictionaryOf::Object;
    const ZrString program = m_out.names() ? fromUtf8(m_out.names()->program()) : ZrString(L"ZORV");
    for (ZrDbDictionaryIterator entries(&dictionary); !entries.done(); entries.next()) {
        // Entries whose objects aren't written are skipped, or their handles would point to
        // nothing in the output.
        if (!m_fields.writes(entries.objectId()))
            continue;
        const ZrString key(entries.name());
        m_out.text(3, isOfDrawing || isExtension ? exchangeDictionaryKey(key, dictionaryOf, program) : key);
        // In DXF 360 is a hard owner and 350 a soft one, so an extension dictionary holds its
        // entries more firmly than others do.
        m_fields.put(isExtension ? 360 : 350, entries.objectId());
    }
    if (isExtension && m_attachments)
        m_attachments->writeEntry(m_out, dictionary);
}

} // namespace zr
