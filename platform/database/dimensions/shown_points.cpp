/*
 * Tells whether the points a dimension measures still lie on what a block reference shows, and
 * finds the depth of points picked along a line of sight. A check starts at the ties, takes each
 * point into the space of the dimension and goes down through the pieces of the block. References
 * inside it are followed in turn, with the matrices multiplied on the way. Boxes in the plane of
 * the block sort out pieces too far away before they are opened. Pieces and outlines are kept once
 * read, so later changes to a block don't show in them.
 */
#include "database/dimensions/shown_points.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "database/blocks/block_contents.h"
#include "database/body_extensions.h"
#include "database/curves/snap_points.h"
#include "database/dimensions/dimension_ties.h"
#include "database/dimensions/measured_arc.h"
#include "database/dimensions/measured_space.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbDimAssoc.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpBlockReference.h"
#include "database/ZrDbSpace.h"

namespace zr
{

double blurAt(const ZrGePoint3d& place)
{
    constexpr double typed = 1e-6, share = 1e-9; // of the coordinates, which went through several matrices
    return typed + share * place.asVector().length();
}

// The distance between both as seen along the sight, which must have length 1 for the part along
// it to drop out. With a zero vector the full distance remains.
double wayAside(const ZrGePoint3d& from, const ZrGePoint3d& to, const ZrGeVector3d& sight)
{
    const ZrGeVector3d way = to - from;
    return (way - sight * way.dotProduct(sight)).length();
}

std::vector<ZrGePoint3d> pointsOf(const ZrDbEntity& entity, int kind, const ZrGePoint3d& place,
                                  const ZrGeVector3d& sight)
{
    ZrArray<ZrGePoint3d> found;
    ZrArray<int> ids;
    entity.getOsnapPoints(kind, 0, place, place, {}, found, ids, {});
    std::vector<ZrGePoint3d> points(found.begin(), found.end());
    const auto isThere = [&](const ZrGePoint3d& each) {
        return wayAside(each, place, sight) <= blurAt(place);
    };
    // The extension is asked only if none of the entity's own snap points is seen at the place.
    // Its point is added to the others, and callers compare it like them.
    const auto* const body = std::ranges::any_of(points, isThere)
                                 ? nullptr
                                 : ZrDbCutPointsPE::cast(entity.isA()->queryX(ZrDbCutPointsPE::desc()));
    if (const auto cut = body ? body->pointAt(entity, kind, place, sight) : std::nullopt)
        points.push_back(*cut);
    return points;
}

int kindOfMeasured(const ZrDbDimension& dimension, int index, const ZrDbPointRef& point)
{
    // A radius has its centre first and a point on the curve second; a diameter has points on the
    // curve only. For other dimensions a start is sought as an end, one kind standing for both.
    const bool isRadius = dimension.isKindOf(ZrDbRadialDimension::desc());
    if (isRadius || dimension.isKindOf(ZrDbDiametricDimension::desc()))
        return isRadius && index == 0 ? ZrDbPointRef::Centre : ZrDbPointRef::Nearest;
    return point.place == ZrDbPointRef::Start ? ZrDbPointRef::End : point.place;
}

bool ShownPoints::areOn(ZrDbObjectId id, const ZrDbDimAssoc& ties)
{
    const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
    const ZrDbObjectPointer<ZrDbDimension> dimension(ties.dimObjId());
    // Without a reference, a dimension or any piece in the block there is nothing to compare with,
    // and the ties count as right.
    if (!reference || !dimension || piecesOf(reference->blockTableRecord()).ids.empty())
        return true;
    // One point that is off is enough for false. A tie that remembers its object isn't content
    // with the line of a hatch.
    for (int i = 0; i < ZrDbDimAssoc::mostPoints; ++i)
        if (ties.pointRef(i).geometry == id &&
            !isOn(ties.pointRef(i), *dimension, i,
                  remembersObject(ties, i) ? EndOf::Object : EndOf::HatchLine))
            return false;
    return true;
}

bool ShownPoints::isOn(const ZrDbPointRef& point, const ZrDbDimension& dimension, int index, EndOf least)
{
    ZrGePoint3d place;
    if (!dimension.findMeasured(index, place))
        return true; // it has fewer
    // There may be no space. The lambda uses it unchecked, so it may be called only after the test
    // in the return below.
    const std::optional<MeasuredSpace> space = measuredSpace(dimension, point.geometry, place);
    const auto isAt = [&](const ZrGePoint3d& sought) {
        return isOf(point.geometry, space->toDimension,
                    {sought, kindOfMeasured(dimension, index, point), space->isOnSheet, least});
    };
    ZrGePoint3d foot = place; // of a size in a plan it may lie on an upper floor
    // The measured place is tried first, then its foot on the object, and that only outside a
    // sheet and if it is another place.
    return space && (isAt(place) || (!space->isOnSheet && dimension.findOnObject(index, foot) &&
                                     !foot.isEqualTo(place) && isAt(foot)));
}

bool ShownPoints::isOn(const ZrDbBlockReference& reference, const ZrGeMatrix3d& toDimension,
                       const Sought& sought)
{
    // Blocks are searched recursively through isOf(), so the depth is limited here. Beyond the
    // limit nothing counts as found.
    if (BlockDepth::isTooDeep())
        return false;
    const BlockDepth deeper;
    const auto& data = static_cast<const ZrDbImpBlockReference&>(*reference.impEntity());
    const Pieces& pieces = piecesOf(reference.blockTableRecord());
    // A corner that was found can still be turned down by m_isAnother, which is asked about ends
    // only and gets the place in the coordinates of the block.
    const auto isCorner = [&](const ZrGeMatrix3d& toPlace) {
        const std::optional<EndOf> found = findAmong(pieces, toPlace, sought);
        return found &&
               !(m_isAnother && sought.kind == ZrDbPointRef::End &&
                 m_isAnother(reference.blockTableRecord(), toPlace.inverse() * sought.place, *found));
    };
    // A reference may show its block in rows and columns. The matrices apply from right to left:
    // the block's own transform, the offset of the cell, then the way to the dimension.
    for (int row = 0; row < data.rows; ++row)
        for (int column = 0; column < data.columns; ++column)
            if (isCorner(toDimension * ZrGeMatrix3d::translation(data.offsetOf(column, row)) *
                         reference.blockTransform()))
                return true;
    return false;
}

static constexpr double endless = std::numeric_limits<double>::max();
// Stands for an unknown extent. Such a piece is never sorted out by its box, only by a closer
// look.
static constexpr FlatBox everywhere{{-endless, -endless}, {endless, endless}};

// Where in the plane of the block that place may be: it is known but for its height on the sheet.
static FlatBox reachOf(const ZrGeMatrix3d& toBlock, const ZrGePoint3d& place, bool isOnSheet)
{
    constexpr double upright = 1e-9;
    const ZrGePoint3d inBlock = toBlock * place;
    const ZrGeVector3d height = toBlock * ZrGeVector3d::kZAxis;
    // On a sheet the height of the place is unknown. If the block is tilted, moving along that
    // height also moves the place within its plane, so no part of it can be excluded.
    if (isOnSheet && std::hypot(height.x, height.y) > upright * height.length())
        return everywhere;
    FlatBox reach{{inBlock.x, inBlock.y}, {inBlock.x, inBlock.y}};
    // In a plan in meters it may be a symbol in millimeters.
    reach.swell(std::max(blurAt(inBlock), blurAt(place) * toBlock.scale()));
    return reach;
}

std::optional<EndOf> ShownPoints::findAmong(const Pieces& pieces, const ZrGeMatrix3d& toDimension,
                                            const Sought& sought)
{
    const ZrGeMatrix3d toBlock = toDimension.inverse();
    std::optional<EndOf> found;
    pieces.boxes.visit(reachOf(toBlock, sought.place, sought.isOnSheet), [&](std::size_t i) {
        const EndOf kind =
            pieces.ids[i].objectClass()->isDerivedFrom(ZrDbHatch::desc()) ? EndOf::HatchLine : EndOf::Object;
        // The smaller kind wins and the search goes on until all pieces within reach were visited.
        // The cheap comparisons come first, so a piece that couldn't improve the result is never
        // opened.
        if (kind <= sought.least && (!found || kind < *found) && isOf(pieces.ids[i], toDimension, sought))
            found = kind;
    });
    return found;
}

std::vector<ZrDbObjectId> ShownPoints::between(ZrDbObjectId block, const MeasuredSpace& space,
                                               const ZrGePoint3d& from, const ZrGePoint3d& to)
{
    // Goes by boxes alone: the pieces returned may lie near both places or anywhere between them,
    // without touching either.
    const Pieces& pieces = piecesOf(block);
    const ZrGeMatrix3d toBlock = space.toDimension.inverse();
    FlatBox reach = reachOf(toBlock, from, space.isOnSheet);
    reach.extend(reachOf(toBlock, to, space.isOnSheet));
    std::vector<ZrDbObjectId> there;
    pieces.boxes.visit(reach, [&](std::size_t i) { there.push_back(pieces.ids[i]); });
    return there;
}

bool ShownPoints::isOf(ZrDbObjectId piece, const ZrGeMatrix3d& toDimension, const Sought& sought)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(piece);
    if (!entity)
        return false;
    // What the inner block shows is tried first. If that fails, the reference is still asked for
    // snap points of its own below.
    if (const auto* const inner = ZrDbBlockReference::cast(entity.object());
        inner && isOn(*inner, toDimension, sought))
        return true;
    const MeasuredSpace space{toDimension, sought.isOnSheet};
    // The entity is asked in its own coordinates, but its points are compared in those of the
    // dimension, where the tolerance belongs. On a sheet the height doesn't count.
    return std::ranges::any_of(pointsOf(*entity, sought.kind, space.there(sought.place), space.sight()),
                               [&](const ZrGePoint3d& point) {
                                   const ZrGeVector3d way = toDimension * point - sought.place;
                                   return std::hypot(way.x, way.y, sought.isOnSheet ? 0 : way.z) <=
                                          blurAt(sought.place);
                               });
}

const ShownPoints::Outline& ShownPoints::outlineOf(ZrDbObjectId reference, int kind)
{
    // Opened only on the first request for this reference and kind. If that fails, the empty
    // outline is kept and returned from then on.
    const auto [known, isNew] = m_outlines.try_emplace({reference, kind});
    Outline& outline = known->second;
    const ZrDbObjectPointer<ZrDbEntity> entity(isNew ? reference : ZrDbObjectId());
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
    if (!entity || entity->getEdges(edges) != Zorv::eOk)
        return outline;
    ZrArray<ZrGePoint3d> points;
    for (const std::unique_ptr<ZrGeCurve3d>& edge : edges) {
        // The nearest point depends on the place asked about and can't be listed beforehand;
        // seenOn() works it out on the arcs.
        if (kind != ZrDbPointRef::Nearest)
            snapPoints(*edge, kind, {}, {}, points);
        if (edge->type() == ZrGe::kCircArc3d)
            outline.arcs.push_back(static_cast<const ZrGeCircArc3d&>(*edge));
    }
    outline.points.assign(points.begin(), points.end());
    return outline;
}

std::optional<ZrGePoint3d> ShownPoints::seenOn(ZrDbObjectId reference, int kind, const ZrGePoint3d& place,
                                               const ZrGeVector3d& sight)
{
    const double blur = blurAt(place);
    std::optional<ZrGePoint3d> foremost;
    // Returns true, which ends the search, only for a point at the place itself. Others that are
    // merely seen there compete, and the one farthest along the sight is kept: of heights 3 and 5
    // above the place, 5. With none, the result is empty.
    const auto see = [&](const ZrGePoint3d& point) {
        if (wayAside(place, point, sight) > blur)
            return false;
        if (!foremost || (point - *foremost).dotProduct(sight) > 0)
            foremost = point;
        return point.distanceTo(place) <= blur;
    };
    const Outline& outline = outlineOf(reference, kind);
    const bool isThere = std::ranges::any_of(outline.points, see) ||
                         std::ranges::any_of(outline.arcs, [&](const ZrGeCircArc3d& arc) {
                             const auto point = placeOnArc(arc, place, sight);
                             return point && see(*point);
                         });
    return isThere ? place : foremost;
}

ZrGePoint3d ShownPoints::withDepth(const ZrDbPointRef& point, int kind, const ZrGePoint3d& seen,
                                   const ZrGeVector3d& sight)
{
    const bool isCurve = point.geometry.objectClass()->isDerivedFrom(ZrDbCurve::desc());
    if (!isCurve && point.place != ZrDbPointRef::Insertion) // of which the reference itself has no points
        return seenOn(point.geometry, kind, seen, sight).value_or(seen);
    ZrGePoint3d place = seen;
    // Tried without a sight first: if the tie already leads to the seen place, its depth is right.
    if (point.find(place, {}) && place.distanceTo(seen) <= blurAt(seen))
        return seen;
    // The first try may have written to it, and the second has to start from the seen place again.
    place = seen;
    return point.find(place, sight) ? place : seen;
}

const ShownPoints::Pieces& ShownPoints::piecesOf(ZrDbObjectId block)
{
    // Callers hold the returned reference while inner blocks add entries of their own, so the
    // elements of m_blocks must stay where they are when it grows.
    if (const auto known = m_blocks.find(block); known != m_blocks.end())
        return known->second;
    std::vector<ZrDbObjectId> ids;
    std::vector<FlatBox> boxes;
    ZrDbQuickSpaceIterator walk;
    if (walk.setSpace(block))
        do {
            const ZrDbEntity* const entity = walk.impEntity();
            if (!entity)
                continue;
            // A piece whose extents can't be had still gets a box, the endless one. Ids and boxes
            // have to grow together, because the tree reports a box by its index and that index is
            // used for the ids.
            ZrDbExtents box;
            const bool hasEnds = entity->getGeomExtents(box) == Zorv::eOk && box.isValid();
            ids.emplace_back(walk.currentStub());
            boxes.push_back(
                hasEnds ? FlatBox{{box.minPoint().x, box.minPoint().y}, {box.maxPoint().x, box.maxPoint().y}}
                        : everywhere);
        } while (walk.nextStub());
    return m_blocks.emplace(block, Pieces{std::move(ids), BoxTree(std::move(boxes))}).first->second;
}

} // namespace zr
