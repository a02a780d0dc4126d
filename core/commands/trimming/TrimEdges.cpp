/*
 * Finds the places where a curve is met by the objects that may cut it or stop its prolongation.
 * The modes and the chosen edges are set first; cutsOf and beyond then take the geometry of the
 * curve or of its prolongation, collect candidates for it and intersect it with their edges.
 * Without a choice the candidates come from a query of the current view. With one they come from
 * the chosen set, narrowed by a tree of boxes that is built when first needed and that follow
 * keeps up to date while edges are changed and split.
 */
#include "trimming/private/TrimEdges.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "application/current_drawing.h"
#include "boundaries/boundary_command.h"
#include "database/crossings.h"
#include "database/local_points.h"
#include "database/open_objects.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbExtents.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbMline.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbSpline.h"
#include "database/ZrDbText.h"
#include "geometry/box_tree.h"
#include "geometry/intersect.h"
#include "geometry/place_search.h"
#include "geometry/rounding.h"
#include "regeneration/seen_parts.h"
#include "regeneration/seen_surfaces.h"
#include "selection/ZrQueryEntity.h"
#include "throat/LongChange.h"
#include "trimming/private/curve_edits.h"
#include "variables/system_variables.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"
#include "window/view_extents.h"

namespace
{
constexpr int kEdgesOnly = RejectBit::NoEdge | RejectBit::OtherSpace;

ZrGeVector3d viewDirection()
{
    return GetCurVP()->settings().view.direction.normal();
}

// PROJMODE: edges meet in space, as seen on the user's plane, or as they are seen.
std::optional<ZrGePlane> planeOfCrossings()
{
    enum { InSpace, UsersPlane, AsSeen };
    // The enumerators stand for 0, 1 and 2 in this order; any value but 0 and 2 means the user's
    // plane.
    switch (getSysVarInt(L"PROJMODE")) {
    case InSpace: return {};
    case AsSeen: return ZrGePlane(ZrGePoint3d(), viewDirection());
    default: return ZrGePlane(inWorld(LocalPoint()), inWorld(localUp));
    }
}

// Texts cut with a frame that leaves them some room.
ZrArray<ZrGePoint3d> frameRound(ZrArray<ZrGePoint3d> corners, double room)
{
    // The corners must go round the frame, so that 1 and 3 are the neighbours of 0. Corner 0 moves
    // back in both directions and corner 2 forward in both, which shifts the sides outwards by
    // room.
    const ZrGeVector3d along = (corners[1] - corners[0]).normal() * room,
                       up = (corners[3] - corners[0]).normal() * room;
    corners[0] += -along - up;
    corners[1] += along - up;
    corners[2] += along + up;
    corners[3] += up - along;
    return corners;
}

ZrArray<ZrGePoint3d> frameOf(const ZrDbEntity& entity)
{
    ZrArray<ZrGePoint3d> corners;
    // The room is a quarter of the frame's height: a frame 8 high is widened by 2 on its sides.
    if (const auto* const line = ZrDbText::cast(&entity);
        line && line->getBoundingPoints(corners) == Zorv::eOk && corners.length() == 4)
        return frameRound(corners, corners[0].distanceTo(corners[3]) / 4);
    const auto* const text = ZrDbMText::cast(&entity);
    if (text && text->getBoundingPoints(corners) == Zorv::eOk && corners.length() == 4)
        return frameRound(corners, text->textHeight() / 3);
    return {};
}

// Without what is clipped away or lies on hidden layers.
TrimEdges::Shapes seenEdgesOf(const ZrDbBlockReference& reference)
{
    TrimEdges::Shapes seen;
    forEachSeenPart(reference.objectId(), [&](const SeenPart& part) {
        std::ranges::move(part.edges(), std::back_inserter(seen));
        return true;
    });
    return seen;
}

// Where the user sees a curve run. Endless ones leave the sheet.
void addWays(const ZrGeCurve3d& shape, std::vector<SeenWay>& path)
{
    constexpr double endless = 1e6, fineness = 100; // parts of the view's height
    // In a view 10 high, reach is 0.1, and an endless line is drawn out by 1e7 to either side.
    const double height = GetCurVP()->settings().view.height, reach = height / fineness;
    ZrArray<ZrGePoint3d> points;
    ZrArray<double> params;
    const ZrGeInterval range = shape.interval();
    if (const auto* const line = dynamic_cast<const ZrGeLinearEnt3d*>(&shape); line) {
        const ZrGeVector3d way = line->direction().normal() * (height * endless);
        const ZrGePoint3d base = line->pointOnLine();
        points.append(range.isBoundedBelow() ? shape.startPoint() : base - way);
        points.append(range.isBoundedAbove() ? shape.endPoint() : base + way);
    } else {
        // Keeps a huge curve from being cut into too many pieces in a close view: at height 1 and
        // an extent of 1000, the samples may be off by 0.1 instead of 0.01.
        const double coarsest =
            shape.orthoBoundBlock().minPoint().distanceTo(shape.orthoBoundBlock().maxPoint());
        shape.getSamplePoints(range.lowerBound(), range.upperBound(), std::max(reach, coarsest / 1e4), points,
                              params);
    }
    const auto seen = [](const ZrGePoint3d& point) {
        const ZrGePoint3d place = GetCurVP()->cvwtd(point);
        return ZrGePoint2d(place.x, place.y);
    };
    for (int i = 1; i < points.length(); ++i)
        path.push_back({seen(points[i - 1]), seen(points[i]), reach});
}

// What the curve would be drawn on if it went on at one end.
std::unique_ptr<ZrGeCurve3d> prolongationOf(const ZrDbCurve& curve, bool atStart)
{
    std::vector<std::unique_ptr<ZrGeCurve3d>> own, all;
    if (curve.getEdges(own, false) != Zorv::eOk || curve.getEdges(all, true) != Zorv::eOk || all.empty())
        return nullptr;
    // With three edges of its own and five in all, index 3 goes on at the end and 4 at the start.
    if (all.size() == own.size() + 2) // behind the others, that of the end first
        return std::move(all[own.size() + atStart]);
    // Arcs take the first of the edges asked for with prolongation; other curves go on straight
    // along their tangent.
    const ZrGeCurve3d& shape = *own.front();
    if (shape.isKindOf(ZrGe::kCircArc3d) || shape.isKindOf(ZrGe::kEllipArc3d))
        return std::move(all.front());
    ZrGePoint3d end;
    if (!(atStart ? shape.hasStartPoint(end) : shape.hasEndPoint(end)))
        return nullptr;
    const ZrGeInterval range = shape.interval();
    // The derivative points into the curve at its start, so there it is turned round. A curve
    // without an end on this side has returned null above.
    const ZrGeVector3d way = shape.derivative(atStart ? range.lowerBound() : range.upperBound(), 1);
    return std::make_unique<ZrGeRay3d>(end, atStart ? -way : way);
}
} // namespace

void TrimEdges::countAsUserWants(bool isQuick)
{
    m_plane = planeOfCrossings();
    m_areProlonged = !isQuick && getSysVarInt(L"EDGEMODE") == 1;
    // Hatches are left out only in the quick mode and with the lowest bit of TRIMEDGES set. The
    // boxes of chosen edges depend on this, hence the second look when it changes. A change of
    // prolongation needs none, as chosenNear doesn't use the boxes then.
    const bool before = std::exchange(m_hatchesCut, !isQuick || !(getSysVarInt(L"TRIMEDGES") & 1));
    if (m_hatchesCut != before)
        lookAgain();
}

// Where chosen edges lie, seen along the Z axis. Later ones are looked at one by one, until they are many.
class TrimEdges::Places
{
public:
    // What is there from the start.
    void expect(ZrDbObjectId edge, const zr::FlatBox& box) { m_sorted.push_back({edge, box}); }
    // The tree knows places by their position in m_sorted, so this must run after expect and after
    // each merge, before near is asked.
    void sort()
    {
        std::vector<zr::FlatBox> boxes;
        for (const Place& each : m_sorted)
            boxes.push_back(each.box);
        m_tree = zr::BoxTree(std::move(boxes));
    }

    void put(ZrDbObjectId edge, const zr::FlatBox& box)
    {
        // Rebuilding for each new edge would be slow, so new ones wait in a list until it has
        // grown with the rest: beside 800 sorted places, the 164th later one brings the merge.
        constexpr std::size_t few = 64, share = 8;
        m_later.push_back({edge, box});
        if (m_later.size() < few + m_sorted.size() / share)
            return;
        m_sorted.insert(m_sorted.end(), m_later.begin(), m_later.end());
        m_later.clear();
        sort();
    }

    SSet near(const zr::FlatBox& box) const
    {
        SSet found;
        m_tree.visit(box, [&](std::size_t i) { found.add(m_sorted[i].edge); });
        for (const Place& each : m_later)
            if (each.box.meets(box))
                found.add(each.edge);
        return found;
    }

private:
    struct Place {
        ZrDbObjectId edge;
        zr::FlatBox box;
    };
    std::vector<Place> m_sorted, m_later; // one that grew stands there twice
    zr::BoxTree m_tree{{}};
};

void TrimEdges::choose(std::optional<SSet> objects)
{
    // No value means that whatever is found in the view may cut; an empty set means that nothing
    // does.
    m_chosen = std::move(objects);
    lookAgain();
}

void TrimEdges::follow(ZrDbObjectId changed, bool hasGrown, const ZrDbObjectIdArray& pieces)
{
    // Without a choice nothing is kept that could grow stale, and pieces of an object that is no
    // edge don't become edges.
    if (!m_chosen || m_chosen->find(changed) < 0)
        return;
    m_chosen->addMultiple(pieces, false);
    if (!m_places)
        return;
    // An edge that only shrank still lies within its old box, so a new one is needed just after
    // growth.
    if (hasGrown)
        m_places->put(changed, boxOf(changed));
    for (const ZrDbObjectId each : pieces)
        m_places->put(each, boxOf(each));
}

static zr::FlatBox boxAround(const ZrGeCurve3d& shape)
{
    constexpr double endless = HUGE_VAL;
    // An endless edge may be met anywhere, so its box covers the whole plane.
    if (!shape.interval().isBounded())
        return {{-endless, -endless}, {endless, endless}};
    const ZrGeBoundBlock3d box = shape.orthoBoundBlock();
    return {{box.minPoint().x, box.minPoint().y}, {box.maxPoint().x, box.maxPoint().y}};
}

static zr::FlatBox boxAround(const TrimEdges::Shapes& shapes)
{
    constexpr double endless = HUGE_VAL;
    // Begins inside out, so that the first box extends it to just its own size.
    zr::FlatBox all{{endless, endless}, {-endless, -endless}};
    for (const auto& each : shapes)
        all.extend(boxAround(*each));
    return all;
}

zr::FlatBox TrimEdges::boxOf(ZrDbObjectId id) const
{
    const ZrDbObjectPointer<ZrDbEntity> edge(id);
    return boxAround(edge ? edgesOf(*edge) : Shapes());
}

SSet TrimEdges::chosenNear(const Shapes& own) const
{
    // The boxes lie in the world's XY plane and hold edges as they are drawn. Seen from another
    // direction, or when edges are prolonged, a crossing may lie outside them, and the whole
    // choice has to be tried.
    const bool isSeenFromAbove = !m_plane || m_plane->normal().isParallelTo(ZrGeVector3d::kZAxis);
    if (m_areProlonged || !isSeenFromAbove)
        return *m_chosen;
    if (!m_places) {
        const auto places = std::make_shared<Places>();
        for (const ent_id& each : *m_chosen) {
            // When stopped, m_places stays unset, so a half-filled index isn't used later.
            if (zr::isStopped())
                return SSet();
            places->expect(each.entity, boxOf(each.entity));
        }
        places->sort();
        m_places = places;
    }
    zr::FlatBox here = boxAround(own);
    // Gives way to rounding, so that an edge that just touches the curve is still found. The
    // margin grows with the size: for a diagonal of 999 it is 0.001.
    here.swell(1e-6 * (1 + here.min.distanceTo(here.max)));
    return m_places->near(here);
}

bool TrimEdges::isSeenFromEdge(const ZrDbCurve& curve) const
{
    constexpr double edgeOn = 1e-6;
    if (ZrDb3dPolyline::cast(&curve) || ZrDbSpline::cast(&curve)) // they are cut in space
        return false;
    ZrGePlane plane;
    ZrDb::Planarity planarity = ZrDb::kNotPlanar;
    // If the normals are at right angles, the curve's plane is seen as a line. Crossings in space
    // have no such view, so the answer is false without m_plane.
    return m_plane && curve.getPlane(plane, planarity) == Zorv::eOk && planarity == ZrDb::kPlanar &&
           std::abs(plane.normal().dotProduct(m_plane->normal())) < edgeOn;
}

// What an object cuts with depends on its kind: blocks with their visible parts, texts with their
// frame, and the rest with their own edges. Prolongation is asked for only in the last case.
TrimEdges::Shapes TrimEdges::edgesOf(const ZrDbEntity& entity) const
{
    if (const auto* const reference = ZrDbBlockReference::cast(&entity))
        return seenEdgesOf(*reference);
    Shapes edges;
    if (!m_hatchesCut && ZrDbHatch::cast(&entity))
        return edges;
    const ZrArray<ZrGePoint3d> frame = frameOf(entity);
    for (int i = 0; i < frame.length(); ++i)
        edges.push_back(std::make_unique<ZrGeLineSeg3d>(frame[i], frame[(i + 1) % frame.length()]));
    if (edges.empty())
        entity.getEdges(edges, m_areProlonged);
    return edges;
}

// Unless what meets it may lie elsewhere on the screen.
bool TrimEdges::lieAlongCurve() const
{
    // In space or along the view direction, whatever meets the curve also touches it on the
    // screen, so that a search along its path finds it.
    return !m_areProlonged && (!m_plane || m_plane->normal().isParallelTo(viewDirection()));
}

SSet TrimEdges::candidates(const Shapes& own) const
{
    if (m_chosen)
        return chosenNear(own);
    ZrQueryEntity query;
    // Otherwise the crossing may lie apart from the curve on the screen, and the whole window is
    // searched.
    if (!lieAlongCurve()) {
        const DisplayRect seen = GetCurVP()->scale().window;
        return query.DoCrossing({seen.xMin, seen.yMin}, {seen.xMax, seen.yMax}, QueryFlag::TopLevel,
                                kEdgesOnly);
    }
    std::vector<SeenWay> path;
    for (const auto& shape : own)
        addWays(*shape, path);
    return query.DoNear(path, QueryFlag::TopLevel, kEdgesOnly);
}

// Gives the points in the order in which the edges are tried, not along the curve; callers that
// need an order must sort.
ZrArray<ZrGePoint3d> TrimEdges::crossings(Shapes own, ZrDbObjectId id, bool withItself) const
{
    ZrArray<ZrGePoint3d> points;
    if (own.empty())
        return points;
    // Has to come before own is moved into meetings.
    const SSet others = candidates(own);
    const ZrViewport& viewport = *GetCurVP();
    // Faces are asked for only when edges are found by sight. Chosen edges count whole, even where
    // something covers them.
    const auto faces = !m_chosen && lieAlongCurve()
                           ? hidingFaces(viewport, viewport.settings().view, viewport.scale().window)
                           : nullptr;
    const EntityCrossings meetings(std::move(own), m_plane ? &*m_plane : nullptr);
    for (const ent_id& each : others)
        if (const ZrDbObjectPointer<ZrDbEntity> edge(each.entity);
            edge && (withItself || each.entity != id)) {
            Shapes shapes = edgesOf(*edge);
            if (faces)
                shapes = partsBefore(*faces, std::move(shapes));
            meetings.add(std::move(shapes), points);
        }
    return points;
}

// Turns crossings into parameters along the curve, sorted and without repeats.
TrimEdges::Cuts TrimEdges::cutsOf(const ZrDbCurve& curve, ZrDbObjectId id) const
{
    Shapes own;
    curve.getEdges(own, false);
    Cuts cuts;
    std::vector<double>& params = cuts.params;
    const std::unique_ptr<ZrGeCurve3d> shape(curve.toGeCurve());
    // The search answers in parameters of the geometry, so it serves only where countsAs agrees
    // that the curve uses them; otherwise paramNear asks the curve.
    const std::optional<zr::PlaceSearch> search =
        shape && countsAs(curve, *shape) ? std::optional<zr::PlaceSearch>(*shape) : std::nullopt;
    // The curve itself is left out here, since its crossings with itself are added below.
    for (const ZrGePoint3d& point : crossings(std::move(own), id, false))
        params.push_back(search ? search->paramOf(point) : paramNear(curve, point));
    // With chosen edges, a curve cuts itself only if it is one of them.
    if (shape && shape->interval().isBounded() && (!m_chosen || m_chosen->find(id) >= 0))
        for (const SelfCrossing& each : selfCrossings(*shape)) {
            // The curve passes such a point twice, so both parameters are cuts.
            params.insert(params.end(), {each.first, each.second});
            cuts.isByItself = true;
        }
    std::ranges::sort(params);
    const auto same = [&](double a, double b) { return isSamePlaceOn(curve, a, b); };
    // Only neighbours are compared, which is why the sort comes first.
    params.erase(std::unique(params.begin(), params.end(), same), params.end());
    return cuts;
}

ZrArray<ZrGePoint3d> TrimEdges::beyond(const ZrDbCurve& curve, ZrDbObjectId id, bool atStart) const
{
    Shapes own;
    if (auto shape = prolongationOf(curve, atStart))
        own.push_back(std::move(shape));
    if (const auto* const ray = own.empty() ? nullptr : dynamic_cast<const ZrGeRay3d*>(own.front().get());
        ray && !m_chosen && lieAlongCurve())
        if (auto near = nearCrossings(*ray, id); !near.isEmpty())
            return near;
    // Here the curve's own edges count too, as its prolongation may run into them. Without a
    // prolongation the list is empty, and so is the answer.
    return crossings(std::move(own), id, true);
}

// Full drawings have thousands of edges along an endless line, and the first one is near.
ZrArray<ZrGePoint3d> TrimEdges::nearCrossings(const ZrGeRay3d& ray, ZrDbObjectId id) const
{
    constexpr double first = 1.0 / 64, last = 1; // parts of the view's height
    const double height = GetCurVP()->settings().view.height;
    const ZrGePoint3d start = ray.startPoint();
    // Tries 1/64, 1/16, 1/4 and the whole of the view's height: in a view 64 high, lengths of 1,
    // 4, 16 and 64.
    for (double part = first; part <= last; part *= 4) {
        Shapes piece;
        piece.push_back(std::make_unique<ZrGeLineSeg3d>(start, start + ray.direction() * (part * height)));
        auto points = crossings(std::move(piece), id, true);
        // An edge that touches the very end of the curve isn't something to extend to, so the
        // search goes on until a point lies farther away. An empty answer makes beyond search the
        // whole ray.
        if (std::ranges::any_of(points, [&](const auto& each) {
                return each.distanceTo(start) > zr::roundingOnCurves(start);
            }))
            return points;
    }
    return {};
}

std::vector<TrimEdges::EdgeShapes> TrimEdges::shapesIn(const ZrDbEntity& area, ZrDbObjectId id) const
{
    ZrDbExtents extents;
    if (area.getGeomExtents(extents) != Zorv::eOk)
        return {};
    SSet others;
    // Chosen edges are handed over wherever they lie; otherwise those count that cross the box of
    // the area as it is seen.
    if (m_chosen) {
        others = *m_chosen;
    } else {
        const DisplayRect seen = boxInView(extents).value_or(DisplayRect());
        ZrQueryEntity query;
        others =
            query.DoCrossing({seen.xMin, seen.yMin}, {seen.xMax, seen.yMax}, QueryFlag::TopLevel, kEdgesOnly);
    }
    std::vector<EdgeShapes> found;
    for (const ent_id& each : others)
        if (const ZrDbObjectPointer<ZrDbEntity> edge(each.entity);
            edge && each.entity != id && !ZrDbHatch::cast(edge))
            found.push_back({each.entity, edgesOf(*edge)});
    return found;
}

ZrDbObjectId TrimEdges::multilineAt(const ZrGePoint3d& place, ZrDbObjectId besides) const
{
    constexpr double near = 1e-6;
    Shapes there;
    // The search wants edges, so a tiny slanted line stands for the point. What it finds is then
    // measured against the place itself.
    there.push_back(std::make_unique<ZrGeLineSeg3d>(place, place + ZrGeVector3d(near, near, 0)));
    for (const ent_id& each : candidates(there)) {
        const ZrDbObjectPointer<ZrDbMline> lines(each.entity);
        if (!lines || each.entity == besides)
            continue;
        for (const auto& shape : edgesOf(*lines))
            if (shape->distanceTo(place) < near)
                return each.entity;
    }
    return {};
}
