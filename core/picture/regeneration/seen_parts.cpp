/*
 * Walks through an object and what is nested in it, such as blocks, their rows and columns,
 * attributes and pieces of tables, and hands each plain part to a visitor with its place in the
 * world. SeenParts does this by recursion: visit() judges layer and visibility, then goes down
 * into a reference or table, or hands the part on. Limits, references, copy number and hider
 * describe the way down, and each level puts them back before it returns. A false from the visitor
 * ends the walk.
 */
#include "regeneration/seen_parts.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <optional>
#include <utility>

#include "application/current_drawing.h"
#include "database/drawing_faces.h"
#include "database/open_objects.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbExtents.h"
#include "database/ZrDbImpBlockReference.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbTable.h"
#include "geometry/corners.h"
#include "geometry/curves3d.h"
#include "regeneration/extents.h"
#include "regeneration/layer_colours.h"
#include "regeneration/ZrOcttree.h"
#include "runtime/ZrRxClass.h"
#include "viewports/annotation_scale.h"
#include "viewports/view_scale.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

namespace
{

// Greater depths are nearer to the viewer: 3 and 7 give nearest 7 and farthest 3. The start values
// are the wrong way round on purpose, so farthest stays above nearest until something has been
// added.
struct Depths {
    double nearest = -HUGE_VAL, farthest = HUGE_VAL;

    void add(double depth)
    {
        nearest = std::max(nearest, depth);
        farthest = std::min(farthest, depth);
    }
};

// Of construction lines, which have no extents.
Depths depthsOfEndless(const ZrDbEntity& part, const ZrGeMatrix3d& toWorld, const ViewProjection& projection)
{
    // Lines that rise less than this per unit run level with the display, and their open ends add
    // no depth.
    constexpr double level = 1e-9;
    Depths depths;
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
    part.getEdges(edges);
    for (const auto& edge : edges)
        if (const auto* const line = dynamic_cast<const ZrGeLinearEnt3d*>(edge.get())) {
            const double rise = projection.toDisplay(toWorld * line->direction().normal()).z;
            const ZrGeInterval range = line->interval();
            depths.add(projection.toDisplay(toWorld * line->pointOnLine(), false).z);
            // An open end reaches endless depth on the side to which the line rises. With a rise
            // of 0.5 the upper end adds plus infinity and the lower one minus infinity, so a line
            // open at both ends spans all depths.
            if (std::fabs(rise) > level && !range.isBoundedAbove())
                depths.add(std::copysign(HUGE_VAL, rise));
            if (std::fabs(rise) > level && !range.isBoundedBelow())
                depths.add(std::copysign(HUGE_VAL, -rise));
        }
    return depths;
}

} // namespace

// Takes the depths of the corners of the part's box, or of its lines where it has no extents. A
// part whose depths can't be found counts as not cut away.
bool isCutAway(const ZrViewport& viewport, const ZrDbEntity& part, const ZrGeMatrix3d& toWorld)
{
    const ViewProjection& projection = viewport.projection();
    if (!projection.clipsDepth())
        return false;
    Depths depths;
    if (ZrDbExtents extents; part.getGeomExtents(extents) != Zorv::eOk)
        depths = depthsOfEndless(part, toWorld, projection);
    else if (extents.isValid())
        for (const ZrGePoint3d& corner : zr::cornersOf(extents.minPoint(), extents.maxPoint()))
            depths.add(projection.toDisplay(toWorld * corner, false).z);
    const bool isKnown = depths.farthest <= depths.nearest;
    // The whole range has to lie outside. If the view shows depths from 10 down to 2, a part from
    // 14 to 11 is cut away, while one from 5 to 1 stays, as some of it is seen.
    return isKnown && (depths.farthest > projection.nearest() || depths.nearest < projection.farthest());
}

namespace
{

bool isFrozenInView(int layer)
{
    const ZrViewport* const viewport = GetCurVP();
    return viewport && viewport->isLayerFrozen(layer);
}

class SeenParts
{
public:
    using Visit = std::function<bool(const SeenPart& part)>;
    // LeftOut drops a hidden part with all that is in it. Handed passes it on together with the id
    // of what hides it.
    enum class Hidden { LeftOut, Handed };
    SeenParts(const Visit& visit, const WantedParts* wanted, Hidden hidden = Hidden::LeftOut)
        : m_visit(visit), m_wanted(wanted), m_hidden(hidden)
    {
    }

    // For walks that only look for faces near a place: blocks are read from their lists of parts
    // with faces, and attributes are skipped.
    SeenParts(const Visit& visit, const IsNear& isNear) : SeenParts(visit, nullptr) { m_isNear = &isNear; }

    // What lies on layer 0 of a block is seen where the reference is.
    bool visit(const ZrDbEntity& entity, const ZrGeMatrix3d& toWorld, const LayerLook* ofReference)
    {
        const int index = layerCache().indexOf(entity.layerId());
        const LayerLook& own = layerCache()[index];
        // The look is handed down, so layer 0 goes through several levels: a line on it, in a
        // block whose reference is on it too, takes the look of the next reference outside. At the
        // top there is none, and the object keeps its own.
        const LayerLook& layer =
            ofReference && ZrDbObjectId(own.layer) == curDwg->layerZero() ? *ofReference : own;
        const ZrViewport* const viewport = GetCurVP();
        const auto* const reference = ZrDbBlockReference::cast(&entity);
        const bool isItselfHidden =
            entity.visibility() != ZrDb::kVisible || (viewport && lacksScaleOf(*viewport, entity));
        // A layer that is off doesn't hide a reference, since parts inside may lie on other
        // layers. Those on layer 0 inherit the look and drop out by themselves.
        const bool isHidden =
            isItselfHidden || layer.isFrozen || isFrozenInView(index) || (layer.isOff && !reference);
        // True, because a hidden part is no reason to end the walk.
        if (isHidden && m_hidden == Hidden::LeftOut)
            return true;
        const ZrDbObjectId wasHiddenBy = m_hiddenBy;
        // The outermost hider wins, and parts further in report it too. It is put back below, so
        // that the next sibling doesn't seem hidden.
        if (isHidden && m_hiddenBy.isNull())
            m_hiddenBy = isItselfHidden ? entity.objectId() : ZrDbObjectId(layer.layer);
        const auto* const table = ZrDbTable::cast(&entity);
        const bool goesOn = reference ? visitReference(*reference, toWorld, layer)
                            : table   ? visitTable(*table, toWorld, layer)
                                      : handOn(entity, toWorld);
        m_hiddenBy = wasHiddenBy;
        return goesOn;
    }

private:
    bool handOn(const ZrDbEntity& part, const ZrGeMatrix3d& toWorld) const
    {
        const ZrViewport* const viewport = GetCurVP();
        // What the view cuts off in depth is skipped only where hidden parts are left out as well.
        // A skipped part counts as visited, and the walk goes on.
        return (m_hidden == Hidden::LeftOut && viewport && isCutAway(*viewport, part, toWorld)) ||
               m_visit({part, toWorld, m_limits, m_references, m_hiddenBy, m_number, m_copy});
    }

    // Its lines, texts and blocks.
    bool visitTable(const ZrDbTable& table, const ZrGeMatrix3d& toWorld, const LayerLook& layer)
    {
        ZrArray<void*> made;
        // explode hands over bare pointers to new objects; these own them and free them when the
        // table is done. If it fails, the list is empty and the walk just goes on.
        std::vector<std::unique_ptr<ZrDbEntity>> pieces;
        if (table.explode(made) == Zorv::eOk)
            for (void* const each : made)
                pieces.emplace_back(static_cast<ZrDbEntity*>(each));
        m_references.append(table.objectId()); // its pieces are no objects of the drawing
        // Pieces don't pass through visit(), so their own layers and visibility aren't asked:
        // those of the table have decided already.
        const bool goesOn = std::ranges::all_of(pieces, [&](const auto& piece) {
            const auto* const reference = ZrDbBlockReference::cast(piece.get());
            return reference ? visitReference(*reference, toWorld, layer) : handOn(*piece, toWorld);
        });
        m_references.removeLast();
        return goesOn;
    }

    bool visitReference(const ZrDbBlockReference& reference, const ZrGeMatrix3d& toWorld,
                        const LayerLook& layer)
    {
        constexpr int deepest = 100; // blocks of damaged drawings may show themselves
        if (m_depth == deepest || (m_wanted && !m_wanted->block(reference.blockTableRecord())))
            return true;
        ++m_depth;
        // Not every reference adds a limit. The old size is right for going back in either case.
        const std::size_t limits = m_limits.size();
        if (std::optional<SeenLimit> limit = SeenLimit::of(reference, toWorld))
            m_limits.push_back(std::move(*limit));
        m_references.append(reference.objectId());
        // Attributes belong to the reference and not to its block, so they are visited once,
        // before the rows and columns, and without the transform of the block.
        bool goesOn = m_isNear || visitAttributes(reference, toWorld, layer);
        const auto& data = static_cast<const ZrDbImpBlockReference&>(*reference.impEntity());
        const std::uint64_t copyAround = m_copy;
        for (int row = 0; goesOn && row < data.rows; ++row)
            for (int column = 0; goesOn && column < data.columns; ++column) {
                m_copy = numberOfCopy(copyAround, row, column);
                // Read from the right: the block is placed by its reference, then moved to its row
                // and column, then taken into the world by what lies around it.
                goesOn = visitBlock(reference.blockTableRecord(),
                                    toWorld * ZrGeMatrix3d::translation(data.offsetOf(column, row)) *
                                        reference.blockTransform(),
                                    layer);
            }
        m_copy = copyAround;
        m_references.removeLast();
        m_limits.resize(limits);
        --m_depth;
        return goesOn;
    }

    // The same however many rows and columns there are.
    static std::uint64_t numberOfCopy(std::uint64_t around, int row, int column)
    {
        // Row 2, column 3 at the top gives 2 * 32768 + 3 = 65539. One level further in, this moves
        // up by 30 bits to make room for the inner row and column, so two levels fill 60 of the 64
        // bits.
        constexpr int bits = 15; // of each: two such references within each other are told apart
        return (around << 2 * bits) + (static_cast<std::uint64_t>(row) << bits) +
               static_cast<std::uint64_t>(column);
    }

    bool visitBlock(ZrDbObjectId block, const ZrGeMatrix3d& toWorld, const LayerLook& ofReference)
    {
        if (m_isNear)
            return visitFaces(block, toWorld, ofReference);
        ZrDbQuickSpaceIterator walk;
        // Empty at first, which differs from any kind, so the first object is asked about in any
        // case.
        std::optional<std::uint32_t> lastKind; // most follow others of their kind
        bool isLastWanted = true;
        if (walk.setSpace(block))
            do {
                const ZrDbStub& stub = *walk.currentStub()->actual();
                if (std::exchange(lastKind, stub.classIndex) != stub.classIndex)
                    isLastWanted = isWanted(stub);
                // In a do loop this jumps to the condition, so nextStub() still runs.
                if (!isLastWanted)
                    continue;
                const ZrDbEntity* const entity = walk.impEntity();
                // A definition that isn't constant is only a pattern: its text is seen as an
                // attribute of the reference, which visitAttributes hands on. Constant ones are
                // taken from the block itself.
                const auto* const pattern = ZrDbAttributeDefinition::cast(entity);
                if (entity && !(pattern && !pattern->isConstant()) && !visit(*entity, toWorld, &ofReference))
                    return false;
            } while (walk.nextStub());
        return true;
    }

    bool visitFaces(ZrDbObjectId block, const ZrGeMatrix3d& toWorld, const LayerLook& ofReference)
    {
        const zr::PartsWithFaces parts = zr::partsWithFaces(block);
        for (const zr::PartWithFaces& each : *parts) {
            // Counted before the test for nearness, so that this test doesn't shift the numbers:
            // if of three plain parts only the last is near, it still gets number 3. References
            // aren't counted and are always entered, as the parts inside are tested one by one.
            m_number += !each.isReference;
            if (!each.isReference && !(*m_isNear)(toWorld, each.box))
                continue;
            const ZrDbObjectPointer<ZrDbEntity> entity(each.entity);
            if (entity && !visit(*entity, toWorld, &ofReference))
                return false;
        }
        return true;
    }

    bool isWanted(const ZrDbStub& entity) const
    {
        const ZrRxClass* const kind = ZrDbObjectId(const_cast<ZrDbStub*>(&entity)).objectClass();
        // References pass whatever kinds are wanted, because wanted parts may lie inside;
        // visitReference asks about their block. An object whose class isn't known passes too.
        return !m_wanted || !kind || kind->isDerivedFrom(ZrDbBlockReference::desc()) || m_wanted->kind(*kind);
    }

    bool visitAttributes(const ZrDbBlockReference& reference, const ZrGeMatrix3d& toWorld,
                         const LayerLook& ofReference)
    {
        // With 0 no attribute is handed on, with 1 those that aren't invisible, with another value
        // such as 2 the invisible ones as well.
        constexpr int none = 0, visible = 1;
        const int shown = curDwg->attmode();
        for (int i = 0; i < reference.numAttributes(); ++i) {
            const ZrDbAttribute* const text = reference.attributeAt(i);
            if (text && shown != none && !(shown == visible && text->isInvisible()) &&
                !visit(*text, toWorld, &ofReference))
                return false;
        }
        return true;
    }

    // Only a reference: the function has to live as long as the walk.
    const Visit& m_visit;
    const WantedParts* const m_wanted; // null: all
    const IsNear* m_isNear = nullptr;  // null: all, with faces or without
    long long m_number = 0;
    std::uint64_t m_copy = 0;
    std::vector<SeenLimit> m_limits;
    ZrDbObjectIdArray m_references;
    const Hidden m_hidden;
    ZrDbObjectId m_hiddenBy;
    int m_depth = 0;
};

using PartEdges = std::vector<std::unique_ptr<ZrGeCurve3d>>;

} // namespace

bool SeenPart::isSeenAt(const ZrGePoint3d& place) const
{
    return isSeenWithin(limits, place);
}

PartEdges SeenPart::edges() const
{
    PartEdges own, edges;
    entity.getEdges(own);
    // Taken to the world before the cut, since the limits were made with the transform to the
    // world.
    for (const auto& edge : own)
        edges.emplace_back(edge->transformedCopy(toWorld));
    // Each limit cuts what the ones before it have left, so only what lies within all of them
    // remains. An edge may come out in several pieces or not at all.
    for (const SeenLimit& limit : limits) {
        PartEdges shown;
        for (const auto& edge : edges)
            std::ranges::move(limit.shownOf(*edge), std::back_inserter(shown));
        edges = std::move(shown);
    }
    return edges;
}

// False only if the visitor returned it. An object that can't be opened gives true, without a
// visit.
bool forEachSeenPart(ZrDbObjectId object, const std::function<bool(const SeenPart& part)>& visit,
                     const WantedParts* wanted)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(object);
    return !entity || SeenParts(visit, wanted).visit(*entity, {}, nullptr);
}

void forEachPartWithFaces(ZrDbObjectId object, const IsNear& isNear,
                          const std::function<void(const SeenPart& part)>& visit)
{
    // These visitors can't end the walk, so the answer is true for each part. The std::function
    // made from this below is a temporary that lives to the end of its expression, which is why
    // the walk is started in that same expression.
    const auto takeAll = [&](const SeenPart& part) {
        visit(part);
        return true;
    };
    if (const ZrDbObjectPointer<ZrDbEntity> entity(object); entity)
        SeenParts(takeAll, isNear).visit(*entity, {}, nullptr);
}

bool forEachPart(ZrDbObjectId object, const std::function<bool(const SeenPart& part)>& visit)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(object);
    return !entity || SeenParts(visit, nullptr, SeenParts::Hidden::Handed).visit(*entity, {}, nullptr);
}

ZrDbObjectIdArray objectsIn(const DisplayRect& box)
{
    eregion region;
    indexRegionOf(box.xMin, box.yMin, box.xMax, box.yMax, region);
    std::vector<ZrDbStub*> found;
    octtree()->find(region, workingInPaperSpace(), found);
    // unique only drops equal neighbours, so an object found more than once has to be sorted
    // together first. The result is therefore in order of stub addresses, not in the order of
    // drawing.
    std::ranges::sort(found);
    found.erase(std::ranges::unique(found).begin(), found.end());
    ZrDbObjectIdArray objects;
    for (ZrDbStub* const each : found)
        objects.append(each);
    return objects;
}
