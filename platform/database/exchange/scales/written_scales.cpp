/*
 * Plans and writes what a file for others needs to show objects at their scales: from an object's
 * dictionary a manager, from there a list, and in it one record for each scale; for views a record
 * of their scale. The constructor chooses the objects and reserves the handles, so that these are
 * known before anything is written. writeObjects then follows that plan. The drawing must not
 * change in between, as the scales are counted again while writing. ScalePatterns finds records
 * that came with files, for kinds that can't be written without one.
 */
#include "database/exchange/scales/written_scales.h"

#include <algorithm>

#include "database/annotative/annotation_data.h"
#include "database/dimensions/dimension_data.h"
#include "database/exchange/others/foreign_objects.h"
#include "database/exchange/scales/scales_of_views.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbXrecord.h"
#include "runtime/utf8.h"

namespace zr
{

namespace
{

// Such attributes are written together with their reference and would otherwise come twice.
bool isOfReferenceWithScales(const ZrDbEntity& entity)
{
    const ZrDbStub* const owner = ZrDbAttribute::cast(&entity) ? entity.ownerId() : ZrDbObjectId();
    return owner && owner->has(ZrDbStubFlag::HasScales);
}

bool hasViewAtAnotherScale(const ZrDbDatabase& drawing) // than the model
{
    constexpr int ofSheetItself = 1;
    return std::ranges::any_of(drawing.getViewportArray(), [&](ZrDbObjectId id) {
        const ZrDbObjectPointer<ZrDbViewport> view(id);
        return view && view->number() != ofSheetItself && !view->annotationScale().isErased() &&
               view->annotationScale() != drawing.cannoscaleId();
    });
}

} // namespace

// Looks first at the object's own records, then at those of the first object found with exactly
// the same class. Either must suit the kind, where it asks for that, with each of its records.
// Among them the one of the same scale is preferred, else the first is taken, so the caller can't
// rely on the scale of the answer. Null: there is no pattern.
const ZrDbXrecord* ScalePatterns::find(const ZrDbEntity& entity, ZrDbObjectId scale) const
{
    const auto recordOf = [](ZrDbStub* stub) { return ZrDbXrecord::cast(stub->slowObject()); };
    const auto suits = [&](const auto& found) {
        const auto* const kind = scaleRecordKindOf(entity);
        return found != m_records.end() &&
               (!kind || !kind->suits || std::ranges::all_of(found->second, [&](ZrDbStub* each) {
                   return kind->suits(*recordOf(each), entity);
               }));
    };
    auto found = m_records.find(entity.objectId());
    if (!suits(found))
        found = std::ranges::find_if(m_records, [&](const auto& each) {
            return ZrDbObjectId(each.first).objectClass() == entity.isA();
        });
    if (!suits(found))
        return nullptr;
    const OthersRecords& records = found->second;
    const auto same = std::ranges::find_if(
        records, [&](ZrDbStub* each) { return ScaleRecord(*recordOf(each)).scale() == scale; });
    return recordOf(same == records.end() ? records.front() : *same);
}

bool ScalePatterns::hasPictureAt(const ZrDbDimension& dimension, ZrDbObjectId scale) const
{
    // With records of its own the dimension is its own pattern, and find doesn't go on to another
    // dimension.
    if (!hasPictureInPlace(dimension) || !m_records.contains(dimension.objectId()))
        return false;
    const ScaleRecord shown(*find(dimension, annotationOf(dimension).shown));
    // find may answer a record of another scale, so the scale is compared again. The record of the
    // shown scale must also still name the present block of the dimension; otherwise the pictures
    // in these records are no longer its own.
    return ScaleRecord(*find(dimension, scale)).scale() == scale &&
           shown.text(ScaleCode::Picture) == ZrDbSymbolUtilities::getSymbolName(dimension.dimBlockId());
}

WrittenScales::WrittenScales(ZrDbImpDatabase& drawing, const ScalePatterns& patterns,
                             const ProgramNames& names, std::string_view release, std::uint64_t firstHandle)
    : m_patterns(patterns), m_release(release), m_keyOfManagers(names.theirs(100, "ZrDbContextDataManager")),
      m_attachments(firstHandle)
{
    ZrDbObjectIdArray annotative;
    zrdbGetAnnotativeEntities(drawing.database(), annotative);
    for (ZrDbStub* const stub : annotative) {
        const auto* const entity = ZrDbEntity::cast(stub->slowObject());
        const ScaleRecordKind* const kind = entity ? scaleRecordKindOf(*entity) : nullptr;
        if (!entity || isOfReferenceWithScales(*entity) || ZrDbObjectId(stub).isEffectivelyErased())
            continue;
        const std::size_t scales = annotationOf(*entity).contexts.size();
        // Only objects with more than one scale are counted, here and among those that lose them.
        m_withScales += scales > 1;
        if (!kind || (!kind->write && !patterns.find(*entity))) {
            m_withoutScales += scales > 1;
            continue;
        }
        m_entities.push_back(stub);
        add(*entity, scales);
        // Attributes were passed over above and get their handles here, with as many scales as
        // their reference.
        if (const auto* const reference = ZrDbBlockReference::cast(entity))
            for (int i = 0; i < reference->numAttributes(); ++i)
                add(*reference->attributeAt(i), scales);
    }
    // Has to come after the loop, as it may need the full count in m_withScales.
    addViews(*drawing.database());
}

// Beside the manager's own handle it reserves one for the list and one for each record: with 3
// scales, 4 further ones. A manager that the drawing has already is entered under its old handle.
void WrittenScales::add(const ZrDbEntity& entity, std::size_t scales)
{
    m_managers[entity.objectId()] = m_attachments.add(entity.objectId(), m_keyOfManagers, 1 + scales,
                                                      managerWithViews(entity).handle().value());
}

// One that lists more than scales stays what it was for its other lists.
std::uint64_t WrittenScales::managerOf(const ZrDbEntity& entity) const
{
    const std::uint64_t known = managerWithViews(entity).handle().value();
    return known ? known : m_managers.at(entity.objectId());
}

// New ones: others have theirs already.
void WrittenScales::addViews(const ZrDbDatabase& drawing)
{
    const ZrDbObjectIdArray views = drawing.getViewportArray();
    std::string key;
    // The letters before the end of the key are learned from the first view that has such a
    // record, and new records then use the same key.
    for (const ZrDbObjectId id : views)
        if (const ZrDbObjectPointer<ZrDbViewport> view(id); view && key.empty())
            key = toUtf8(keyOfOthersScale(*view));
    // Objects with several scales then all count as without them, even those whose records are
    // written.
    if (key.empty() && hasViewAtAnotherScale(drawing)) // nobody knows how to tell them
        m_withoutScales = m_withScales;
    for (const ZrDbObjectId id : views)
        if (const ZrDbObjectPointer<ZrDbViewport> view(id);
            view && !key.empty() && !view->annotationScale().isErased() && keyOfOthersScale(*view).empty())
            m_views.emplace_back(id, m_attachments.add(id, key, 0));
}

// Kinds without a type are left out: their records take the type of a pattern.
std::set<const ScaleRecordKind*> WrittenScales::kinds() const
{
    std::set<const ScaleRecordKind*> kinds;
    for (const auto& [stub, manager] : m_managers)
        if (const ScaleRecordKind* const kind = scaleRecordKindOf(*ZrDbEntity::cast(stub->slowObject()));
            kind->type)
            kinds.insert(kind);
    return kinds;
}

void WrittenScales::writeObjects(FieldWriter& f) const
{
    for (ZrDbStub* const stub : m_entities)
        writeScales(f, *ZrDbEntity::cast(stub->slowObject()));
    for (const auto& [stub, record] : m_views) {
        const auto& view = *ZrDbViewport::cast(stub->slowObject());
        // Answers the handle in both cases, but writes only a dictionary that was made here.
        const std::uint64_t dictionary = m_attachments.writeDictionary(f.out, view);
        f.out.text(0, "XRECORD");
        f.out.handle(5, record);
        f.out.handle(330, dictionary);
        f.out.text(100, "ZrDbXrecord");
        f.put(280, 1);
        f.put(ScaleCode::Scale, view.annotationScale());
    }
}

void WrittenScales::writeDictionaries(GroupWriter& out, const ZrDbEntity& entity, std::size_t scales) const
{
    // The object's dictionary is written while the arguments are worked out, so it is complete
    // before the groups of the manager begin.
    beginDictionary(out, managerOf(entity), m_attachments.writeDictionary(out, entity));
    writeEntry(out, out.names()->theirs(0, "ZRDB_ANNOTATIONSCALES"), listOf(entity));
    // A manager from the drawing is written anew under its old handle, so its other lists have to
    // be named again or they would be lost to it.
    if (const ZrDbObjectPointer<ZrDbDictionary> known(managerWithViews(entity)); known)
        for (ZrDbDictionaryIterator lists(known); !lists.done(); lists.next())
            if (!isListOfScales(lists.name()))
                writeEntry(out, toUtf8(lists.name()), lists.objectId().handle().value());
    beginDictionary(out, listOf(entity), managerOf(entity));
    // The names count from 1, the records from 0: record 0 is "*A1".
    for (std::size_t i = 0; i < scales; ++i)
        writeEntry(out, "*A" + std::to_string(i + 1), recordOf(entity, i));
}

void WrittenScales::writeScales(FieldWriter& f, const ZrDbEntity& entity) const
{
    const AnnotationData& data = annotationOf(entity);
    const auto* const reference = ZrDbBlockReference::cast(&entity);
    const int attributes = reference ? reference->numAttributes() : 0;
    writeDictionaries(f.out, entity, data.contexts.size());
    for (int i = 0; i < attributes; ++i)
        writeDictionaries(f.out, *reference->attributeAt(i), data.contexts.size());
    for (Scale scale{0, {}}; scale.index < data.contexts.size(); ++scale.index) {
        scale.id = data.contexts[scale.index].scale;
        // At the scale that is shown the object stands for itself, which later marks its record as
        // the first. For the others a copy is made, which lives until its attributes are written
        // too; they are matched with the originals by index.
        const std::unique_ptr<ZrDbEntity> copy =
            scale.id == data.shown ? nullptr : zrdbCopyAtScale(entity, scale.id);
        const ZrDbEntity& seen = copy ? *copy : entity;
        writeRecord(f, entity, scale, seen);
        for (int i = 0; i < attributes; ++i)
            writeRecord(f, *reference->attributeAt(i), scale,
                        *static_cast<const ZrDbBlockReference&>(seen).attributeAt(i));
    }
}

void WrittenScales::writeHead(GroupWriter& out, std::string_view type, const ZrDbEntity& entity,
                              const Scale& scale) const
{
    out.text(0, type);
    out.handle(5, recordOf(entity, scale.index));
    out.handle(330, listOf(entity));
}

// Kinds without `write` go over a pattern, which is there because the constructor left out
// entities that have none.
void WrittenScales::writeRecord(FieldWriter& f, const ZrDbEntity& entity, const Scale& scale,
                                const ZrDbEntity& shown) const
{
    constexpr int version = 4;
    const ScaleRecordKind& kind = *scaleRecordKindOf(entity);
    if (!kind.write) {
        const ZrDbXrecord& pattern = *m_patterns.find(entity, scale.id);
        writeHead(f.out, toUtf8(foreignTypeOf(pattern)), entity, scale);
        return rewriteRecord(f, pattern, {entity, shown, scale.id, f.pictures, m_release});
    }
    writeHead(f.out, kind.type, entity, scale);
    f.out.text(100, "ZrDbObjectContextData");
    f.put(ScaleCode::Version, version);
    f.put(ScaleCode::IsFirst, &shown == &entity);
    f.out.text(100, "ZrDbAnnotScaleObjectContextData");
    // The last group of the head: ScaleRecord takes what follows it as the kind's own, so
    // kind.write has to come after it.
    f.put(ScaleCode::Scale, scale.id);
    kind.write(f, shown);
}

} // namespace zr
