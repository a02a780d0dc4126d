#include "blocks/private/annotative_blocks.h"

#include <cmath>

#include "application/current_drawing.h"
#include "application/say.h"
#include "application/shown_space.h"
#include "blocks/block_references.h"
#include "blocks/message_names.h"
#include "database/annotative/annotation_data.h"
#include "database/annotative_objects.h"
#include "database/blocks/block_contents.h"
#include "database/clone/other_units.h"
#include "database/clone/scaled_styles.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpBlockReference.h"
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
    kind.setAnnotative(&member, false);
    contextsOf(member).removeContext(&member, zrdbAnnotationScaleCollectionName()); // references have theirs
}

void enlarge(ZrDbBlockReference& reference, double factor)
{
    const ZrGeScale3d scale = reference.blockScale();
    reference.setBlockScale({scale.sx * factor, scale.sy * factor, scale.sz * factor});
    static_cast<ZrDbImpBlockReference*>(reference.imp())
        ->transformAttributes(ZrGeMatrix3d::scaling(factor, reference.position()));
}

// The present one, or none. Answers how many times larger it is drawn.
double giveScales(ZrDbBlockReference& reference, bool getsScales)
{
    const double before = reference.imp()->annotationFactor();
    const bool isSeenFromSheet = workingInPaperSpace() && !zr::liesOnSheet(*curDwg, reference.ownerId());
    if (getsScales)
        contextsOf(reference).addContext(&reference, zrdbAnnotationScaleCollectionName(),
                                         isSeenFromSheet ? curDwg->cannoscale().get() : nullptr);
    else
        contextsOf(reference).removeContext(&reference, zrdbAnnotationScaleCollectionName());
    return reference.imp()->annotationFactor() / before;
}

// The drawing that a reference comes from may have had another block of that name: it looks as it did there.
void adjustScales(ZrDbEntity& member)
{
    if (auto* const reference = ZrDbBlockReference::cast(&member))
        enlarge(*reference, 1 / giveScales(*reference, zrdbIsAnnotative(reference)));
    else
        contextsOf(member).addContext(&member, zrdbAnnotationScaleCollectionName());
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
    for (const ZrDbObjectId id : toChange) {
        ZrDbEntity* member = nullptr;
        if (zrdbForceOpenObjectOnLockedLayer(member, id) != Zorv::eOk)
            continue;
        isWholeAnnotative ? takeSheetSize(*member) : adjustScales(*member);
        member->close();
    }
}

// Of references whose block is made anew, and may be annotative from now on, or no longer.
class KeptSizes
{
public:
    KeptSizes(double size, double sizeBefore) : m_larger(size > 0 && sizeBefore > 0 ? size / sizeBefore : 1)
    {
    }
    void change(ZrDbBlockReference& reference, bool getsScales)
    {
        const double growth = giveScales(reference, getsScales);
        if (growth == 1 || zr::isRatherLarger(m_larger, 1, 1 / growth)) // it is as large as it was
            return;
        // What has factor 50 at 1:50 was made for that. What has factor 1 was too small there.
        if (getsScales && !zr::isRatherLarger(std::abs(reference.blockScale().sx), 1, growth))
            note(growth);
        else
            enlarge(reference, 1 / growth);
    }
    // Somebody has taken what he sees in the drawing for what it is on paper.
    void check(const ZrDbBlockReference& reference)
    {
        if (zr::isRatherLarger(m_larger, 1, reference.imp()->annotationFactor()))
            note(1);
    }
    void tell() const
    {
        if (m_grown)
            sayLoss(Message::CopiesHaveGrown, m_growth, m_grown);
    }

private:
    void note(double growth)
    {
        m_growth = growth * m_larger;
        ++m_grown;
    }

    double m_larger, m_growth = 1; // what the block shows; what stood there
    int m_grown = 0;
};

void adjustReferences(ZrDbObjectId block, bool areAnnotative, double sizeBefore)
{
    ZrDbObjectIdArray references;
    getBlockReferenceIds(block, references);
    if (references.isEmpty()) // measuring a whole drawing would take long
        return;
    KeptSizes sizes(sizeOfBlock(block), sizeBefore);
    for (const ZrDbObjectId id : references) {
        ZrDbObjectPointer<ZrDbBlockReference> reference(id);
        if (!reference)
            continue;
        const bool wantsScales = areAnnotative && !zrdbIsAnnotative(reference->ownerId());
        if (hasScales(*reference) == wantsScales) {
            sizes.check(*reference);
            continue;
        }
        reference.close();
        ZrDbBlockReference* open = nullptr;
        if (zrdbForceOpenObjectOnLockedLayer(open, id) != Zorv::eOk)
            continue;
        sizes.change(*open, wantsScales);
        open->close();
    }
    sizes.tell();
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
    // The file counts like the block, which may have come from another unit than its drawing has. What is
    // annotative counts on paper.
    if (const int unit = block.database()->insunits(); unit && !zrdbIsAnnotative(block))
        zr::countStylesInUnit(file, unit);
    return file.setAnnotativedwg(zrdbIsAnnotative(block));
}

double sizeOfBlock(ZrDbObjectId block)
{
    const ZrDbExtents box = zr::extentsOfBlock(block);
    return box.isValid() ? box.minPoint().distanceTo(box.maxPoint()) : 0;
}

void makeAnnotative(ZrDbObjectId block, bool annotative, bool followsPaper, double sizeBefore)
{
    {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block, ZrDb::kForWrite);
        if (!record)
            return;
        ZrDbAnnotativeObjectPE::of(record)->setAnnotative(record, annotative);
        ZrDbPaperOrientationPE::of(record)->setPaperOrientation(record, followsPaper);
    }
    adjustContents(block, annotative);
    adjustReferences(block, annotative, sizeBefore);
}

double enlargementAt(ZrDbObjectId scale)
{
    double size = 1;
    if (const auto known = zrdbAnnotationScaleOf(scale))
        known->getScale(size);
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
    for (ZrDbObjectContextDataIterNoLock each(&text, scales); !each.done(); each.next())
        if (each.contextData()->scale != current->uniqueIdentifier())
            others.append(each.contextData()->scale);
    contextsOf(text).addContext(&text, scales, current.get());
    kind.applyScale(&text, current->uniqueIdentifier());
    for (const ZrDbObjectId id : others)
        if (const auto other = zrdbAnnotationScaleOf(id))
            contextsOf(text).removeContext(&text, scales, other.get());
}
