/*
 * Makes database objects out of the groups read for them. An entity comes from makeEntity, which
 * picks its class by a list of groups or else by stored bytes; then readEntity reads annotation
 * data, the class's own fields, the common properties and the attachments, in that order. Other
 * objects get their fields from readObject and the rest from readAttachments, two separate calls.
 * Handles and names in the groups become ids through the ObjectFinder that is handed down to the
 * steps.
 */
#include "database/exchange/object_reader.h"

#include <ranges>

#include "database/annotative/annotation_data.h"
#include "database/classic_lists.h"
#include "database/exchange/damage.h"
#include "database/exchange/handle_filer.h"
#include "database/exchange/others/foreign.h"
#include "database/exchange/scales/annotative_marks.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbProxyObject.h"
#include "database/ZrDbXrecord.h"
#include "runtime/utf8.h"
#include "runtime/ZrRxClass.h"

namespace zr
{

// What fields mean can depend on it, so it comes first.
static void readAnnotation(ZrDbObject& object, const ObjectGroups& from, ObjectFinder& finder)
{
    AnnotationData annotation;
    // This has to run before the loop: the own block below writes over the flags, the factor and
    // the shown scale, while its contexts are added behind those already there.
    readMarks(from, object.isKindOf(ZrDbEntity::desc()), annotation);
    bool isIn = false;
    for (const Group& group : std::span(from.groups).first(from.body)) {
        // A 102 with another text, the closing brace included, ends the block, so a 40 or 70 in a
        // neighboring block isn't taken for annotation data.
        if (group.code == 102)
            isIn = group.text == "{ZORV_ANNOTATION";
        if (!isIn)
            continue;
        switch (group.code) {
        case 70:
            annotation.isAnnotative = group.integer & 1;
            annotation.followsPaper = group.integer & 2;
            break;
        case 40: annotation.factor = group.real > 0 ? group.real : 1; break;
        case 341: annotation.shown = finder.byHandle(static_cast<std::uint64_t>(group.integer)); break;
        case 340:
            annotation.contexts.push_back({finder.byHandle(static_cast<std::uint64_t>(group.integer)), {}});
            break;
        case 41:
            // A place belongs to the 340 before it: 340, 41, 41, 340, 41 gives two contexts, with
            // two numbers and with one. A 41 ahead of the first 340 is dropped.
            if (!annotation.contexts.empty())
                annotation.contexts.back().place.push_back(group.real);
            break;
        default: break;
        }
    }
    if (!annotation.isUsual())
        setAnnotation(object, std::move(annotation));
}

void readAttachments(ZrDbObject& object, const ObjectGroups& from, ObjectFinder& finder)
{
    // Entities had this read in readEntity before their fields, so it is done here just for the
    // others; doing it again would repeat the work.
    if (!object.isKindOf(ZrDbEntity::desc()))
        readAnnotation(object, from, finder);
    if (from.extensionDictionary || !from.reactors.empty()) {
        ZrDbImpObject::Extras& extras = object.imp()->needExtras();
        extras.extensionDictionary = finder.byHandle(from.extensionDictionary);
        for (const std::uint64_t reactor : from.reactors)
            extras.persistentReactors.append(finder.byHandle(reactor));
    }
    // What stands from bodyEnd on is extended data, and without it the object's present data stays
    // as it is. The list made of it belongs to this function, which frees it after setXData.
    if (from.bodyEnd < from.groups.size()) {
        const std::span<const Group> groups = std::span(from.groups).subspan(from.bodyEnd);
        resbuf* const list = readList(from, groups, finder);
        for (const Group& group : groups)
            if (group.code == 1001)
                finder.byName(SymbolKind::Application, decoded(group.text));
        object.setXData(list);
        zrutRelRb(list);
    }
}

// The properties that all entities have

static void readEntityColor(const FieldReader& fields, ZrDbImpEntity& entity)
{
    // This reads the color from the fields as a whole and not from the group that led here, so an
    // entity with both 62 and 420 comes here twice and ends with the same color.
    const ZrCmColor color = readColor(fields, ZrCmColor::fromIndex(ZrCm::indexByLayer));
    entity.color = color.entityColor();
    ZrDbImpEntity::Rare rare = entity.rare();
    rare.colorBook = color.bookName();
    rare.colorName = color.colorName();
    entity.setRare(rare);
}

static void readRare(const FieldReader& fields, ZrDbImpEntity& entity)
{
    // This is a copy, so nothing counts until setRare. It starts from the present values, so that
    // an entity with just a material keeps its plot style.
    ZrDbImpEntity::Rare rare = entity.rare();
    ZrDbObjectId material(rare.material), plotStyle(rare.plotStyle);
    fields.get(347, material);
    if (fields.get(390, plotStyle)) // who gives one needn't say that it counts
        rare.plotStyleType = plotStyle.isNull() ? ZrDb::kPlotStyleByLayer : ZrDb::kPlotStyleById;
    rare.material = material;
    rare.plotStyle = plotStyle;
    // A 380 wins over what the 390 implied, so it must be read after it. Without a 380 that type
    // stays, and a number outside 0 to 3, such as 7, becomes by layer.
    const int type = fields.valueOr(380, static_cast<int>(rare.plotStyleType));
    rare.plotStyleType =
        type >= 0 && type <= 3 ? static_cast<ZrDb::PlotStyleNameType>(type) : ZrDb::kPlotStyleByLayer;
    entity.setRare(rare);
}

// There are only some of them; numbers below 0 mean a word.
static short lineWeightIn(const Group& group)
{
    // Positive weights go to the nearest one that the database has. Zero and below are kept if
    // they are valid there, and otherwise become -1.
    const int weight = static_cast<int>(group.integer);
    if (weight > 0)
        return static_cast<short>(ZrDbDatabase::getNearestLineWeight(weight));
    return ZrDbDatabase::isValidLineWeight(weight) ? static_cast<short>(weight) : short(-1);
}

static void readProperties(const FieldReader& fields, ZrDbImpEntity& entity)
{
    const Group* const layer = fields.from.find(8);
    // An entity that already has a layer keeps it when there is no group 8. One without a layer
    // goes to "0", and so does one whose group 8 is empty.
    if (layer || !entity.layer)
        entity.layer = fields.finder.layer(layer && !layer->text.empty() ? layer->text : "0");
    for (const Group& group : fields.from.fields())
        switch (group.code) {
        case 6: entity.linetype = fields.finder.byName(SymbolKind::Linetype, decoded(group.text)); break;
        case 48: entity.linetypeScale = group.real > 0 ? group.real : 1; break;
        case 60: entity.invisible = group.integer & 1; break;
        case 62:
        case 420:
        case 430: readEntityColor(fields, entity); break;
        case 370: entity.lineWeight = lineWeightIn(group); break;
        case 440: entity.transparency.setWord(static_cast<std::uint32_t>(group.integer)); break;
        case 347:
        case 380:
        case 390: readRare(fields, entity); break;
        default: break;
        }
}

// Classes without a list of groups

ZrRxClass* classOf(const ObjectGroups& from, const ZrRxClass* base)
{
    // Later names replace earlier ones, so ZrDbEntity followed by ZrDbLine gives ZrDbLine. Names
    // that the runtime doesn't know or that aren't derived from `base` are passed over.
    ZrRxClass* found = nullptr;
    for (const Group& group : from.fields())
        if (group.code == 100)
            if (ZrRxClass* const named = zrrxFindZrRxClass(fromUtf8(group.text));
                named && named->isDerivedFrom(base))
                found = named;
    return found;
}

static bool readBytes(ZrDbObject& object, const ObjectGroups& from, ObjectFinder& finder)
{
    // Takes apart what writeAsBytes and writeUnknown put together: pairs of 1 and 70 with a class
    // and the version of its fields, then the bytes in 310.
    std::string bytes;
    FieldVersions versions;
    for (const Group& group : from.fields()) {
        if (group.code == 100) { // what stands before its own class is for others
            bytes.clear();
            versions.clear();
        }
        if (group.code == 310)
            appendBytes(from, group, bytes);
        // The version is 1 until a 70 follows: a 1 and then a 70 with 3 gives version 3. A 70
        // before the first name is ignored.
        if (group.code == 1)
            versions.push_back({fromUtf8(group.text), 1});
        if (group.code == 70 && !versions.empty())
            versions.back().version = static_cast<int>(group.integer);
    }
    // Fields of a later version than this program knows can't be read in step, so the object is
    // refused before any byte reaches it.
    for (const FieldVersion& each : versions)
        if (each.version > fieldVersion(each.className))
            return false;
    HandleFiler filer(&finder);
    // writeUnknown leaves this mark when its filer knew the object's own handle; the reading filer
    // then has to know it too.
    if (versionIn(versions, ZrDbProxyObject::desc()->name()) == ownHandleVersion)
        filer.setOwnHandle(from.handle);
    filer.setOtherFields(&versions);
    filer.beginReading(reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size());
    object.dwgInFields(&filer);
    return filer.filerStatus() == Zorv::eOk;
}

static ZrDbEntity* makeFromBytes(const ObjectGroups& from, ObjectFinder& finder)
{
    if (!from.find(310))
        return nullptr;
    ZrRxClass* const aClass = classOf(from, ZrDbEntity::desc());
    auto* const entity = aClass ? static_cast<ZrDbEntity*>(aClass->create()) : nullptr;
    // The entity's own fields are complete after this. As such a class isn't listed, readEntity
    // later adds just what is common to entities. If the bytes fail, the half-read entity is
    // deleted.
    if (!entity || readBytes(*entity, from, finder))
        return entity;
    delete entity;
    return nullptr;
}

// Others have a picture of the object in such bytes, but before the name of its class.
bool isAllBytes(const ObjectGroups& from)
{
    // Whichever of the two codes comes last decides: 100, 160, 310 is an object in bytes, while
    // 160, 310, 100 is a picture ahead of the class. With neither the answer is false.
    constexpr int nameOfClass = 100, sizeOfBytes = 160;
    for (const Group& group : std::views::reverse(from.fields()))
        if (group.code == nameOfClass || group.code == sizeOfBytes)
            return group.code == sizeOfBytes;
    return false;
}

// Older files of this program have bytes where there is a list of groups now.
static const ExchangeClass* listedClass(const ObjectGroups& from)
{
    const ExchangeClass* const known = isAllBytes(from) ? nullptr : findExchangeClass(from);
    return known && known->aClass->isDerivedFrom(ZrDbEntity::desc()) ? known : nullptr;
}

static void readEntity(ZrDbEntity& entity, const ExchangeClass* known, const ObjectGroups& from,
                       ObjectFinder& finder)
{
    readAnnotation(entity, from, finder);
    FieldReader fields(from, finder);
    if (known && entity.isKindOf(known->aClass))
        known->read(fields, entity); // else it stands in for a damaged one
    readProperties(fields, *entity.impEntity());
    readAttachments(entity, from, finder);
}

void readEntity(ZrDbEntity& entity, const ObjectGroups& from, ObjectFinder& finder)
{
    readEntity(entity, listedClass(from), from, finder);
}

ZrDbEntity* makeEntity(const ObjectGroups& from, ObjectFinder& finder)
{
    const ExchangeClass* const known = listedClass(from);
    // Damage is looked for in the groups before anything is made, but isHollow needs the entity
    // with its fields read, so that test comes last and has to delete it.
    if (known && isDamaged(from))
        return nullptr;
    ZrDbEntity* const entity =
        known ? static_cast<ZrDbEntity*>(known->aClass->create()) : makeFromBytes(from, finder);
    if (!entity)
        return nullptr;
    readEntity(*entity, known, from, finder);
    if (!isHollow(*entity))
        return entity;
    delete entity;
    return nullptr;
}

const ExchangeClass* findObjectClass(std::string_view type)
{
    ObjectGroups groups;
    // findExchangeClass wants groups, so one group with the type as its text stands for a whole
    // object. Entity classes are turned away, as makeEntity deals with them.
    groups.groups.emplace_back().text = type;
    const ExchangeClass* const known = findExchangeClass(groups);
    return known && !known->aClass->isDerivedFrom(ZrDbEntity::desc()) ? known : nullptr;
}

bool readObject(ZrDbObject& object, const ObjectGroups& from, ObjectFinder& finder)
{
    auto* const record = ZrDbXrecord::cast(&object);
    // The object must be of exactly the listed class. Otherwise an Xrecord takes the groups as its
    // list, and what remains is read from bytes.
    if (const ExchangeClass* const known = findObjectClass(from.type());
        known && known->aClass == object.isA()) {
        FieldReader fields(from, finder);
        known->read(fields, object);
        return true;
    }
    if (!record)
        return readBytes(object, from, finder);
    auto fields = from.fields();
    // writeObject puts the class name and a 280 ahead of a record's data, and they are not part of
    // it. Skipping ends at the first other code.
    while (!fields.empty() && (fields.front().code == 100 || fields.front().code == 280))
        fields = fields.subspan(1);
    resbuf* const list = readList(from, fields, finder);
    const bool done = record->setFromRbChain(list) == Zorv::eOk;
    zrutRelRb(list);
    return done;
}

} // namespace zr
