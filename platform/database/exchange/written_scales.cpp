/*
 * Writes the records that tell other programs how an annotative entity looks at its scales, and
 * the chain of dictionaries that leads to them. The constructor chooses the entities and reserves
 * their handles, so that dictionaryFor() and writeEntry() can link the owners before
 * writeObjects() writes what they point to. A record comes from the writer of the entity's kind
 * or, where that has none, from a changed record that came with the drawing. Attributes have
 * chains of their own but are written along with their block reference.
 */
#include "database/exchange/written_scales.h"

#include "database/annotative/annotation_data.h"
#include "database/exchange/foreign_objects.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbHandle.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbXrecord.h"
#include "runtime/utf8.h"

namespace zr
{

namespace
{

constexpr int ownedCode = 360;

void beginDictionary(GroupWriter& out, std::uint64_t handle, std::uint64_t owner)
{
    out.text(0, "DICTIONARY");
    out.handle(5, handle);
    out.handle(330, owner);
    out.text(100, "ZrDbDictionary");
    out.integer(280, 1); // its entries are copied with the object
    out.integer(281, 1);
}

void writeEntryOf(GroupWriter& out, std::string_view key, std::uint64_t handle)
{
    out.text(3, key);
    out.handle(ownedCode, handle);
}

void writeManager(GroupWriter& out, std::uint64_t handle)
{
    writeEntryOf(out, out.names()->theirs(100, "ZrDbContextDataManager"), handle);
}

// Such attributes are added with their reference, and taking them up by themselves too would
// reserve handles twice. For other entities the owner stays empty, so the answer is no.
bool isOfReferenceWithScales(const ZrDbEntity& entity)
{
    const ZrDbStub* const owner = ZrDbAttribute::cast(&entity) ? entity.ownerId() : ZrDbObjectId();
    return owner && owner->has(ZrDbStubFlag::HasScales);
}

} // namespace

// Falls back twice: an entity without records takes those of another one of exactly its class, and
// if none is for the scale, the first of them serves. So whether it gives null doesn't depend on
// the scale.
const ZrDbXrecord* ScalePatterns::find(const ZrDbEntity& entity, ZrDbObjectId scale) const
{
    auto found = m_records.find(entity.objectId());
    if (found == m_records.end())
        found = std::ranges::find_if(m_records, [&](const auto& each) {
            return ZrDbObjectId(each.first).objectClass() == entity.isA();
        });
    if (found == m_records.end())
        return nullptr;
    const auto recordOf = [](ZrDbStub* stub) { return ZrDbXrecord::cast(stub->slowObject()); };
    const OthersRecords& records = found->second;
    const auto same = std::ranges::find_if(
        records, [&](ZrDbStub* each) { return ScaleRecord(*recordOf(each)).scale() == scale; });
    return recordOf(same == records.end() ? records.front() : *same);
}

WrittenScales::WrittenScales(ZrDbImpDatabase& drawing, const ScalePatterns& patterns,
                             std::uint64_t firstHandle)
    : m_patterns(patterns), m_firstHandle(firstHandle)
{
    ZrDbObjectIdArray annotative;
    zrdbGetAnnotativeEntities(drawing.database(), annotative);
    for (ZrDbStub* const stub : annotative) {
        const auto* const entity = ZrDbEntity::cast(stub->slowObject());
        const ScaleRecordKind* const kind = entity ? scaleRecordKindOf(*entity) : nullptr;
        // A kind without a writer needs a pattern, and writeRecord() relies on this check when it
        // uses what find() gives.
        if (!kind || isOfReferenceWithScales(*entity) || ZrDbObjectId(stub).isEffectivelyErased() ||
            (!kind->write && !patterns.find(*entity)))
            continue;
        const std::size_t scales = annotationOf(*entity).contexts.size();
        m_entities.push_back(stub);
        add(*entity, scales);
        // Attributes count with the scales of their reference, because writeScales() writes a
        // record of theirs for each of these.
        if (const auto* const reference = ZrDbBlockReference::cast(entity))
            for (int i = 0; i < reference->numAttributes(); ++i)
                add(*reference->attributeAt(i), scales);
    }
}

// Reserves three dictionaries and the records, even if the object has an extension dictionary
// already. From 500 on, one with 2 scales takes 500 to 504, and the next begins at 505.
void WrittenScales::add(const ZrDbEntity& entity, std::size_t scales)
{
    constexpr std::size_t dictionaries = 3;
    ZrDbStub* const stub = entity.objectId();
    m_objects[stub] = {stub, m_firstHandle + m_handleCount, scales, !entity.extensionDictionary().isErased()};
    m_handleCount += dictionaries + scales;
}

// Kinds without a type of their own are left out, and many objects of one kind give a single
// entry.
std::set<const ScaleRecordKind*> WrittenScales::kinds() const
{
    std::set<const ScaleRecordKind*> kinds;
    for (const auto& [stub, object] : m_objects)
        if (const ScaleRecordKind* const kind =
                scaleRecordKindOf(*ZrDbEntity::cast(object.stub->slowObject()));
            kind->type)
            kinds.insert(kind);
    return kinds;
}

const WrittenScales::Object* WrittenScales::find(const ZrDbStub* stub) const
{
    const auto found = m_objects.find(stub);
    return found == m_objects.end() ? nullptr : &found->second;
}

// Gives 0 where the drawing has an extension dictionary for the object, as writeEntry() then adds
// the manager to that one. The two conditions have to stay opposites, or the manager would be
// listed twice or not at all.
std::uint64_t WrittenScales::dictionaryFor(const ZrDbObject& object) const
{
    const Object* const found = find(object.objectId());
    return found && !found->hasDictionary ? found->dictionary() : 0;
}

void WrittenScales::writeEntry(GroupWriter& out, const ZrDbDictionary& dictionary) const
{
    if (const Object* const owner = find(dictionary.ownerId()); owner && owner->hasDictionary)
        writeManager(out, owner->manager());
}

void WrittenScales::writeObjects(FieldWriter& f) const
{
    for (ZrDbStub* const stub : m_entities)
        writeScales(f, *ZrDbEntity::cast(stub->slowObject()));
}

// The extension dictionary holds the manager, this the list, and this the records, each naming the
// one before as its owner. With 2 scales the list has the keys *A1 and *A2.
void WrittenScales::writeDictionaries(GroupWriter& out, const Object& object) const
{
    std::uint64_t owner = object.dictionary();
    if (object.hasDictionary) {
        owner = object.stub->slowObject()->extensionDictionary().handle().value();
    } else {
        beginDictionary(out, owner, object.stub->handle);
        writeManager(out, object.manager());
    }
    beginDictionary(out, object.manager(), owner);
    writeEntryOf(out, out.names()->theirs(0, "ZRDB_ANNOTATIONSCALES"), object.list());
    beginDictionary(out, object.list(), object.manager());
    for (std::size_t i = 0; i < object.scales; ++i)
        writeEntryOf(out, "*A" + std::to_string(i + 1), object.record(i));
}

void WrittenScales::writeScales(FieldWriter& f, const ZrDbEntity& entity) const
{
    const AnnotationData& data = annotationOf(entity);
    const auto* const reference = ZrDbBlockReference::cast(&entity);
    const int attributes = reference ? reference->numAttributes() : 0;
    writeDictionaries(f.out, *find(entity.objectId()));
    for (int i = 0; i < attributes; ++i)
        writeDictionaries(f.out, *find(reference->attributeAt(i)->objectId()));
    for (Scale scale{0, {}}; scale.index < data.contexts.size(); ++scale.index) {
        scale.id = data.contexts[scale.index].scale;
        // At the scale shown the entity itself is right already, so no copy is made.
        const std::unique_ptr<ZrDbEntity> copy =
            scale.id == data.shown ? nullptr : zrdbCopyAtScale(entity, scale.id);
        const ZrDbEntity& seen = copy ? *copy : entity;
        writeRecord(f, entity, scale, seen);
        // One index serves both references, so the copy has to keep the attributes in the same
        // order.
        for (int i = 0; i < attributes; ++i)
            writeRecord(f, *reference->attributeAt(i), scale,
                        *static_cast<const ZrDbBlockReference&>(seen).attributeAt(i));
    }
}

void WrittenScales::writeHead(GroupWriter& out, std::string_view type, const ZrDbEntity& entity,
                              const Scale& scale) const
{
    const Object& object = *find(entity.objectId());
    out.text(0, type);
    out.handle(5, object.record(scale.index));
    out.handle(330, object.list());
}

void WrittenScales::writeRecord(FieldWriter& f, const ZrDbEntity& entity, const Scale& scale,
                                const ZrDbEntity& shown) const
{
    constexpr int version = 4;
    const ScaleRecordKind& kind = *scaleRecordKindOf(entity);
    if (!kind.write) {
        // The pattern may belong to another entity or scale, so its contents are changed to fit
        // this one, and writeHead() gives it the new handle and owner.
        const std::unique_ptr<ZrDbXrecord> record =
            changedRecord(*m_patterns.find(entity, scale.id), kind, {entity, shown, scale.id, f.pictures});
        writeHead(f.out, toUtf8(foreignTypeOf(*record)), entity, scale);
        return writeForeignObject(f, *record);
    }
    writeHead(f.out, kind.type, entity, scale);
    f.out.text(100, "ZrDbObjectContextData");
    f.put(ScaleCode::Version, version);
    // Compares addresses: true for the scale shown, at whatever index it stands, and false for
    // copies. Passing a copy for that scale would lose the mark.
    f.put(ScaleCode::IsFirst, &shown == &entity);
    f.out.text(100, "ZrDbAnnotScaleObjectContextData");
    f.put(ScaleCode::Scale, scale.id);
    kind.write(f, shown);
}

} // namespace zr
