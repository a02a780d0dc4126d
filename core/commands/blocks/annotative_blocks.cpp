/*
 * Brings the scales of objects into line with whether their block is annotative. A change marks
 * the block's record first, then corrects the members inside it, then the references to it. Both
 * corrections look at objects open for read, and open again for writing just those that differ.
 * Besides this, single objects get the current scale or are reduced to one scale.
 */
#include "blocks/private/annotative_blocks.h"

#include "application/current_drawing.h"
#include "application/shown_space.h"
#include "blocks/block_references.h"
#include "database/annotative/annotation_data.h"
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
    // References pass without the flag, because an annotative one that lacks scales is what has to
    // be found in a block that is not annotative.
    return member.has(ZrDbStubFlag::HasScales) ||
           ZrDbObjectId(&member).objectClass()->isDerivedFrom(ZrDbBlockReference::desc());
}

// It stays as large as it is at 1:1.
void takeSheetSize(ZrDbEntity& member)
{
    ZrDbAnnotativeObjectPE& kind = *ZrDbAnnotativeObjectPE::of(&member);
    const auto unit = zrdbAnnotationScaleOf(zrdbGetUnitScaleContext(curDwg));
    // The scale has to belong to the member before it can be applied. The annotative mark is taken
    // away after that, so the member keeps the size just applied.
    if (unit &&
        contextsOf(member).addContext(&member, zrdbAnnotationScaleCollectionName(), unit.get()) == Zorv::eOk)
        kind.applyScale(&member, unit->uniqueIdentifier());
    kind.setAnnotative(&member, false);
    contextsOf(member).removeContext(&member, zrdbAnnotationScaleCollectionName()); // references have theirs
}

// The present one, or none.
void giveScales(ZrDbEntity& reference, bool getsScales)
{
    // While a sheet is worked on, a reference that does not lie on it takes the drawing's
    // cannoscale; otherwise null leaves the choice of the current scale to addContext.
    const bool isSeenFromSheet = workingInPaperSpace() && !zr::liesOnSheet(*curDwg, reference.ownerId());
    if (getsScales)
        contextsOf(reference).addContext(&reference, zrdbAnnotationScaleCollectionName(),
                                         isSeenFromSheet ? curDwg->cannoscale().get() : nullptr);
    else
        contextsOf(reference).removeContext(&reference, zrdbAnnotationScaleCollectionName());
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
        // In an annotative block the right side is false, so members with scales are gathered. In
        // another block, an annotative reference without scales is. They are changed after the
        // walk, when the read pointers are closed.
        if (kind && hasScales(*member) != (!isWholeAnnotative && kind->annotative(member)))
            toChange.append(member->objectId());
    }
    for (const ZrDbObjectId id : toChange) {
        ZrDbEntity* member = nullptr;
        if (zrdbForceOpenObjectOnLockedLayer(member, id) != Zorv::eOk)
            continue;
        isWholeAnnotative ? takeSheetSize(*member) : giveScales(*member, true);
        member->close();
    }
}

void adjustReferences(ZrDbObjectId block, bool areAnnotative)
{
    ZrDbObjectIdArray references;
    getBlockReferenceIds(block, references);
    for (const ZrDbObjectId id : references) {
        ZrDbObjectPointer<ZrDbBlockReference> reference(id);
        if (!reference)
            continue;
        // Inside an annotative block a reference has no scales, which agrees with what
        // adjustContents does there.
        const bool wantsScales = areAnnotative && !zrdbIsAnnotative(reference->ownerId());
        if (hasScales(*reference) == wantsScales)
            continue;
        // Still open for read, it could not be opened for writing below.
        reference.close();
        ZrDbBlockReference* open = nullptr;
        if (zrdbForceOpenObjectOnLockedLayer(open, id) != Zorv::eOk)
            continue;
        giveScales(*open, wantsScales);
        open->close();
    }
}
} // namespace

bool followsPaper(ZrDbObjectId block)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block);
    return record && ZrDbPaperOrientationPE::of(record)->paperOrientation(record);
}

Zorv::ErrorStatus markFileOfBlock(ZrDbDatabase& file, ZrDbObjectId block)
{
    if (const ZrDbObjectPointer<ZrDbBlockTableRecord> model(file.modelSpaceId(), ZrDb::kForWrite); model)
        ZrDbPaperOrientationPE::of(model)->setPaperOrientation(model, followsPaper(block));
    return file.setAnnotativedwg(zrdbIsAnnotative(block));
}

void makeAnnotative(ZrDbObjectId block, bool annotative, bool followsPaper)
{
    {
        // The braces close the record before its contents are walked. The parameter followsPaper
        // hides the function of that name here.
        const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block, ZrDb::kForWrite);
        if (!record)
            return;
        ZrDbAnnotativeObjectPE::of(record)->setAnnotative(record, annotative);
        ZrDbPaperOrientationPE::of(record)->setPaperOrientation(record, followsPaper);
    }
    adjustContents(block, annotative);
    adjustReferences(block, annotative);
}

double enlargementAt(ZrDbObjectId scale)
{
    double size = 1;
    if (const auto known = zrdbAnnotationScaleOf(scale))
        known->getScale(size);
    // A factor of 0.02 gives 50. An unknown scale leaves 1, so nothing is enlarged.
    return 1 / size;
}

void addCurrentScale(ZrDbBlockReference& reference)
{
    if (ZrDbAnnotativeObjectPE::of(&reference)->annotative(&reference))
        contextsOf(reference).addContext(&reference, zrdbAnnotationScaleCollectionName());
}

void showAtScale(ZrDbEntity& text, ZrDbObjectId scale)
{
    ZrDbAnnotativeObjectPE& kind = *ZrDbAnnotativeObjectPE::of(&text);
    const auto current = zrdbAnnotationScaleOf(scale);
    if (!kind.annotative(&text) || !current)
        return;
    const ZrString scales = zrdbAnnotationScaleCollectionName();
    ZrDbObjectIdArray others;
    // Collected first, as removing a scale during the walk would change what the iterator goes
    // through. The wanted one is added before the others go, so the text is not without a scale in
    // between.
    for (ZrDbObjectContextDataIterNoLock each(&text, scales); !each.done(); each.next())
        if (each.contextData()->scale != current->uniqueIdentifier())
            others.append(each.contextData()->scale);
    contextsOf(text).addContext(&text, scales, current.get());
    kind.applyScale(&text, current->uniqueIdentifier());
    for (const ZrDbObjectId id : others)
        if (const auto other = zrdbAnnotationScaleOf(id))
            contextsOf(text).removeContext(&text, scales, other.get());
}
