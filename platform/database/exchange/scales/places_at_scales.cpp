/*
 * Turns the places that other programs record for an object at each scale into annotation data,
 * and decides which of their records are to be left out later. The records are grouped by the
 * dictionary that lists them, from which entityWith climbs to the entity. takePlaces does the
 * reading for both readPlacesAtScales and zrdbTakeScalesOfOthers: records become copies of the
 * entity as seen at each scale, and these become one AnnotationData. Records that were understood
 * are dropped, or their manager is renamed to keyOfPatterns, so that othersPlacesOf no longer
 * finds it. leaveOutOldPlaces depends on that renaming and on the flag HasScales.
 */
#include "database/exchange/scales/places_at_scales.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <vector>

#include "database/annotative/annotation_data.h"
#include "database/classic_lists.h"
#include "database/exchange/others/foreign_objects.h"
#include "database/exchange/scales/annotative_marks.h"
#include "database/exchange/scales/hatches_at_scales.h"
#include "database/exchange/scales/scale_records.h"
#include "database/exchange_files.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpObject.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbXrecord.h"
#include "runtime/utf8.h"

namespace zr
{

namespace
{

using Records = OthersRecords;
// In the dictionary of an object: as others have it, and once it has been read and only serves as a pattern.
constexpr const wchar_t *endOfManagersKey = L"ContextDataManager", *keyOfPatterns = L"ZORV_SCALE_PATTERNS";

// By the dictionary that lists them.
std::map<ZrDbStub*, Records> recordsByList(ZrDbImpDatabase& drawing)
{
    static const ZrString ending = fromUtf8(endOfRecordType);
    std::map<ZrDbStub*, Records> records;
    drawing.forEachOf<ZrDbXrecord>([&](ZrDbStub& stub) {
        const auto* const record = stub.isErased() ? nullptr : ZrDbXrecord::cast(stub.slowObject());
        if (record && stub.owner && foreignTypeOf(*record).ends_with(ending.c_str()))
            records[stub.owner].push_back(&stub);
    });
    return records;
}

// The list lies in a dictionary of its own, and that in the one of the object.
ZrDbStub* entityWith(const ZrDbStub& list)
{
    const ZrDbStub* const manager = list.owner;
    const ZrDbStub* const dictionary = manager ? manager->owner : nullptr;
    ZrDbStub* const owner = dictionary ? dictionary->owner : nullptr;
    return owner && ZrDbEntity::cast(owner->slowObject()) ? owner : nullptr;
}

// Hatches may have another one, for single views.
bool isOfScales(ZrDbStub& list)
{
    const ZrDbObjectPointer<ZrDbDictionary> manager(list.owner);
    ZrString key;
    return manager && manager->nameAt(&list, key) == Zorv::eOk && isListOfScales(key);
}

bool isAsItCame(const ZrDbEntity& entity)
{
    return hasOriginal(entity) && !hasChanged(entity);
}

// Only for stubs known to be entities, such as those from entityWith: the cast is not checked for
// null.
const ZrDbEntity& entityOf(ZrDbStub& stub)
{
    return *ZrDbEntity::cast(stub.slowObject());
}

// An object as others have it at one scale.
struct Seen {
    ZrDbObjectId scale;
    bool isFirst;
    std::unique_ptr<ZrDbEntity> entity;
};

using ReadRecords = std::vector<std::unique_ptr<ScaleRecord>>;
// Uses the loaded objects directly. That works because recordsByList has already fetched each of
// them through slowObject.
ReadRecords readRecords(const Records& records, ObjectFinder& finder)
{
    ReadRecords read;
    for (const ZrDbStub* const each : records)
        read.push_back(
            std::make_unique<ScaleRecord>(static_cast<const ZrDbXrecord&>(*each->object), &finder));
    return read;
}

// None when it is of another kind, or no record is the first.
std::vector<Seen> seenAtScales(const ZrDbEntity& entity, const ReadRecords& read)
{
    const ScaleRecordKind* const kind = scaleRecordKindOf(entity);
    const auto first = std::ranges::find_if(read, [](const auto& each) { return each->isFirst(); });
    std::vector<Seen> all;
    for (const auto& record : read) {
        std::unique_ptr<ZrDbEntity> copy(kind ? ZrDbEntity::cast(entity.clone()) : nullptr);
        if (!copy || first == read.end())
            return {};
        kind->place(*record, **first, *copy);
        all.push_back({record->scale(), record->isFirst(), std::move(copy)});
    }
    return all;
}

constexpr double rounding = 1e-7;

// The tolerance grows with the distance from the origin: about 0.0001 at 1000.
bool areNear(const ZrGePoint3d& a, const ZrGePoint3d& b)
{
    return (a - b).length() <= rounding * (1 + a.asVector().length());
}

bool areNearNumbers(double a, double b)
{
    return std::abs(a - b) <= rounding * (1 + std::abs(a));
}

ZrDbAnnotativeObjectPE::Pose poseOf(const ZrDbEntity& entity)
{
    return ZrDbAnnotativeObjectPE::of(&entity)->poseOf(entity);
}

// The directions are made into points only to be compared by areNear.
bool runAlike(const ZrDbEntity& a, const ZrDbEntity& b)
{
    return areNear(ZrGePoint3d() + poseOf(a).way, ZrGePoint3d() + poseOf(b).way);
}

// Objects that have a direction are compared by place and direction. The others, whose direction
// is zero, are compared by all the numbers of placeOf, which must also be equally many.
bool lieAlike(const ZrDbEntity& a, const ZrDbEntity& b)
{
    if (!poseOf(a).way.isZeroLength())
        return areNear(poseOf(a).place, poseOf(b).place) && runAlike(a, b);
    const ZrDbAnnotativeObjectPE& kind = *ZrDbAnnotativeObjectPE::of(&a);
    return std::ranges::equal(kind.placeOf(a), kind.placeOf(b), areNearNumbers);
}

// Others' records name where it lay. Flat objects have no height there.
bool wasMoved(const ZrDbEntity& entity, const Records& records)
{
    if (hasOriginal(entity))
        return hasChanged(entity);
    const auto* const kind = ZrDbAnnotativeObjectPE::of(&entity);
    if (!kind || kind->poseOf(entity).way.isZeroLength())
        return false; // it isn't held at one point
    const ZrGePoint3d now = poseOf(entity).place;
    return std::ranges::none_of(records, [&](const ZrDbStub* each) {
        const ValueList list(static_cast<const ZrDbXrecord&>(*each->object).rbChain());
        for (const resbuf* item = list.get(); item; item = item->next)
            if (const double* const point = item->value.pointValue;
                zrutValueKind(item->restype) == ValueKind::Point &&
                areNear(ZrGePoint3d(point[0], point[1], now.z), now))
                return true;
        return false;
    });
}

double enlargementAt(ZrDbObjectId scale) // 0: it is none
{
    const ZrDbObjectPointer<ZrDbScale> open(scale);
    return open ? 1 / open->scale() : 0;
}

// The object's own fields must be those of its first scale, or the file means something else. References run
// the same way at all scales.
std::optional<AnnotationData> annotationIn(const ZrDbEntity& entity, const std::vector<Seen>& all)
{
    const auto first = std::ranges::find(all, true, &Seen::isFirst);
    if (first == all.end() || !lieAlike(*first->entity, entity))
        return {};
    const bool isReference = ZrDbBlockReference::cast(&entity);
    AnnotationData data{
        !isReference, annotationOf(entity).followsPaper, first->scale, enlargementAt(first->scale), {}};
    const auto placeOf = [&](const ZrDbEntity& each) {
        return ZrDbAnnotativeObjectPE::of(&entity)->placeOf(each);
    };
    for (const Seen& each : all) {
        std::vector<double> place = placeOf(*each.entity); // a leader may have more vertices there
        if (enlargementAt(each.scale) == 0 || place.size() != placeOf(entity).size() ||
            (isReference && !runAlike(*each.entity, entity)))
            return {};
        // If a scale occurs twice, its first record counts.
        if (data.indexOf(each.scale) == data.contexts.size())
            data.contexts.push_back({each.scale, std::move(place)});
    }
    return data;
}

// Others' columns may be wider at one scale than at another, in letters.
void keepWidths(const ZrDbEntity& entity, const std::vector<Seen>& all, AnnotationData& data)
{
    const auto* const text = ZrDbMText::cast(&entity);
    const auto widthOf = [](const Seen& seen) { return static_cast<const ZrDbMText&>(*seen.entity).width(); };
    const auto isAsWide = [&](const Seen& seen) {
        const double usual = text->width() * enlargementAt(seen.scale) / data.factor;
        return std::abs(widthOf(seen) - usual) <= 1e-6 * usual;
    };
    if (!text || std::ranges::all_of(all, isAsWide))
        return;
    // The search succeeds for each context, since the contexts were made from these same entries.
    for (ZrDbObjectContextData& context : data.contexts)
        context.place.push_back(widthOf(*std::ranges::find(all, context.scale, &Seen::scale)));
}

// Others tell how large it is in the model, so many times larger than here.
void reduce(ZrDbBlockReference& reference, double factor)
{
    const ZrGeScale3d factors = reference.blockScale();
    reference.setBlockScale({factors.sx / factor, factors.sy / factor, factors.sz / factor});
}

// The reference alone isn't enough: its block is marked as annotative too, and keeps the rest of
// its annotation data.
void markBlock(const ZrDbBlockReference& reference)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(reference.blockTableRecord(), ZrDb::kForWrite);
    if (!block)
        return;
    AnnotationData data = annotationOf(*block);
    data.isAnnotative = true;
    setAnnotation(*block, std::move(data));
}

// Opens the entity even on a locked layer, stores the data, and then corrects the sizes that
// depend on the factor.
void take(ZrDbStub& stub, AnnotationData data)
{
    ZrDbEntity* entity = nullptr;
    if (zrdbForceOpenObjectOnLockedLayer(entity, &stub) != Zorv::eOk)
        return;
    auto* const reference = ZrDbBlockReference::cast(entity);
    auto* const leader = ZrDbMLeader::cast(entity);
    // Both must be read before setAnnotation, which replaces the factor they are based on.
    const double enlargement = data.factor / entity->imp()->annotationFactor(),
                 sizeOfLeader = leader ? leader->size() : 0;
    setAnnotation(*entity, std::move(data));
    if (reference) {
        reduce(*reference, enlargement);
        markBlock(*reference);
    }
    if (leader) {
        ZrMLeaderLook look = leader->look();
        // Keeps the leader as large as it was: a size of 100 at a new factor of 50 becomes a scale
        // of 2.
        look.scale = sizeOfLeader / entity->imp()->annotationFactor();
        leader->setLook(look);
    }
    entity->close();
}

// With the dictionaries that hold nothing else.
void drop(ZrDbImpDatabase& drawing, ZrDbStub* gone)
{
    ZrDbStub* const owner = gone->owner;
    bool wasLast = false;
    if (const ZrDbObjectPointer<ZrDbDictionary> dictionary(owner, ZrDb::kForWrite); dictionary) {
        dictionary->remove(gone);
        wasLast = dictionary->numEntries() == 0;
    } else if (!ZrDbObjectId(owner).isErased()) { // it is the object's own dictionary
        ZrDbImpObject& object = *owner->slowObject()->imp();
        object.needExtras().extensionDictionary = {};
        object.dropEmptyExtras();
    }
    // Comes after the owner has let go of it, so that no entry is left pointing to a discarded
    // object.
    drawing.discard(gone);
    if (wasLast)
        drop(drawing, owner);
}

void drop(ZrDbImpDatabase& drawing, const Records& records)
{
    for (ZrDbStub* const each : records)
        drop(drawing, each);
}

// Attributes go where their reference goes, and grow with it. Null: it has no scales, or this is none.
const ZrDbBlockReference* annotativeReferenceOf(const ZrDbEntity& entity)
{
    ZrDbStub* const owner = ZrDbAttribute::cast(&entity) ? entity.ownerId() : ZrDbObjectId();
    return owner && owner->has(ZrDbStubFlag::HasScales) ? ZrDbBlockReference::cast(owner->slowObject())
                                                        : nullptr;
}

// Others can also move them at one scale alone.
bool followsAtAllScales(const ZrDbEntity& attribute, const ZrDbBlockReference& reference,
                        const std::vector<Seen>& all)
{
    const AnnotationData& data = annotationOf(reference);
    const ZrGeVector3d beside = poseOf(attribute).place - reference.position();
    return std::ranges::all_of(all, [&](const Seen& seen) {
        const std::size_t scale = data.indexOf(seen.scale);
        if (scale == data.contexts.size())
            return false;
        const std::vector<double>& place = data.contexts[scale].place;
        return areNear(ZrGePoint3d(place[0], place[1], place[2]) +
                           beside * (enlargementAt(seen.scale) / data.factor),
                       poseOf(*seen.entity).place);
    });
}

bool isWrittenAnew(ZrDbStub& stub) // without what it came with
{
    const ScaleRecordKind* const kind = scaleRecordKindOf(entityOf(stub));
    return kind && kind->write;
}

// Renames the manager within the object's dictionary. The new key lacks the ending that
// othersPlacesOf looks for, so these records aren't taken for unread ones again, while
// managerWithViews can still find them.
void keepAsPatterns(const ZrDbEntity& entity)
{
    const ZrDbObjectId manager = othersPlacesOf(entity);
    const ZrDbObjectPointer<ZrDbDictionary> own(entity.extensionDictionary(), ZrDb::kForWrite);
    ZrString key;
    if (own && own->nameAt(manager, key) == Zorv::eOk)
        own->setName(key, keyOfPatterns);
}

// Of the pattern, which grows from there.
bool takeOrigin(ZrDbStub& stub, const ReadRecords& records)
{
    ZrDbHatch* hatch = nullptr;
    if (zrdbForceOpenObjectOnLockedLayer(hatch, &stub) != Zorv::eOk)
        return false;
    const std::optional<ZrGePoint2d> origin = originOfPatterns(*hatch, records);
    if (origin)
        hatch->setOriginPoint(origin->x, origin->y);
    hatch->close();
    return origin.has_value();
}

// Partly is for attributes whose reference is annotative but which have a place of their own at
// some scale.
enum class Understood { All, Partly, Nothing };

// The order matters for hatches: the origin is set only once the places have been understood, and
// without an origin nothing is taken.
Understood takePlaces(ZrDbStub& stub, const Records& records, ObjectFinder& finder)
{
    const ZrDbEntity& entity = entityOf(stub);
    const ReadRecords read = readRecords(records, finder);
    const std::vector<Seen> seen = seenAtScales(entity, read);
    std::optional<AnnotationData> data = seen.empty() ? std::nullopt : annotationIn(entity, seen);
    if (!data || (ZrDbHatch::cast(&entity) && !takeOrigin(stub, read)))
        return Understood::Nothing;
    // Such an attribute gets no data of its own, as its places follow from the reference.
    if (const ZrDbBlockReference* const reference = annotativeReferenceOf(entity))
        return followsAtAllScales(entity, *reference, seen) ? Understood::All : Understood::Partly;
    keepWidths(entity, seen, *data);
    take(stub, std::move(*data));
    return Understood::All;
}

template <class Read> void forEachWithRecords(ZrDbImpDatabase& drawing, const Read& read)
{
    // References come in the first pass, so that they have their scales when annotativeReferenceOf
    // asks for them in the second. The records are collected anew for each pass, since the first
    // may have dropped some.
    for (const bool areAttributes : {false, true}) // which may follow their references
        for (const auto& [list, records] : recordsByList(drawing))
            if (ZrDbStub* const stub = isOfScales(*list) ? entityWith(*list) : nullptr;
                stub && (ZrDbAttribute::cast(stub->slowObject()) != nullptr) == areAttributes)
                read(*stub, records);
}

} // namespace

// Returns how many objects have more than one record and weren't fully understood. An attribute
// understood in part is counted, yet its records are dropped or set aside like the others.
int readPlacesAtScales(ZrDbImpDatabase& drawing, ObjectFinder& finder, Writer writer)
{
    int unread = 0;
    forEachWithRecords(drawing, [&](ZrDbStub& stub, const Records& records) {
        // The drawing already holds this program's own data for it, which must not be overwritten
        // by what the records say.
        const bool isKnown = writer == Writer::ThisProgram && stub.has(ZrDbStubFlag::HasScales);
        if (isKnown && ZrDbHatch::cast(stub.slowObject()))
            takeOrigin(stub, readRecords(records, finder)); // unchanged ones are written without theirs
        const Understood understood = isKnown ? Understood::All : takePlaces(stub, records, finder);
        unread += understood != Understood::All && records.size() > 1;
        if (understood != Understood::Nothing)
            isWrittenAnew(stub) ? drop(drawing, records) : keepAsPatterns(entityOf(stub));
    });
    return unread;
}

std::map<ZrDbStub*, OthersRecords> othersRecords(ZrDbImpDatabase& drawing)
{
    std::map<ZrDbStub*, OthersRecords> all;
    for (const auto& [list, records] : recordsByList(drawing))
        if (ZrDbStub* const stub = isOfScales(*list) ? entityWith(*list) : nullptr)
            all[stub] = records;
    return all;
}

// Only the end of the key is compared, so it may have anything in front. Null if the object has no
// dictionary, has no such entry, or had it renamed by keepAsPatterns.
ZrDbObjectId othersPlacesOf(const ZrDbObject& object)
{
    const ZrDbObjectPointer<ZrDbDictionary> own(object.extensionDictionary());
    if (own)
        for (ZrDbDictionaryIterator entries(own); !entries.done(); entries.next())
            if (ZrString(entries.name()).ends_with(endOfManagersKey))
                return entries.objectId();
    return {};
}

bool isListOfScales(const ZrString& key)
{
    return key.ends_with(L"ANNOTATIONSCALES");
}

// Only for entities that are as they came and whose manager was set aside as a pattern. One list
// that isn't of scales is enough to return the manager.
ZrDbObjectId managerWithViews(const ZrDbEntity& entity)
{
    const ZrDbObjectPointer<ZrDbDictionary> own(entity.extensionDictionary());
    ZrDbObjectId id;
    if (!own || own->getAt(keyOfPatterns, id) != Zorv::eOk || !isAsItCame(entity))
        return {};
    if (const ZrDbObjectPointer<ZrDbDictionary> manager(id); manager)
        for (ZrDbDictionaryIterator lists(manager); !lists.done(); lists.next())
            if (!isListOfScales(lists.name()))
                return id;
    return {};
}

// Decides for each list, and adds the list, its manager and its records to leftOut together. The
// result counts only what is lost to objects that still exist.
LostPlaces leaveOutOldPlaces(ZrDbImpDatabase& drawing, std::set<const ZrDbStub*>& leftOut)
{
    LostPlaces lost;
    const bool isForOthers = namesOfSender(drawing).has_value();
    for (const auto& [list, records] : recordsByList(drawing)) {
        ZrDbStub* const stub = entityWith(*list);
        if (!stub)
            continue;
        const ZrDbEntity& entity = entityOf(*stub);
        const bool hasScales = stub->has(ZrDbStubFlag::HasScales), isOfViews = !isOfScales(*list);
        // A list of views stays if the file is for others and the entity is unchanged. A list of
        // scales stays if it was never understood and the entity hasn't moved, for then it still
        // holds true.
        if (isOfViews ? isForOthers && isAsItCame(entity)
                      : !hasScales && !othersPlacesOf(entity).isNull() && !wasMoved(entity, records))
            continue;
        if (!ZrDbObjectId(stub).isEffectivelyErased()) {
            lost.inViews += isOfViews;
            // Lists that were understood cost nothing, as the places live on in the annotation
            // data. A moved object with three unread records counts as one loss, a single record
            // as none.
            lost.atScales +=
                !isOfViews && !hasScales && records.size() > 1 && !othersPlacesOf(entity).isNull();
        }
        leftOut.insert({list, list->owner});
        leftOut.insert(records.begin(), records.end());
    }
    return lost;
}

} // namespace zr

// Does nothing for drawings without a sender. Objects that have scales already, or whose manager
// was renamed, are passed over, so a second call doesn't take the same places again. Unlike
// readPlacesAtScales it drops no records but sets all that were understood aside as patterns.
void zrdbTakeScalesOfOthers(ZrDbDatabase& drawing)
{
    if (!zr::namesOfSender(*drawing.imp()))
        return;
    zr::takeMarksOfSheets(drawing);
    const std::unique_ptr<zr::ObjectFinder> finder = zr::finderIn(drawing);
    zr::forEachWithRecords(*drawing.imp(), [&](ZrDbStub& stub, const zr::Records& records) {
        if (!stub.has(ZrDbStubFlag::HasScales) && !zr::othersPlacesOf(zr::entityOf(stub)).isNull() &&
            zr::takePlaces(stub, records, *finder) != zr::Understood::Nothing)
            zr::keepAsPatterns(zr::entityOf(stub));
    });
}
