#include "database/exchange/places_at_scales.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <vector>

#include "database/annotative/annotation_data.h"
#include "database/classic_lists.h"
#include "database/exchange/foreign_objects.h"
#include "database/exchange/scale_records.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpObject.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbXrecord.h"
#include "runtime/utf8.h"

namespace zr
{

namespace
{

using Records = std::vector<ZrDbStub*>; // one for each scale
constexpr const wchar_t* endOfManagersKey = L"ContextDataManager";

// By the dictionary that lists them.
std::map<ZrDbStub*, Records> recordsByList(ZrDbImpDatabase& drawing)
{
    static const ZrString ending = fromUtf8(endOfRecordType);
    std::map<ZrDbStub*, Records> records;
    drawing.stubs().forEach([&](ZrDbStub& stub) {
        const bool isRecord = !stub.isErased() && ZrDbObjectId(&stub).objectClass() == ZrDbXrecord::desc();
        const auto* const record = isRecord ? ZrDbXrecord::cast(stub.slowObject()) : nullptr;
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

// None when it is of another kind, or one can't be read.
std::vector<Seen> seenAtScales(const ZrDbEntity& entity, const Records& records)
{
    std::vector<Seen> all;
    const ScaleRecordKind* const kind = scaleRecordKindOf(entity);
    for (const ZrDbStub* const each : records) {
        const ScaleRecord record(static_cast<const ZrDbXrecord&>(*each->object));
        std::unique_ptr<ZrDbEntity> copy(kind ? ZrDbEntity::cast(entity.clone()) : nullptr);
        if (!copy)
            return {};
        kind->place(record, *copy);
        all.push_back({record.scale(), record.isFirst(), std::move(copy)});
    }
    return all;
}

bool areNear(const ZrGePoint3d& a, const ZrGePoint3d& b)
{
    constexpr double rounding = 1e-7;
    return (a - b).length() <= rounding * (1 + a.asVector().length());
}

bool runAlike(const ZrDbEntity& a, const ZrDbEntity& b)
{
    const auto wayOf = [](const ZrDbEntity& entity) {
        return ZrGePoint3d() + ZrDbAnnotativeObjectPE::of(&entity)->poseOf(entity).way;
    };
    return areNear(wayOf(a), wayOf(b));
}

bool lieAlike(const ZrDbEntity& a, const ZrDbEntity& b)
{
    const auto placeOf = [](const ZrDbEntity& entity) {
        return ZrDbAnnotativeObjectPE::of(&entity)->poseOf(entity).place;
    };
    return areNear(placeOf(a), placeOf(b)) && runAlike(a, b);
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
    for (const Seen& each : all) {
        if (enlargementAt(each.scale) == 0 || (isReference && !runAlike(*each.entity, entity)))
            return {};
        if (data.indexOf(each.scale) == data.contexts.size())
            data.contexts.push_back({each.scale, ZrDbAnnotativeObjectPE::of(&entity)->placeOf(*each.entity)});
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
    for (ZrDbObjectContextData& context : data.contexts)
        context.place.push_back(widthOf(*std::ranges::find(all, context.scale, &Seen::scale)));
}

void take(ZrDbStub& stub, AnnotationData data)
{
    ZrDbEntity* entity = nullptr;
    if (zrdbForceOpenObjectOnLockedLayer(entity, &stub) != Zorv::eOk)
        return;
    const double before = entity->imp()->annotationFactor(), now = data.factor;
    setAnnotation(*entity, std::move(data));
    if (auto* const reference = ZrDbBlockReference::cast(entity)) { // others tell its size in the model
        const ZrGeScale3d factors = reference->blockScale();
        reference->setBlockScale(
            {factors.sx * before / now, factors.sy * before / now, factors.sz * before / now});
        if (const ZrDbObjectPointer<ZrDbBlockTableRecord> block(reference->blockTableRecord(),
                                                                ZrDb::kForWrite);
            block && !annotationOf(*block).isAnnotative) {
            AnnotationData ofBlock = annotationOf(*block);
            ofBlock.isAnnotative = true;
            setAnnotation(*block, std::move(ofBlock));
        }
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
    const auto placeOf = [](const ZrDbEntity& entity) {
        return ZrDbAnnotativeObjectPE::of(&entity)->poseOf(entity).place;
    };
    const ZrGeVector3d beside = placeOf(attribute) - reference.position();
    return std::ranges::all_of(all, [&](const Seen& seen) {
        const std::size_t scale = data.indexOf(seen.scale);
        if (scale == data.contexts.size())
            return false;
        const std::vector<double>& place = data.contexts[scale].place;
        return areNear(ZrGePoint3d(place[0], place[1], place[2]) +
                           beside * (enlargementAt(seen.scale) / data.factor),
                       placeOf(*seen.entity));
    });
}

enum class Understood { All, Partly, Nothing };

Understood takePlaces(ZrDbStub& stub, const Records& records)
{
    const ZrDbEntity& entity = entityOf(stub);
    const std::vector<Seen> seen = seenAtScales(entity, records);
    std::optional<AnnotationData> data = seen.empty() ? std::nullopt : annotationIn(entity, seen);
    if (!data)
        return Understood::Nothing;
    if (const ZrDbBlockReference* const reference = annotativeReferenceOf(entity))
        return followsAtAllScales(entity, *reference, seen) ? Understood::All : Understood::Partly;
    keepWidths(entity, seen, *data);
    take(stub, std::move(*data));
    return Understood::All;
}

} // namespace

int readPlacesAtScales(ZrDbImpDatabase& drawing)
{
    int unread = 0;
    const auto readAll = [&](bool areAttributes) {
        for (const auto& [list, records] : recordsByList(drawing)) {
            ZrDbStub* const stub = entityWith(*list);
            if (!stub || (ZrDbAttribute::cast(stub->slowObject()) != nullptr) != areAttributes)
                continue;
            const Understood understood = takePlaces(*stub, records);
            unread += understood != Understood::All && records.size() > 1;
            if (understood != Understood::Nothing)
                drop(drawing, records);
        }
    };
    readAll(false);
    readAll(true); // which may follow their references
    return unread;
}

void dropPlacesAtScales(ZrDbImpDatabase& drawing)
{
    for (const auto& [list, records] : recordsByList(drawing))
        if (ZrDbStub* const stub = entityWith(*list);
            stub && (stub->has(ZrDbStubFlag::HasScales) || annotativeReferenceOf(entityOf(*stub))))
            drop(drawing, records);
}

ZrDbObjectId othersPlacesOf(const ZrDbObject& object)
{
    const ZrDbObjectPointer<ZrDbDictionary> own(object.extensionDictionary());
    if (own)
        for (ZrDbDictionaryIterator entries(own); !entries.done(); entries.next())
            if (ZrString(entries.name()).ends_with(endOfManagersKey))
                return entries.objectId();
    return {};
}

void leaveOutOldPlaces(ZrDbImpDatabase& drawing, std::set<const ZrDbStub*>& leftOut)
{
    for (const auto& [list, records] : recordsByList(drawing)) {
        ZrDbStub* const stub = entityWith(*list);
        const std::vector<Seen> seen = stub ? seenAtScales(entityOf(*stub), records) : std::vector<Seen>();
        const auto isThere = [&](const Seen& each) { return lieAlike(*each.entity, entityOf(*stub)); };
        if (!stub ||
            (!stub->has(ZrDbStubFlag::HasScales) && (seen.empty() || std::ranges::any_of(seen, isThere))))
            continue;
        leftOut.insert({list, list->owner});
        leftOut.insert(records.begin(), records.end());
    }
}

} // namespace zr
