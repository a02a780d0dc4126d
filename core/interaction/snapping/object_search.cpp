/*
 * Finds the one point that a user means by pointing near objects with object snaps on. gather
 * supplies the targets under the aperture; run then lets their points, faces, crossings and
 * remembered places go one by one through offer, where isIgnored throws out what can't be meant
 * and isBetter decides whether the newcomer replaces m_best. Ends that had to be moved to where
 * they are seen are noted in m_seenEnds before they are offered, as isIgnored would otherwise drop
 * them as hidden. crossingWith is a second way in, with a gathering of its own, while onlyObject,
 * rememberCentres and addPathStarts just read the targets already there.
 */
#include <algorithm>
#include <cmath>
#include <optional>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "base/snap_records.h"
#include "database/classic_print.h"
#include "database/curves/snap_points.h"
#include "database/local_points.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDimension.h"
#include "geometry/curves3d.h"
#include "geometry/intersect.h"
#include "geometry/plane.h"
#include "geometry/rounding.h"
#include "regeneration/seen_surfaces.h"
#include "requests/drawing_face.h"
#include "requests/pointer_moves.h"
#include "runtime/ZrPoint.h"
#include "selected/search_context.h"
#include "settings/product_texts.h"
#include "snapping/bent_faces.h"
#include "snapping/DizuDive.h"
#include "snapping/message_names.h"
#include "snapping/private/ObjectSnapSearch.h"
#include "snapping/seen_ends.h"
#include "snapping/snaps_in_space.h"
#include "variables/system_variables.h"
#include "viewports/sheet_places.h"
#include "viewports/view_scale.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

namespace
{
// What edges and entities are asked for, by the user's choice.
struct Asked {
    // The user's bit, and beside it the question put to curves and entities for it.
    int mode, asked;
};
constexpr Asked onEdges[] = {{SnapMode::Endpoint, zr::SnapEnd},
                             {SnapMode::Midpoint, zr::SnapMiddle},
                             {SnapMode::Centre, zr::SnapCentre},
                             {SnapMode::Quadrant, zr::SnapQuadrant},
                             {SnapMode::Perpendicular, zr::SnapPerpendicular},
                             {SnapMode::Tangent, zr::SnapTangent}};
constexpr Asked ofEntities[] = {{SnapMode::Node, zr::SnapNode},
                                {SnapMode::Insertion, zr::SnapInsertion},
                                {SnapMode::GeometricCentre, zr::SnapGeometricCentre}};

// A round curve in the user's plane has its quadrants where his axes lead, whatever its own ones are; in a
// block where those of the block do. None: another curve.
std::optional<ZrArray<ZrGePoint3d>> quadrantsOnAxes(const ZrGeCurve3d& curve, const SnapTarget& target)
{
    const ZrGeMatrix3d& block = target.toWorld();
    // Made unit vectors again, as a block can be scaled and the radius is multiplied in below.
    const ZrGeVector3d x = target.isNested() ? (block * ZrGeVector3d::kXAxis).normal() : csps->xAxis(),
                       y = target.isNested() ? (block * ZrGeVector3d::kYAxis).normal() : csps->yAxis();
    const auto* const arc = dynamic_cast<const ZrGeCircArc3d*>(&curve);
    // None sends the caller to the curve's own quadrants. An arc that passes none of the four
    // places gives an empty list instead, and then nothing is offered: one from 10 to 80 degrees
    // has no quadrant.
    if (!arc || !arc->normal().isParallelTo(x.crossProduct(y)))
        return {};
    ZrArray<ZrGePoint3d> points;
    for (const ZrGeVector3d& way : {x, y, -x, -y})
        if (const ZrGePoint3d point = arc->center() + way * arc->radius(); arc->isOn(point))
            points.append(point);
    return points;
}

// A line on a sheet meets the picture of what a viewport shows, whichever way that leans: its own start
// counts as lying beside that, behind where it is seen.
ZrGePoint3d baseBeside(const ZrGeCurve3d& curve, const ZrGePoint3d& base, const ZrViewport& viewport)
{
    constexpr double edgeOn = 1e-9;
    const ZrGeVector3d sight = viewport.cvdtwv(ZrGeVector3d::kZAxis);
    const auto* const line = dynamic_cast<const ZrGeLinearEnt3d*>(&curve);
    ZrGePlane plane;
    // In perspective there is no single direction of sight to move along. For curves other than
    // lines, isPlanar also fills the plane that is used below.
    if (viewport.projection().isPerspective() || (!line && !curve.isPlanar(plane)))
        return base;
    // For a line, up is perpendicular to it and lies in the plane of line and sight. So a line
    // also gets a plane through it, the one that faces the viewer as squarely as it can.
    const ZrGeVector3d along = line ? line->direction() : ZrGeVector3d(),
                       up = line ? along.crossProduct(along.crossProduct(sight)) : plane.normal();
    const double rise = up.dotProduct(sight);
    const ZrGePoint3d beside = line ? line->pointOnLine() : plane.pointOnPlane();
    // Slides the base along the sight until it meets that plane. With the plane at height 0, a
    // vertical sight of length 1 and base (3, 4, 7), the answer is (3, 4, 0). If the sight runs
    // within the plane, it would never arrive, and the base stays.
    return std::abs(rise) > edgeOn ? base - sight * ((base - beside).dotProduct(up) / rise) : base;
}

// With this variable set, texts offer no node.
bool keepsOldNodes(const ZrDbEntity& entity)
{
    return entity.isKindOf(ZrDbText::desc()) && getSysVarInt(L"OSNAPNODELEGACY");
}

ZrGePoint3d placeUnder(const ZrViewport& viewport, const ZrGePoint2d& pointer)
{
    return inWorld(LocalPoint::ofNumbers(viewport.cvuvtl(pointer)));
}
} // namespace

ObjectSnapSearch::ObjectSnapSearch(const ZrViewport& viewport, const ZrGePoint2d& pointer,
                                   const SnapQuestion& question)
    : m_aperture(viewport, pointer, question.typed.has_value()), m_question(question),
      m_pick(placeUnder(viewport, pointer))
{
}

FoundSnap ObjectSnapSearch::run()
{
    // In force until the end of the search.
    const SearchContext context(SelectionContext::ObjectSnap);
    gather();
    // Nothing is offered rather than a choice from an incomplete set.
    if (m_hasTooMany)
        return {};
    for (const SnapTarget& target : m_targets)
        offerPoints(target);
    offerFace();
    // A failure here discards also what the targets have already offered.
    if ((m_question.modes & SnapMode::Crossings) && !offerCrossings())
        return {};
    for (const FoundSnap& middle : m_middles)
        offer(middle);
    // Last on purpose: the points of the running command count only if nothing else has been
    // found.
    if (!m_question.isThroughSheet)
        offerRemembered();
    return m_best;
}

// Crosses the edges of the given object with those of the targets. Only the target's edge is
// lengthened here, so a crossing may lie beyond its drawn end. Edges that can't be extended, and
// the object itself, are passed over; an object that can't be opened gives an empty answer.
FoundSnap ObjectSnapSearch::crossingWith(ZrDbObjectId object)
{
    gather();
    const ZrDbObjectPointer<ZrDbEntity> first(object);
    if (!first)
        return {};
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
    first->getEdges(edges, true);
    for (const SnapTarget& target : m_targets)
        for (const SnapTarget::Edge& edge : target.edges()) {
            const std::unique_ptr<ZrGeCurve3d> longer(edge.curve->extendedCopy());
            if (target.id() == object || !longer)
                continue;
            for (const auto& own : edges) {
                const ZrGeCurveCurveInt3d crossings(*own, *longer, zr::ofSolids);
                for (int i = 0; i < crossings.numIntPoints(); ++i)
                    offer(SnapMode::Intersection, crossings.intPoint(i), target, edge.marker, object);
            }
        }
    return m_best;
}

// Null unless there is exactly one target, outside blocks and with edges, so that there's no doubt
// about which object is meant.
ZrDbObjectId ObjectSnapSearch::onlyObject() const
{
    const bool isAlone = m_targets.size() == 1 && !m_targets[0].isNested() && !m_targets[0].edges().empty();
    return isAlone ? m_targets[0].id() : ZrDbObjectId();
}

// Their places

void ObjectSnapSearch::offerPoints(const SnapTarget& target)
{
    // An entity that knows such places itself is asked once for each base and each chosen mode;
    // modes that aren't chosen get an empty list without asking. The marker is 0, as no edge
    // belongs to these points.
    if (target.hasOwnPlaces())
        for (const auto& [mode, asked] : onEdges)
            for (const ZrGePoint3d& base : m_question.bases)
                for (const ZrGePoint3d& point : (m_question.modes & mode)
                                                    ? target.pointsOnLines(asked, m_pick, base, m_aperture)
                                                    : ZrArray<ZrGePoint3d>())
                    offer(mode, point, target, 0);
    // An entity may both have places of its own and leave its edges to the general search; only
    // one that answers itself is left out here.
    if (!target.answersItself())
        for (const SnapTarget::Edge& edge : target.edges())
            offerEdge(target, edge);
    // These edges aren't searched for other modes: they count only for the ends at which they are
    // seen.
    if (m_question.modes & SnapMode::Endpoint)
        for (const SnapTarget::Edge& edge : target.edgesBeside())
            offerSeenEnds(target, edge);
    for (const auto& [mode, asked] : ofEntities) {
        const bool isOldNode = mode == SnapMode::Node && keepsOldNodes(target.entity());
        // A block within a block doesn't offer its own node, insertion or centre.
        const bool isInnerBlock = target.isNested() && target.entity().isKindOf(ZrDbBlockReference::desc());
        if ((m_question.modes & mode) && !isOldNode && !isInnerBlock)
            for (const ZrGePoint3d& point : target.points(asked, m_pick))
                offer(mode, point, target, 0);
    }
    // For other targets offerEdge finds the nearest place on each edge.
    if ((m_question.modes & SnapMode::Nearest) && (target.edges().empty() || target.hasOwnPlaces()))
        for (const ZrGePoint3d& point : target.pointsOnLines(zr::SnapNearest, m_pick, m_pick, m_aperture))
            offer(SnapMode::Nearest, point, target, 0);
    offerCustom(target);
}

void ObjectSnapSearch::offerCustom(const SnapTarget& target)
{
    // The point is a copy, because findSeenPlace may move it. The bases must not be empty, as the
    // first one is handed over.
    for (const ZrDbCustomOsnapMode* const mode : m_question.custom)
        for (ZrGePoint3d point : target.customPoints(*mode, m_pick, m_question.bases.front())) {
            if (snapsToEdgesInSpace(mode) && !findSeenPlace(target, point))
                continue;
            FoundSnap found{SnapMode::Custom, point, m_aperture.distanceTo(point), target.id()};
            found.custom = mode;
            // Offered without its target, so isIgnored leaves out the tests that ask the target.
            // For modes that snap to edges in space, findSeenPlace has made them before.
            offer(found);
        }
}

// A body offers all its corners and middles, also those at its back. False: nobody sees it.
bool ObjectSnapSearch::findSeenPlace(const SnapTarget& target, ZrGePoint3d& point)
{
    // If the point is the end of an edge, the place where that end is seen replaces it, and this
    // settles the matter. An edge without bounds has no ends to compare.
    for (const auto* const edges : {&target.edges(), &target.edgesBeside()})
        for (const SnapTarget::Edge& edge : *edges) {
            const bool endsThere = edge.curve->interval().isBounded() &&
                                   (point == edge.curve->startPoint() || point == edge.curve->endPoint());
            if (const auto seen =
                    endsThere ? seenEnd(m_aperture, *edge.curve, point, target.id()) : std::nullopt) {
                m_seenEnds.push_back(point = *seen);
                return true;
            }
        }
    // Any other point is judged by the rules for endpoints, and must not lie behind a face where
    // lines are hidden.
    return !isIgnored(SnapMode::Endpoint, point, &target) &&
           !(m_aperture.hidesLines() && isBehindFace(m_aperture.viewport(), point));
}

// A face can be snapped to in its middle, too, where no line of it is drawn.
void ObjectSnapSearch::offerFace()
{
    // Looking for faces is left out unless a chosen custom mode works in space.
    if (std::ranges::none_of(m_question.custom, is3DOsnapMode))
        return;
    const auto flat = faceUnder(LocalPoint::fromWorld(m_pick).numbers());
    const auto bent = bentFaceUnder(m_pick);
    for (const ZrDbObjectId id : {flat ? flat->entity : ZrDbObjectId(), bent ? bent->entity : ZrDbObjectId()})
        if (!id.isNull())
            offerCustom(SnapTarget(ZrDbObjectPointer<ZrDbEntity>(id), ZrGeMatrix3d::kIdentity, false));
}

void ObjectSnapSearch::offerEdge(const SnapTarget& target, const SnapTarget::Edge& edge)
{
    // One record serves all modes of the edge; each pass sets anew what differs, above all isOpen
    // and the base.
    FoundSnap found;
    found.entity = target.id();
    found.marker = edge.marker;
    found.edge = edge.curve;
    const auto offerAt = [&](int mode, const ZrGePoint3d& point) {
        found.mode = mode;
        found.point = point;
        found.distance = m_aperture.distanceTo(point);
        offer(found, &target);
    };
    if (m_question.modes & SnapMode::Nearest)
        offerAt(SnapMode::Nearest, m_aperture.nearestOn(*edge.curve));
    for (const auto& [mode, asked] : onEdges) {
        // An edge seen as a point has both ends in one place of the picture, so of this table only
        // its middle is offered.
        if (!(m_question.modes & mode) || (edge.isUpright && mode != SnapMode::Midpoint))
            continue;
        // A tangent to a line has its own permission to wait, apart from that for tangents to
        // curves.
        const bool touchesLine = mode == SnapMode::Tangent && edge.curve->isKindOf(ZrGe::kLinearEnt3d);
        const unsigned allows = touchesLine ? TangentToLineMayWait : static_cast<unsigned>(mode);
        found.isOpen = (osnpoint.deferral & allows) && !(m_question.modes & SnapMode::BasePointKnown);
        // The final point depends on the next one, so the place on the edge nearest to the pointer
        // stands for it until then.
        if (found.isOpen) {
            offerAt(mode, m_aperture.nearestOn(*edge.curve));
            continue;
        }
        // Only these two modes give different points for different bases; the others run once,
        // with the first base.
        const bool needsBase = mode & (SnapMode::Perpendicular | SnapMode::Tangent);
        const std::size_t bases = needsBase ? m_question.bases.size() : 1;
        for (std::size_t i = 0; i < bases; ++i) {
            found.base = m_question.bases[i];
            ZrArray<ZrGePoint3d> points;
            // An empty list from quadrantsOnAxes is an answer too and keeps the curve's own
            // quadrants out.
            if (const auto own =
                    mode == SnapMode::Quadrant ? quadrantsOnAxes(*edge.curve, target) : std::nullopt)
                points = *own;
            else
                zr::snapPoints(*edge.curve, asked, m_pick,
                               m_question.isThroughSheet && needsBase
                                   ? baseBeside(*edge.curve, found.base, m_aperture.viewport())
                                   : found.base,
                               points);
            // The search for the seen end is left out for an edge that can't beat the best find
            // anyway. A moved end must be noted before it's offered, or isIgnored would take it
            // for hidden.
            if (mode == SnapMode::Endpoint && m_aperture.hidesLines() && mayBeNearest(*edge.curve))
                for (ZrGePoint3d& point : points)
                    if (const auto seen = seenEnd(m_aperture, *edge.curve, point, target.id()))
                        m_seenEnds.push_back(point = *seen);
            if (isIgnoredMeant(mode, points, target))
                continue;
            for (const ZrGePoint3d& point : points)
                offerAt(mode, point);
        }
    }
}

// Unlike the ends in offerEdge, these must lie within the aperture.
void ObjectSnapSearch::offerSeenEnds(const SnapTarget& target, const SnapTarget::Edge& edge)
{
    for (const ZrGePoint3d& end : {edge.curve->startPoint(), edge.curve->endPoint()})
        if (const auto seen = seenEnd(m_aperture, *edge.curve, end, target.id());
            seen && m_aperture.contains(*seen)) {
            m_seenEnds.push_back(*seen);
            offer(SnapMode::Endpoint, *seen, target, edge.marker);
        }
}

// That is, a place on it.
bool ObjectSnapSearch::mayBeNearest(const ZrGeCurve3d& edge) const
{
    // No point of an edge is closer than its nearest place, so an edge farther away than the best
    // find can't win by distance. That argument fails if all finds are wanted, or if the best one
    // is of the less sure kinds, which also give way to something farther off.
    return !m_best.mode || m_question.wantsAll || m_best.isOpen || m_best.mode == SnapMode::Nearest ||
           m_aperture.distanceTo(m_aperture.nearestOn(edge)) <= m_best.distance;
}

// Whoever points at an end that is ignored doesn't mean the other one, far away.
bool ObjectSnapSearch::isIgnoredMeant(int mode, const ZrArray<ZrGePoint3d>& points,
                                      const SnapTarget& of) const
{
    constexpr double alike = 1e-6; // pixels
    const auto isOut = [&](const ZrGePoint3d& point) { return isIgnored(mode, point, &of); };
    if (std::ranges::none_of(points, isOut)) // as nearly always
        return false;
    // With an ignored end 3 pixels away and the other at 40, the edge offers nothing for this
    // mode. At 30 and 20 the nearer end is offered, and offer drops the ignored one.
    double ignored = HUGE_VAL, offered = HUGE_VAL;
    for (const ZrGePoint3d& point : points) {
        double& nearest = isOut(point) ? ignored : offered;
        nearest = std::min(nearest, m_aperture.distanceTo(point));
    }
    return ignored < offered - alike;
}

// Centres of curves that the pointer has passed, and what the running command offers.
void ObjectSnapSearch::offerRemembered()
{
    const DizuDive& snaps = GetDocGlobals()->part<DizuDive>();
    for (const DizuDive::Centre& centre : snaps.centres()) {
        const int mode = centre.isCentroid ? SnapMode::GeometricCentre : SnapMode::Centre;
        if ((m_question.modes & mode) && m_aperture.contains(centre.point))
            offer(
                {mode, centre.point, m_aperture.distanceTo(centre.point), centre.entity, {}, centre.marker});
    }
    for (const auto& [point, modes] : snaps.ArbitraryOsnapPoints()) {
        const int mode = modes & m_question.modes;
        const ZrGePoint3d place = inWorld(LocalPoint::ofNumbers(point));
        // Once one of these has been accepted, m_best.mode is set and the rest are passed over, so
        // their order in the list counts. A find carries a single mode: of 12, which has the bits
        // 8 and 4, mode & -mode leaves 4.
        if (!m_best.mode && mode && m_aperture.contains(place))
            offer({mode & -mode, place, m_aperture.distanceTo(place)}); // the lowest of them
    }
}

// Stores centres for offerRemembered in a later search. A centre outside the viewport's pixels is
// left out, since the pointer couldn't reach it there; with a sheet given, its place on the sheet
// is stored instead of that in the model.
void ObjectSnapSearch::rememberCentres(DizuDive& snaps, const ZrViewport* sheet) const
{
    const ZrViewport& viewport = m_aperture.viewport();
    const auto remember = [&](int mode, const ZrGePoint3d& place, const SnapTarget& target,
                              long long marker) {
        const ZrPoint<int> pixel = viewport.displayToPixel(m_aperture.seen(place));
        if ((m_question.modes & mode) && viewport.PointInViewport(pixel.x, pixel.y))
            snaps.AddToCenterPtList({sheet ? onSheet(viewport, *sheet, place) : place, target.id(), marker,
                                     mode == SnapMode::GeometricCentre});
    };
    for (const SnapTarget& target : m_targets) {
        for (const SnapTarget::Edge& edge : target.edges()) {
            ZrArray<ZrGePoint3d> centres;
            zr::snapPoints(*edge.curve, zr::SnapCentre, m_pick, m_pick, centres);
            for (const ZrGePoint3d& centre : centres)
                remember(SnapMode::Centre, centre, target, edge.marker);
        }
        if (m_question.modes & SnapMode::GeometricCentre)
            for (const ZrGePoint3d& centre : target.points(zr::SnapGeometricCentre, m_pick))
                remember(SnapMode::GeometricCentre, centre, target, 0);
    }
}

// Of each edge the end that is nearer; all of them end in one place.
void ObjectSnapSearch::addPathStarts(PathStarts& starts) const
{
    constexpr std::size_t most = 5;
    // Means something only once there are ends. The caller must pass a record without any: with
    // ends already in it, this 0 would shut out nearly every other one.
    double nearest = 0;
    for (const SnapTarget& target : m_targets) {
        if (target.entity().isKindOf(ZrDbDimension::desc()) && !target.isNested())
            starts.dimension = target.id();
        for (const SnapTarget::Edge& edge : target.edges()) {
            const ZrGeCurve3d& curve = *edge.curve;
            // Every edge is listed here, before the tests for usable ends below.
            starts.edges.push_back(edge.curve);
            if (edge.isUpright || !curve.interval().isBounded() || curve.isClosed())
                continue;
            if (curve.type() == ZrGe::kLineSeg3d)
                starts.parallel.push_back({m_aperture.nearestOn(curve), edge.curve, target.id()});
            const ZrGePoint3d from = curve.startPoint(), to = curve.endPoint();
            // At equal distance the start is taken.
            const ZrGePoint3d end = m_aperture.distanceTo(from) <= m_aperture.distanceTo(to) ? from : to;
            const double distance = m_aperture.distanceTo(end), allowed = 1e-9;
            if (!m_aperture.contains(end) || isIgnored(SnapMode::Endpoint, end, &target) ||
                (!starts.ends.empty() && distance > nearest + allowed))
                continue;
            // Ends at distances 4, 4, 2 and 3 leave only the third: 2 clears the first two, and 3
            // is then too far. Those equally near are collected up to the limit, and further ones
            // are dropped.
            if (distance < nearest - allowed)
                starts.ends.clear();
            nearest = distance;
            if (starts.ends.size() < most)
                starts.ends.push_back({end, edge.curve, target.id()});
        }
    }
}

// Their choice

void ObjectSnapSearch::offer(int mode, const ZrGePoint3d& point, const SnapTarget& target, long long marker,
                             ZrDbObjectId other)
{
    offer({mode, point, m_aperture.distanceTo(point), target.id(), other, marker}, &target);
}

void ObjectSnapSearch::offer(const FoundSnap& found, const SnapTarget* of)
{
    // The gate for every find, whatever its source: what is ignored here reaches neither the list
    // of all finds nor the choice of the best.
    if (isIgnored(found.mode, found.point, of))
        return;
    if (m_question.wantsAll)
        m_all.push_back(found);
    if (isBetter(found))
        m_best = found;
}

// Nobody means a place of a line where it is cut away, or right behind the face at which he points, such as
// the middle of an upright edge that is seen from above. Middles of round curves may lie there. Who pulls an
// object a little still touches it, and doesn't mean its other end.
bool ObjectSnapSearch::isIgnored(int mode, const ZrGePoint3d& point, const SnapTarget* of) const
{
    // Modes whose points lie on the drawn line itself. Centres and nodes are missing, as they can
    // be meant where no line is seen.
    constexpr int onLines = SnapMode::Endpoint | SnapMode::Midpoint | SnapMode::Quadrant | SnapMode::Nearest |
                            SnapMode::Perpendicular | SnapMode::Tangent | SnapMode::Intersection;
    constexpr int marks = SnapMode::Endpoint | SnapMode::Midpoint | SnapMode::Centre | SnapMode::Quadrant |
                          SnapMode::Node | SnapMode::Insertion | SnapMode::GeometricCentre;
    // Being below the user's plane rules out any mode. A pulled object loses marks outside the
    // aperture. Places on lines must not be hidden, unless noted as seen ends, and must be visible
    // on the target and, through a sheet, on that sheet. Without a target the tests that need one
    // are left out.
    return (m_question.ignoresBelow && isBelowUser(point)) ||
           ((mode & marks) && of && of->isPulled && !m_aperture.contains(point)) ||
           ((mode & onLines) &&
            ((m_aperture.hides(point) && std::ranges::count(m_seenEnds, point) == 0) ||
             (of && !of->isSeenAt(point)) ||
             (m_question.isThroughSheet && !isShownOnSheet(m_aperture.viewport(), point))));
}

bool ObjectSnapSearch::isBelowUser(const ZrGePoint3d& point) const
{
    constexpr double allowed = 1e-6;
    ZrGePoint3d own;
    cvwtu(point.data(), own.data());
    // Measured from the current elevation, not from the plane's zero: at elevation 2 a point at
    // height 1.5 is below. Rounding errors under the allowance don't count.
    return own.z - currentElevation() <= -allowed;
}

namespace
{
double heightOverUser(const ZrGePoint3d& world)
{
    ZrGePoint3d own;
    cvwtu(world.data(), own.data());
    // Without sign: a point as far below the plane as another is above it counts as equally near.
    return std::abs(own.z - currentElevation());
}

bool isOfKind(ZrDbObjectId id, const ZrRxClass* kind)
{
    const ZrRxClass* const own = id.objectClass();
    // An id without a class is of no kind.
    return own && own->isDerivedFrom(kind);
}
} // namespace

// Of places seen in one: the nearer one to what was typed, to the user's plane, or to his eye. Where faces
// hide what lies behind them, a click means what is seen: the eye comes first.
bool ObjectSnapSearch::liesBefore(const ZrGePoint3d& point, const ZrGePoint3d& other) const
{
    constexpr double allowed = 1e-9;
    // What was typed decides first, and only if both are equally far from it do height and depth
    // follow. The tolerance grows with the distance, as rounding errors do.
    if (const auto& typed = m_question.typed) {
        const double away = point.distanceTo(*typed), otherAway = other.distanceTo(*typed);
        if (std::abs(away - otherAway) > allowed * (1 + away))
            return away < otherAway;
    }
    const double height = heightOverUser(point), otherHeight = heightOverUser(other);
    const ZrViewport& viewport = m_aperture.viewport();
    // Positive when the first point is nearer to the eye.
    const double nearer = viewport.cvwtd(point).z - viewport.cvwtd(other).z;
    const bool isSeenApart = std::abs(nearer) > allowed * (1 + height);
    const bool differsInHeight = std::abs(height - otherHeight) > allowed * (1 + height);
    // With heights 0 and 5, the point in the plane wins even if the other is nearer to the eye;
    // with hidden lines the eye decides, if it sees a difference. Places alike in both respects
    // answer false, so the earlier find stays.
    return differsInHeight && !(m_aperture.hidesLines() && isSeenApart) ? height < otherHeight
                                                                        : isSeenApart && nearer > 0;
}

// Nobody can point at one of two places within a pixel: from afar he means the corner of a fence, not where
// the post there crosses it.
bool ObjectSnapSearch::isMarkBeside(const FoundSnap& crossing, const FoundSnap& mark) const
{
    constexpr int marks = SnapMode::Endpoint | SnapMode::Centre | SnapMode::Node | SnapMode::Insertion;
    // The size of a pixel is taken in units of the view. For typed coordinates the rule is off, as
    // they can tell such places apart.
    return (crossing.mode & SnapMode::Crossings) && (mark.mode & marks) && !m_question.typed &&
           mark.point.distanceTo(crossing.point) < m_aperture.viewport().scale().displayPerPixel;
}

// Any place of a line is worth less than one that the next point decides, and that less than a certain one.
// But who clicks on the rim of a small wheel doesn't mean its own centre.
static int surenessOf(const FoundSnap& found, const FoundSnap& other)
{
    constexpr int centres = SnapMode::Centre | SnapMode::GeometricCentre;
    const bool isOnRim = (other.mode & centres) && other.entity == found.entity;
    // Usually 0 for any place on a line, 1 for an open point and 2 for a certain one. An open
    // tangent on a circle rises to 2 against the centre of the same circle, so distance decides
    // between them and a click on the rim gets the tangent.
    return found.mode == SnapMode::Nearest ? 0 : found.isOpen && !isOnRim ? 1 : 2;
}

// The nearer one; but what is less sure gives way to any other in the aperture, and a block's insertion to
// those of its attributes, unless the user points at it.
bool ObjectSnapSearch::isBetter(const FoundSnap& found) const
{
    // The first find that isn't ignored is taken whatever its distance. From here on the order of
    // the rules matters, as the first that applies decides.
    if (!m_best.mode)
        return true;
    // The attribute wins even from farther away, unless the block's own insertion is both nearer
    // and inside the aperture.
    if (found.mode == SnapMode::Insertion && m_best.mode == SnapMode::Insertion &&
        isOfKind(found.entity, ZrDbAttribute::desc()) &&
        isOfKind(m_best.entity, ZrDbBlockReference::desc()) &&
        !(m_best.distance < found.distance && m_aperture.contains(m_best.point)))
        return true;
    // Asked both ways round, so the mark wins over the crossing whichever was offered first.
    if (isMarkBeside(m_best, found))
        return true;
    if (isMarkBeside(found, m_best))
        return false;
    constexpr double leastTyped = 1e-6; // pixels: in slanted views numbers are rounded
    // A tie is almost exact equality for a pointer, but up to a millionth of a pixel for typed
    // coordinates.
    const double allowed = std::max(1e-12 * m_best.distance, m_question.typed ? leastTyped : 0);
    const bool isTie = std::abs(found.distance - m_best.distance) <= allowed;
    // In a tie a custom find replaces what is there; others are compared by liesBefore.
    const bool isCloser =
        isTie ? found.custom || liesBefore(found.point, m_best.point) : found.distance < m_best.distance;
    const int sure = surenessOf(found, m_best), before = surenessOf(m_best, found);
    if (sure == before)
        return isCloser;
    // A less sure find wins only if it's closer and the best lies outside the aperture. A surer
    // one needs just one of the two: an endpoint 6 pixels off, but inside the aperture, replaces a
    // nearest point at 0.
    return sure < before ? isCloser && !m_aperture.contains(m_best.point)
                         : isCloser || m_aperture.contains(found.point);
}
