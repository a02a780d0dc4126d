// Symbols that look as others of their name from now on.
#include <algorithm>
#include <cmath>
#include <utility>

#include "database/annotation_scales.h"
#include "database/annotative_objects.h"
#include "database/blocks/block_contents.h"
#include "database/clone/other_units.h"
#include "database/drawing_units.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpObject.h"
#include "database/ZrDbSpatialFilter.h"
#include "geometry/matrices.h"
#include "runtime/units.h"

static int unitOf(const ZrDbBlockTableRecord& block)
{
    // A block that tells no unit counts in that of its drawing.
    return block.blockInsertUnits() ? block.blockInsertUnits() : block.database()->insunits();
}

// 1 where one tells none.
static double ratioOfUnits(int unit, int other)
{
    // Inches against millimeters give 0.0254 / 0.001 = 25.4.
    const double length = zr::metresOfUnit(unit), otherLength = zr::metresOfUnit(other);
    return length > 0 && otherLength > 0 ? length / otherLength : 1;
}

static double sizeOf(const ZrDbBlockTableRecord& block)
{
    const ZrDbExtents box = zr::extentsOfBlock(block.objectId());
    // The diagonal of all that is in it; 0 stands for a block without valid extents, and callers
    // take it as unknown.
    return box.isValid() ? box.minPoint().distanceTo(box.maxPoint()) : 0;
}

// How much larger the numbers of block are than those of other: 25.4 if it is in millimeters and
// the other in inches. Units alone aren't trusted, so the measured sizes have to bear the factor
// out, or it is 1.
double zr::factorBetween(const ZrDbBlockTableRecord& block, const ZrDbBlockTableRecord& other)
{
    const double factor = ratioOfUnits(unitOf(other), unitOf(block));
    if (factor == 1 || zrdbIsAnnotative(&block) || zrdbIsAnnotative(&other))
        return 1;
    return isRatherLarger(sizeOf(block), sizeOf(other), factor) ? factor : 1;
}

bool zr::isRatherLarger(double size, double before, double factor)
{
    // Without both sizes the unit decides: seen equals the factor, which gives true unless that is
    // 1.
    const double seen = size > 0 && before > 0 ? size / before : factor;
    // Measured as ratios: with a factor of 25.4, a symbol seen 10 times larger is nearer to 25.4
    // (0.93 against 2.30), one seen 4 times larger is nearer to 1 (1.85 against 1.39).
    return std::abs(std::log(seen / factor)) < std::abs(std::log(seen));
}

static void reduce(ZrDbBlockReference& reference, double factor)
{
    const ZrGeScale3d scale = reference.blockScale();
    reference.setBlockScale({scale.sx / factor, scale.sy / factor, scale.sz / factor});
}

void zr::keepSizeOfReference(ZrDbBlockReference& reference, double factor)
{
    if (factor == 1)
        return;
    // The block's numbers are larger by the factor, so the reference shrinks by it.
    reduce(reference, factor);
    const ZrDbObjectId filter = ZrDbIndexFilterManager::getFilter(&reference);
    if (const ZrDbObjectPointer<ZrDbSpatialFilter> clip(filter, ZrDb::kForWrite); clip) {
        ZrGiClipBoundary boundary = clip->boundary();
        // The clip has to grow with the block's numbers, or it would cut the larger block at the
        // old places.
        boundary.toBlock = ZrGeMatrix3d::scaling(factor) * boundary.toBlock;
        clip->setBoundary(boundary);
    }
}

// --- Only one of the two blocks is annotative ---

static double enlargementAt(ZrDbObjectId scale)
{
    const ZrDbObjectPointer<ZrDbScale> object(scale);
    // A scale of 1:50, which is 0.02, gives 50. One that can't be opened enlarges nothing.
    return object ? 1 / object->scale() : 1;
}

namespace
{
// How much larger the numbers of the new block are: as the paper's against the model's at one of the scales
// (null: none of them).
struct Growth {
    double factor = 1;
    ZrDbObjectId scale;
};
} // namespace

static double distanceBetween(double factor, double other)
{
    // The same for twice as large as for half as large.
    return std::abs(std::log(factor / other));
}

// The one that comes nearest to what is seen. 0: symbols of texts alone have no size that tells it.
template <class FactorAt>
static Growth growthAtOne(const zr::AnnotationData& scales, double seen, const FactorAt& factorAt)
{
    if (seen == 0)
        return {factorAt(enlargementAt(scales.shown)), scales.shown};
    // Starts with a factor of 1 and no scale, so a scale is taken only if it explains what is seen
    // better than equal numbers do: for 40 seen, 1:50 with a factor of 50 wins.
    Growth best;
    for (const ZrDbObjectContextData& each : scales.contexts)
        if (const double factor = factorAt(enlargementAt(each.scale));
            distanceBetween(factor, seen) < distanceBetween(best.factor, seen))
            best = {factor, each.scale};
    return best;
}

// What a copy counts in until it has been scaled.
static int unitAround(const ZrDbBlockReference& reference, const ZrDbBlockTableRecord& blockBefore)
{
    if (blockBefore.database() != reference.database())
        return blockBefore.database()->insunits();
    const ZrDbObjectPointer<ZrDbBlockTableRecord> holder(reference.ownerId());
    return holder && !holder->isLayout() ? unitOf(*holder) : reference.database()->insunits();
}

static void becomePlain(ZrDbBlockReference& reference, double seen, double unit)
{
    const Growth growth = growthAtOne(zr::annotationOf(reference), seen,
                                      [=](double enlargement) { return enlargement * unit; });
    // The scale is applied before the enlargement is read, and that is read before the annotation
    // goes, which would take it along.
    if (!growth.scale.isNull())
        ZrDbAnnotativeObjectPE::of(&reference)->applyScale(&reference, growth.scale);
    const double enlargement = reference.imp()->annotationFactor();
    zr::setAnnotation(reference, {});
    // Dividing by the inverse multiplies: what the annotation enlarged passes into the reference's
    // own scale. With an enlargement and a growth of 50, a scale of 1 becomes 50 here and 1 again
    // below.
    reduce(reference, 1 / enlargement);
    zr::keepSizeOfReference(reference, growth.factor);
}

constexpr double most = 3; // nobody draws the same symbol so much larger

static void becomeAnnotativeOnSheet(ZrDbBlockReference& reference, double seen)
{
    // More than 3 times larger or smaller is taken as a difference of numbers and evened out.
    // Anything between is the symbol's own design and stays.
    if (seen > 0 && distanceBetween(seen, 1) > std::log(most))
        zr::keepSizeOfReference(reference, seen);
    ZrDbObjectContextPE::getObjectContextPE(&reference)
        ->addContext(&reference, zrdbAnnotationScaleCollectionName());
}

static zr::AnnotationData seenAt(const std::vector<ZrDbObjectId>& scales)
{
    zr::AnnotationData data;
    for (const ZrDbObjectId each : scales)
        data.contexts.push_back({each, {}});
    // The first one is the one shown; with an empty list none is.
    if (!scales.empty())
        data.shown = scales.front();
    return data;
}

static void becomeAnnotative(ZrDbBlockReference& reference, zr::AnnotationData scales, double seen,
                             double unit, int unitAround)
{
    // The new block has the size on paper, the old one that in the model: at 1:50 in one unit its
    // numbers are 1/50 of the old.
    const auto factorAt = [=](double enlargement) { return unit / enlargement; };
    Growth growth = growthAtOne(scales, seen, factorAt);
    if (seen > 0 &&
        distanceBetween(growth.factor, seen) > std::log(most)) { // it was made for a scale that is to come
        // None of the given scales comes within 3 times, so those of the whole drawing are tried,
        // and the best of them replaces the list.
        growth = growthAtOne(seenAt(zrdbScaleIds(reference.database())), seen, factorAt);
        if (!growth.scale.isNull())
            scales = seenAt({growth.scale});
    }
    // Kept aside and set again after the annotation, so that the steps in between can't alter what
    // the reduction starts from.
    const ZrGeScale3d scale = reference.blockScale();
    // Remembered by position, as scales.shown is replaced below and the list itself is moved away.
    const std::size_t shown = scales.indexOf(scales.shown);
    if (shown == scales.contexts.size() || scales.shown.isNull())
        return;
    if (!growth.scale.isNull())
        scales.shown = growth.scale;
    scales.factor = enlargementAt(scales.shown);
    for (ZrDbObjectContextData& each : scales.contexts)
        each.place = ZrDbAnnotativeObjectPE::of(&reference)->placeOf(reference);
    zr::setAnnotation(reference, std::move(scales));
    zr::countsStillIn(reference, unitAround);
    reference.setBlockScale(scale);
    // Takes out what the annotation enlarges at the scale that fitted best; the growth is then
    // evened out at that same scale.
    reduce(reference, reference.imp()->annotationFactor());
    zr::keepSizeOfReference(reference, growth.factor);
    // Only now, with the size settled, does the reference go back to the scale that was to be
    // shown.
    ZrDbAnnotativeObjectPE::of(&reference)
        ->applyScale(&reference, zr::annotationOf(reference).contexts[shown].scale);
}

const zr::AnnotationData& zr::SymbolsOfOthers::scalesOf(const ZrDbBlockTableRecord& block)
{
    // Found once for each block and kept, also when the search ends with the current scale. The
    // result belongs to m_scales, so becomeAnnotative takes a copy to change.
    const auto [found, isNew] = m_scales.try_emplace(block.objectId());
    AnnotationData& scales = found->second;
    if (!isNew)
        return scales;
    const ZrDbDatabase& drawing = *block.database();
    ZrDbObjectIdArray references;
    block.getBlockReferenceIds(references);
    // The first annotative reference in model space serves as the pattern for the others; without
    // one the drawing's current scale does.
    for (const ZrDbObjectId id : references)
        if (const ZrDbObjectPointer<ZrDbBlockReference> each(id);
            each && each->ownerId() == drawing.modelSpaceId() && !annotationOf(*each).contexts.empty())
            return scales = annotationOf(*each);
    return scales = seenAt({drawing.cannoscaleId()});
}

// The reference has to point to its new block already, while blockBefore is what it showed until
// now. If the new block can't be opened the reference stays as it is.
void zr::SymbolsOfOthers::keepSize(ZrDbBlockReference& reference, const ZrDbBlockTableRecord& blockBefore)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(reference.blockTableRecord());
    if (!block)
        return;
    const bool isAnnotative = zrdbIsAnnotative(block.object());
    // If both or neither are annotative, the units and sizes tell enough.
    if (isAnnotative == zrdbIsAnnotative(&blockBefore)) {
        keepSizeOfReference(reference, factorBetween(*block, blockBefore));
        return;
    }
    const double size = sizeOf(*block), sizeBefore = sizeOf(blockBefore);
    // 0 means that the sizes tell nothing, and the three functions below treat it so.
    const double seen = size > 0 && sizeBefore > 0 ? size / sizeBefore : 0;
    const int around = unitAround(reference, blockBefore);
    if (!isAnnotative)
        becomePlain(reference, seen, ratioOfUnits(around, unitOf(*block)));
    else if (liesOnSheet(*block->database(), reference.ownerId()))
        becomeAnnotativeOnSheet(reference, seen);
    else
        becomeAnnotative(reference, scalesOf(*block), seen,
                         ratioOfUnits(unitOf(blockBefore), block->database()->insunits()), around);
}
