#include "blocks/private/annotative_blocks.h"

#include "application/current_drawing.h"
#include "blocks/block_references.h"
#include "database/annotative_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "viewports/annotation_scale.h"

namespace
{
ZrDbObjectContextPE& contextsOf(const ZrDbObject& object)
{
    return *ZrDbObjectContextPE::getObjectContextPE(&object);
}

bool hasScales(const ZrDbEntity& entity)
{
    return !ZrDbObjectContextDataIterNoLock(&entity, zrdbAnnotationScaleCollectionName()).done();
}

// Opening each of a million members would take long.
bool mayHaveScales(ZrDbStub& member)
{
    return member.has(ZrDbStubFlag::HasScales) ||
           ZrDbObjectId(&member).objectClass()->isDerivedFrom(ZrDbBlockReference::desc());
}

// It stays as large as it is at 1:1.
void takeSheetSize(ZrDbEntity& member)
{
    ZrDbAnnotativeObjectPE& kind = *ZrDbAnnotativeObjectPE::of(&member);
    const auto unit = zrdbAnnotationScaleOf(zrdbGetUnitScaleContext(curDwg));
    if (unit &&
        contextsOf(member).addContext(&member, zrdbAnnotationScaleCollectionName(), unit.get()) == Zorv::eOk)
        kind.applyScale(&member, unit->uniqueIdentifier());
    if (kind.setAnnotative(&member, false) != Zorv::eOk) // a reference is what its block is
        contextsOf(member).removeContext(&member, zrdbAnnotationScaleCollectionName());
}

void give(ZrDbObjectId id, bool scales)
{
    ZrDbEntity* entity = nullptr;
    if (zrdbForceOpenObjectOnLockedLayer(entity, id) != Zorv::eOk)
        return;
    if (scales)
        contextsOf(*entity).addContext(entity, zrdbAnnotationScaleCollectionName());
    else
        takeSheetSize(*entity);
    entity->close();
}

// Annotative blocks show objects of a fixed size; in others, annotative references have scales.
void adjustContents(ZrDbObjectId block, bool isWholeAnnotative)
{
    ZrDbQuickSpaceIterator walk;
    ZrDbObjectIdArray toChange;
    for (walk.setSpace(block); walk.currentStub(); walk.nextStub()) {
        if (!mayHaveScales(*walk.currentStub()))
            continue;
        const ZrDbObjectPointer<ZrDbEntity> member(walk.currentStub());
        const ZrDbAnnotativeObjectPE* const kind = ZrDbAnnotativeObjectPE::of(member);
        if (kind && hasScales(*member) != (!isWholeAnnotative && kind->annotative(member)))
            toChange.append(member->objectId());
    }
    for (const ZrDbObjectId id : toChange)
        give(id, !isWholeAnnotative);
}

void adjustReferences(ZrDbObjectId block, bool areAnnotative)
{
    ZrDbObjectIdArray references;
    getBlockReferenceIds(block, references);
    for (const ZrDbObjectId id : references) {
        ZrDbObjectPointer<ZrDbBlockReference> reference(id);
        if (!reference)
            continue;
        const bool wantsScales = areAnnotative && !zrdbIsAnnotative(reference->ownerId());
        if (hasScales(*reference) == wantsScales)
            continue;
        reference.close();
        give(id, wantsScales);
    }
}
} // namespace

bool followsPaper(ZrDbObjectId block)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block);
    return record && ZrDbPaperOrientationPE::of(record)->paperOrientation(record);
}

void makeAnnotative(ZrDbObjectId block, bool annotative, bool followsPaper)
{
    {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block, ZrDb::kForWrite);
        if (!record)
            return;
        ZrDbAnnotativeObjectPE::of(record)->setAnnotative(record, annotative);
        ZrDbPaperOrientationPE::of(record)->setPaperOrientation(record, followsPaper);
    }
    adjustContents(block, annotative);
    adjustReferences(block, annotative);
}

void addCurrentScale(ZrDbBlockReference& reference)
{
    if (ZrDbAnnotativeObjectPE::of(&reference)->annotative(&reference))
        contextsOf(reference).addContext(&reference, zrdbAnnotationScaleCollectionName());
}

void showAtCurrentScale(ZrDbEntity& text)
{
    ZrDbAnnotativeObjectPE& kind = *ZrDbAnnotativeObjectPE::of(&text);
    const auto current = zrdbAnnotationScaleOf(annotationScaleInUse());
    if (!kind.annotative(&text) || !current)
        return;
    const ZrString scales = zrdbAnnotationScaleCollectionName();
    ZrDbObjectIdArray others;
    for (ZrDbObjectContextDataIterNoLock each(&text, scales); !each.done(); each.next())
        if (each.contextData()->scale != current->uniqueIdentifier())
            others.append(each.contextData()->scale);
    contextsOf(text).addContext(&text, scales, current.get());
    kind.applyScale(&text, current->uniqueIdentifier());
    for (const ZrDbObjectId id : others)
        if (const auto other = zrdbAnnotationScaleOf(id))
            contextsOf(text).removeContext(&text, scales, other.get());
}
