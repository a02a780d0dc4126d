// What lies under the aperture, also inside of blocks.
#include <algorithm>
#include <cmath>

#include "database/ZrDbBlockReference.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpBlockReference.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbMText.h"
#include "display/display_queue.h"
#include "display/entity_segments.h"
#include "display/ZrDisplay.h"
#include "graphics/masks.h"
#include "regeneration/shown_objects.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "runtime/ZrPoint.h"
#include "snapping/private/ObjectSnapSearch.h"
#include "snapping/screen_crossings.h"
#include "variables/system_variables.h"
#include "viewports/layout_viewports.h"
#include "viewports/viewport_names.h"
#include "viewports/ZrViewport.h"

namespace
{
constexpr std::size_t most = 50; // objects whose crossings one could tell apart

// Kinds derived from a block reference count, too. The id is asked for its class, so the object
// isn't opened for this.
bool isReference(std::int64_t key)
{
    const ZrRxClass* const kind = ZrDbObjectId(entityOfKey(key)).objectClass();
    return kind && kind->isDerivedFrom(ZrDbBlockReference::desc());
}

// Compares the class itself: a kind derived from the circle doesn't count here, unlike above.
bool isCircle(std::int64_t key)
{
    return ZrDbObjectId(entityOfKey(key)).objectClass() == ZrDbCircle::desc();
}

// The whole steps that lead from the first copy to between two places.
struct Steps {
    // Both ends belong to the range. It is empty when to is less than from.
    int from, to;

    // Finds the whole numbers k from 0 to count - 1 for which k * step lies between low and high.
    // With step 10, low -3, high 25 and count 5 the quotients are -0.3 and 2.5, so from is 0 and
    // to is 2.
    Steps(double step, double low, double high, int count) : from(0), to(count - 1)
    {
        constexpr double least = 1e-12;
        if (std::abs(step) < least) {
            // Without a step the copies share one place on this axis: either the whole row fits or
            // nothing does.
            if (low > 0 || high < 0)
                to = -1;
            return;
        }
        // A negative step swaps the quotients, hence min and max below. They are clamped before
        // the cast because a double too large for an int must not be converted. The bounds reach
        // one past the copies so that a miss stays empty: quotients 6 and 7.5 with 5 copies give
        // from 5 and to 4.
        const double a = low / step, b = high / step, last = count;
        from = static_cast<int>(std::clamp(std::ceil(std::min(a, b)), 0., last));
        to = static_cast<int>(std::clamp(std::floor(std::max(a, b)), -1., last - 1));
    }
};

// From the contents of a reference to where it stands. Of an array nobody tells which copy was met: all in
// which the object may lie under the pointer.
std::vector<ZrGeMatrix3d> copiesUnder(const ZrDbBlockReference& reference, const ZrGeMatrix3d& toWorld,
                                      ZrDbObjectId object, const Aperture& aperture)
{
    const auto& data = static_cast<const ZrDbImpBlockReference&>(*reference.impEntity());
    const ZrGeMatrix3d first = data.getBlockRefXform();
    const ZrDbObjectPointer<ZrDbEntity> entity(object);
    ZrDbExtents extents;
    // Without an array there is one copy. Without extents no copy can be ruled out by its box, so
    // the first has to do.
    if ((data.columns <= 1 && data.rows <= 1) || !entity || entity->getGeomExtents(extents) != Zorv::eOk)
        return {first};
    extents.transformBy(toWorld * first);
    const ZrGePoint3d low = extents.minPoint(), high = extents.maxPoint();
    ZrGePoint2d from(HUGE_VAL, HUGE_VAL), to(-HUGE_VAL, -HUGE_VAL); // around the first copy, as it is seen
    for (const double x : {low.x, high.x})
        for (const double y : {low.y, high.y})
            for (const double z : {low.z, high.z}) {
                // The view may be turned against the world's axes, so two opposite corners
                // wouldn't bound the box as it is seen.
                const ZrGePoint2d corner = aperture.seen({x, y, z});
                from = {std::min(from.x, corner.x), std::min(from.y, corner.y)};
                to = {std::max(to.x, corner.x), std::max(to.y, corner.y)};
            }
    const auto seenStep = [&](int column, int row) {
        return aperture.seen(low + toWorld * data.offsetOf(column, row)) - aperture.seen(low);
    };
    const ZrGeVector2d across = seenStep(1, 0), up = seenStep(0, 1);
    const ZrGePoint2d& centre = aperture.centre();
    std::vector<ZrGeMatrix3d> copies;
    for (int row = 0; row < data.rows; ++row) {
        // Rows are walked, columns are worked out: the pointer is moved back by the row and
        // compared with the first copy's box. If that spans 0 to 4, columns are 10 apart, x is 21
        // and half is 1, the offset must lie between 16 and 22, which leaves column 2 with its box
        // from 20 to 24.
        const double x = centre.x - up.x * row, y = centre.y - up.y * row, half = aperture.half();
        const Steps byX(across.x, x - to.x - half, x - from.x + half, data.columns);
        const Steps byY(across.y, y - to.y - half, y - from.y + half, data.columns);
        // A copy has to fit on both axes. Its offset is applied after the transform of the first
        // copy, as it is measured outside of the block.
        for (int column = std::max(byX.from, byY.from); column <= std::min(byX.to, byY.to); ++column)
            copies.push_back(ZrGeMatrix3d::translation(data.offsetOf(column, row)) * first);
    }
    return copies;
}
} // namespace

// The ground of a paragraph hides what it lies on. Filled columns and walls have axes and edges below them
// that users snap to.
static MaskColour colourOfMasks(const KeptSegment& segment)
{
    const ZrRxClass* const kind = ZrDbObjectId(entityOfKey(segment.key)).objectClass();
    return kind && kind->isDerivedFrom(ZrDbMText::desc()) ? MaskColour::Any : MaskColour::Background;
}

void ObjectSnapSearch::gather()
{
    const ZrDisplay* const display = ZrDisplay::curDisplay();
    if (!display)
        return;
    // Must come before the segments are collected, or objects whose graphics are still queued
    // would be missed.
    generateQueuedGraphics(true);
    const ZrGePoint2d& centre = m_aperture.centre();
    const double half = m_aperture.half();
    const ZrViewport& viewport = m_aperture.viewport();
    const ZrPoint<int> low = viewport.cvdtsc({centre.x - half, centre.y - half});
    const ZrPoint<int> high = viewport.cvdtsc({centre.x + half, centre.y + half});
    const LogicalWindow window{low.x, low.y, high.x, high.y};
    const std::vector<KeptSegment> under = segmentsIn(*display, viewport.index(), window);
    const bool hasFaces = chosenShadeMode(viewport) > ShadeMode::Wireframe;
    // Masks hide things from running snaps in wireframe. A typed snap also reaches what lies below
    // them.
    const Masked masked = !hasFaces && !m_question.typed
                              ? maskedOf(under, *display, viewport.index(), window, colourOfMasks)
                              : Masked();
    m_vectors.setTakesGaps(getSysVarInt(L"LTGAPSELECTION")); // the middle of a dashed line may be one
    if (m_question.modes & SnapMode::Centre)
        m_vectors.setTakesMiddles();
    // Segments before masked.segments are hidden as a whole. The one at that index is read from
    // masked.end on, those after it from their beginning.
    for (std::size_t i = masked.segments; i < under.size(); ++i) {
        const KeptSegment& kept = under[i];
        if (const ZrDbStub* const entity = entityOfKey(kept.key); entity && !entity->isErased()) {
            gatherInside(kept.segment, window, i == masked.segments ? masked.end : 0);
            // A circle outside of blocks is dealt with here, with a path of one level. Those
            // inside come from gatherInside.
            if (isCircle(kept.key))
                gatherMiddle({{.key = kept.key}});
        }
        if (m_hasTooMany)
            return;
    }
}

// Whoever points at the middle of a circle that he sees means it, though nothing is drawn there.
void ObjectSnapSearch::gatherMiddle(const Nesting& nesting)
{
    // The front of the nesting is the outermost object, its back the circle itself.
    const ZrDbObjectId id = entityOfKey(nesting.back().key);
    if (!(m_question.modes & SnapMode::Centre) || !isCircle(nesting.back().key) ||
        !showsLinesOf(m_aperture.viewport(), entityOfKey(nesting.front().key)))
        return;
    const ZrDbObjectPointer<ZrDbCircle> circle(id);
    if (!circle || isExcluded(nesting, 0))
        return;
    goDown(nesting, 0, ZrGeMatrix3d::kIdentity, [&](const Innermost& found) {
        const ZrGePoint3d middle = found.toWorld * circle->center();
        // The descent may stop at an object around the circle, hence the comparison of keys.
        // Copies are chosen by their boxes, so the middle of each still has to be tested against
        // the aperture.
        if (found.key == nesting.back().key && m_aperture.contains(middle))
            m_middles.push_back({SnapMode::Centre, middle, m_aperture.distanceTo(middle), id});
    });
}

// Each object that has drawn a vector under the aperture, also inside of blocks, and each of its edges.
void ObjectSnapSearch::gatherInside(Vrel::Segment segment, const LogicalWindow& aperture,
                                    std::uint32_t masked) // endOfMask
{
    const apbox box{aperture.x1, aperture.y1, aperture.x2, aperture.y2};
    m_vectors.startSearch(*ZrDisplay::curDisplay(), segment, m_aperture.viewport().index(), aperture);
    m_vectors.passTo(masked);
    // With an empty path the next object counts as the first of this segment, which lets
    // addTargets add the reference itself.
    m_lastPath.clear();
    while (!m_vectors.atEnd() && !m_hasTooMany) {
        const LogicalVector& v = m_vectors.segment();
        if (m_vectors.isMiddle()) {
            if (m_vectors.nesting().size() > 1)
                gatherMiddle(m_vectors.nesting());
            m_vectors.next();
            continue;
        }
        if (!crosses(box, {v.x1, v.y1, v.x2, v.y2})) {
            m_vectors.next();
            continue;
        }
        addTargets(m_vectors.nesting(), m_vectors.marker());
        // A positive marker tells edges apart, so the object is read vector by vector. Otherwise
        // one hit is enough, and the rest of it is skipped.
        if (m_vectors.marker() > 0)
            m_vectors.next(); // its other edges may be there, too
        else
            m_vectors.nextEntity();
    }
}

void ObjectSnapSearch::addTargets(const Nesting& nesting, long long marker)
{
    // The marker comes first, then key and instance of each level from the outside in. Marker 3 on
    // object 22 in reference 10, both of instance 0, gives 3, 10, 0, 22, 0.
    std::vector<std::int64_t> path{marker};
    for (const ZorvVectorIterator::Level& level : nesting)
        path.insert(path.end(), {level.key, level.instance});
    if (path == m_lastPath)
        return;
    const bool isFirst = m_lastPath.empty();
    // Equal but for the marker: another edge of the same object. The sizes are compared first, so
    // an empty last path isn't read past its end.
    const bool isSameObject =
        path.size() == m_lastPath.size() && std::equal(path.begin() + 1, path.end(), m_lastPath.begin() + 1);
    m_lastPath = std::move(path);
    if (isExcluded(nesting, marker))
        return;
    if (isSameObject) {
        for (auto target = m_targets.end() - m_copies; target != m_targets.end(); ++target)
            target->addEdges(marker, m_aperture);
        return;
    }
    const std::size_t before = m_targets.size();
    const bool isInBlock = nesting.size() > 1 && isReference(nesting[0].key);
    if (isInBlock && isFirst) // its own place counts, too
        addTarget(nesting[0].key, ZrGeMatrix3d::kIdentity, false, marker);
    // Counts the targets that this descent appends. They end the list, where further edges of the
    // object are added to each of these copies.
    m_copies = 0;
    goDown(nesting, 0, ZrGeMatrix3d::kIdentity, [&](const Innermost& found) {
        m_copies += addTarget(found.key, found.toWorld, found.isNested, marker, found.limits);
    });
    // Starts at the size taken before, so the reference's own target is marked together with those
    // of its contents.
    if (m_question.pulled.contains(entityOfKey(nesting[0].key)))
        for (std::size_t i = before; i < m_targets.size(); ++i)
            m_targets[i].isPulled = true;
}

// To the innermost object, in each copy of a block that it may have been met in.
void ObjectSnapSearch::goDown(const Nesting& nesting, std::size_t depth, const ZrGeMatrix3d& toWorld,
                              const Take& take, const std::vector<SeenLimit>& limits) const
{
    // Calls itself once per level. toWorld leads from the space in which this level's object
    // stands to the world, and take is called where the descent ends.
    const ZrDbObjectPointer<ZrDbBlockReference> reference(entityOfKey(nesting[depth].key));
    const bool isInside =
        reference && depth + 1 < nesting.size() && nesting[depth + 1].hint != SegmentHints::OwnStrokes;
    if (!isInside) { // vertices and the like belong to the object around them
        // The path ends at the outermost reference itself, which addTargets has dealt with by its
        // own place.
        const bool isKnown = reference && nesting.size() > 1 && depth == 0;
        if (!isKnown)
            take({nesting[depth].key, toWorld, depth > 0, limits});
        return;
    }
    std::vector<SeenLimit> inner = limits;
    if (auto limit = SeenLimit::of(*reference, toWorld); limit && !m_question.typed)
        inner.push_back(std::move(*limit));
    if (nesting[depth + 1].hint == SegmentHints::Attribute) { // these stand beside the reference
        goDown(nesting, depth + 1, toWorld, take, inner);
    } else {
        // Arrays within arrays multiply: 2 copies outside and 3 inside call take 6 times. The copy
        // stands on the right since it is applied before what leads further out.
        for (const ZrGeMatrix3d& copy :
             copiesUnder(*reference, toWorld, entityOfKey(nesting[depth + 1].key), m_aperture))
            goDown(nesting, depth + 1, toWorld * copy, take, inner);
    }
}

// Lines of patterns lie everywhere; a border is one as others.
static bool hasNoBorder(const ZrDbHatch& hatch)
{
    // False just for a hatch that has a border and no pattern lines.
    return !hatch.impHatch()->hasBorder || !hatch.impHatch()->lines.empty();
}

// Tells whether a target was appended, which addTargets sums up as the number of copies.
bool ObjectSnapSearch::addTarget(std::int64_t key, const ZrGeMatrix3d& toWorld, bool isNested,
                                 long long marker, const std::vector<SeenLimit>& limits)
{
    ZrDbObjectPointer<ZrDbEntity> entity(entityOfKey(key));
    if (!entity || isSheetItself(entity.object()))
        return false;
    if (const auto* const hatch = ZrDbHatch::cast(entity.object());
        hatch && m_question.ignoresHatches && hasNoBorder(*hatch))
        return false;
    // The target takes over the opened entity, so the local pointer isn't to be used from here on.
    SnapTarget& target = m_targets.emplace_back(std::move(entity), toWorld, isNested, limits);
    if (!isReference(key))
        target.addEdges(marker, m_aperture);
    // Set by the 51st target, and just when crossings are asked for. Both loops that gather stop
    // on it and keep what they have.
    m_hasTooMany = m_targets.size() > most && (m_question.modes & SnapMode::Crossings);
    return true;
}

bool ObjectSnapSearch::isExcluded(const Nesting& nesting, long long marker) const
{
    ZrEdImpInputPointManager* const watchers = currentInputPointManager();
    // Asked before the path is built, which would be wasted if nobody listens.
    if (!watchers || !watchers->hasFiltersOrMonitors())
        return false;
    ZrArray<ZrDbObjectId> path;
    for (const ZorvVectorIterator::Level& level : nesting)
        path.append(entityOfKey(level.key));
    return watchers->excludeCurrentEntityFromOsnap(path, marker);
}
