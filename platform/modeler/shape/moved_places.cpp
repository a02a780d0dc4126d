/*
 * Finds where something measured on a shape lies once the shape has changed: a snapped place, a
 * flat face under a place, or the edges that go on. Snapped places pass through one object that
 * picks a method by snap kind, finds the old corner, edge or rim in the shape before, and looks
 * for its counterpart by joined numbers first, then by faces and geometry. An empty result means
 * that the place is lost, while one that nothing is known about stays where it was. Flat faces are
 * found with a ray through the place along the normal.
 */
#include "modeler/moved_places.h"

#include <algorithm>
#include <cmath>

#include "database/curves/snap_points.h"
#include "geometry/curves3d.h"
#include "modeler/shape/carried_on.h"
#include "modeler/shape/joined_corners.h"
#include "modeler/shape/same_parts.h"
#include "modeler/shape_kernel.h"

namespace zr
{
namespace
{

// Compares within the tolerance of the shape, as coordinates that were computed in two ways may
// differ in their last digits. The first corner that is near enough wins; -1 means that there is
// none.
int cornerAt(const Shape& shape, const ZrGePoint3d& place)
{
    const auto& corners = shape.tables().vertices;
    const auto found = std::ranges::find_if(corners, [&](const ShapeTables::Vertex& each) {
        return each.point.distanceTo(place) <= nearTo(shape);
    });
    return found == corners.end() ? -1 : static_cast<int>(found - corners.begin());
}

// The first one that has this point of it there. Below 0: none has.
template <class PointOf> int edgeAt(const Shape& shape, const PointOf& pointOf, const ZrGePoint3d& place)
{
    // An edge for which pointOf gives nothing, such as a straight one asked for its centre, is
    // passed over. Where several qualify, as rims with a common centre do, the lowest number wins.
    for (int edge = 0; edge < std::ssize(shape.tables().edges); ++edge)
        if (const auto there = pointOf(edge); there && there->distanceTo(place) <= nearTo(shape))
            return edge;
    return -1;
}

// Halfway in the parameter of the curve, not in its length: an interval from 2 to 6 gives the
// point at 4. Empty when the edge has no curve.
std::optional<ZrGePoint3d> middleOfEdge(const Shape& shape, int edge)
{
    const std::unique_ptr<ZrGeCurve3d> curve = shape.edgeCurve(edge);
    if (!curve)
        return {};
    const ZrGeInterval range = curve->interval();
    return curve->evalPoint(range.lowerBound() + range.length() / 2);
}

// How far it goes that way from the origin.
double reachOf(const Shape& shape, const ZrGeVector3d& way)
{
    constexpr double farAway = 1e7; // what is nearest from there reaches farthest
    const double size = shape.box().minPoint().distanceTo(shape.box().maxPoint());
    // Seen from that far off, the closest point of a curve is the one that goes farthest that way:
    // for a circle of radius 5 about the origin and the way along x it is (5, 0, 0). A sideways
    // offset of one size adds merely about size / 2e7 to the distance, so it hardly sways the
    // choice.
    const ZrGePoint3d from = shape.box().minPoint() + way * (farAway * size);
    // Stays at minus infinity if no edge has a curve. Otherwise the result is a length along the
    // way, so the way has to be a unit vector for it to be compared with distances.
    double reach = -INFINITY;
    for (int edge = 0; edge < std::ssize(shape.tables().edges); ++edge)
        if (const std::unique_ptr<ZrGeCurve3d> curve = shape.edgeCurve(edge))
            reach = std::max(reach, way.dotProduct(curve->closestPointTo(from).asVector()));
    return reach;
}

// Where the points of a shape are after it has changed.
class LaterPlaces
{
public:
    // `away`: from where a size is measured up to the place.
    LaterPlaces(const Shape& before, const Shape& after, const ZrGeVector3d& away, SlopesTell slopes)
        : m_before(before), m_after(after), m_away(away), m_slopes(slopes),
          m_isNumberedAlike(isNumberedAlike(before, after))
    {
    }

    // Made on first use and then kept. The reference points into the optional, so it is good for
    // as long as this object lives.
    const CarriedOnFaces& facesBefore() const
    {
        return m_facesBefore ? *m_facesBefore : m_facesBefore.emplace(m_before);
    }
    const CarriedOnFaces& faces() const { return m_faces ? *m_faces : m_faces.emplace(m_after); }

    // Quadrants and nearest points share one method, as both lie somewhere along an edge. A kind
    // that has no case here keeps its place.
    std::optional<LaterPlace> of(int kind, const ZrGePoint3d& place) const
    {
        switch (kind) {
        case SnapEnd: return ofEnd(place);
        case SnapMiddle: return ofMiddle(place);
        case SnapCentre: return ofCentre(place);
        case SnapQuadrant:
        case SnapNearest: return onEdge(kind, place);
        default: return LaterPlace{place};
        }
    }

private:
    using Found = std::optional<LaterPlace>;
    static Found at(const ZrGePoint3d& place) { return LaterPlace{place}; }
    static Found found(const std::optional<ZrGePoint3d>& place) { return place ? at(*place) : std::nullopt; }

    // Dimensions tell how far the body reaches. Cut shorter, it may end elsewhere on their line; while it is
    // as long as before, no corner on the way there will do.
    Found ofEnd(const ZrGePoint3d& place) const
    {
        // Three outcomes are told apart below: a corner that the later shape really has, a
        // neighbour that merely stands in for a lost one, and a place where faces would meet but
        // no corner is left. The first is final, as is any result without a direction to measure
        // in.
        const Found corner = ofCorner(place);
        if (!corner || m_away.isZeroLength() ||
            (!corner->isNeighbour && cornerAt(m_after, corner->place) >= 0))
            return corner;
        const ZrGePoint3d& end = corner->isNeighbour ? place : corner->place;
        // Above zero where the body now ends before the old end. With an end at 100 along the way
        // and a later reach of 80 it is 20.
        const double shorter = m_away.dotProduct(end.asVector()) - reachOf(m_after, m_away);
        // A neighbour will do if the body has become shorter, or if it lies at least as far along
        // the way as the old place. Otherwise it would shorten the size of a body that still
        // reaches as far, so the place counts as lost.
        if (corner->isNeighbour)
            return shorter > nearTo(m_after) || m_away.dotProduct(end - corner->place) <= nearTo(m_after)
                       ? corner
                       : std::nullopt;
        // Moves the end back along the line of the dimension to where the body stops, 100 to 80 in
        // the case above, and takes a corner only if one is there. Without one the meeting of the
        // faces stays the answer.
        const int later = shorter > nearTo(m_after) ? cornerAt(m_after, end - m_away * shorter) : -1;
        return later < 0 ? corner : at(m_after.tables().vertices[static_cast<std::size_t>(later)].point);
    }

    // It goes with its faces, and stays where they would meet if nothing had been cut off.
    Found ofCorner(const ZrGePoint3d& place) const
    {
        // The order of the attempts matters: the joined corner comes first, since after a move
        // another corner may stand at the old place and would be taken for this one.
        const int corner = cornerAt(m_before, place);
        if (const std::optional<ZrGePoint3d> now = corner < 0 ? std::nullopt : sameCorner(corner))
            return at(*now);
        if (cornerAt(m_after, place) >= 0 && !isAnotherAt(place))
            return at(place);
        const std::vector<int> met = facesBefore().meetingIn(place);
        // Neither a corner nor faces that meet are known here, so there is nothing the place could
        // go along with.
        if (met.empty() && corner < 0)
            return at(place);
        std::vector<int> now;
        // Becomes false as soon as one face is gone or differs. Without any faces it starts out
        // false, because nothing then proves that all is as before.
        bool isAsBefore = !met.empty();
        for (const int face : met) {
            now.push_back(m_isNumberedAlike ? face : faces().laterOf(facesBefore(), face));
            isAsBefore = isAsBefore && now.back() >= 0 && faces().isSame(now.back(), facesBefore(), face);
        }
        // None of the faces has changed, so their meeting hasn't moved either. What is left to ask
        // is whether the later shape still has an end there or something has cut it away.
        if (isAsBefore)
            return faces().have(SnapEnd, place) ? at(place) : std::nullopt;
        // Lost faces are in the list as -1. If the faces give no meeting point, newCornerOf
        // searches the real corners with those that are left.
        const std::optional<ZrGePoint3d> meeting = faces().meetingOf(now);
        return meeting ? found(meeting) : newCornerOf(now, place);
    }

    bool isAnotherAt(const ZrGePoint3d& corner) const { return faces().isTurnedAt(corner, facesBefore()); }

    // Of a wall that has moved, perhaps to where another one was. Where a side has another slope, something
    // may have been cut off.
    std::optional<ZrGePoint3d> sameCorner(int corner) const
    {
        const auto pointOf = [](const Shape& shape, int number) {
            return shape.tables().vertices[static_cast<std::size_t>(number)].point;
        };
        // An empty list means that the shapes couldn't be joined, so it mustn't be indexed.
        const std::vector<int>& joined = joinedParts().corners;
        const int now = joined.empty() ? -1 : joined[static_cast<std::size_t>(corner)];
        // A joined corner is believed at once where the numbers agree, the parts go together or
        // slopes are said to mean a turn. Otherwise the faces at both corners have to meet alike,
        // since a changed slope may come from a cut.
        if (now >= 0 && (m_isNumberedAlike || joinedParts().goTogether || m_slopes == SlopesTell::Turns ||
                         faces().meetAlike(pointOf(m_after, now), facesBefore(), pointOf(m_before, corner))))
            return pointOf(m_after, now);
        // With the same numbering, the corner of the same number is the last resort. Without it
        // the caller goes on to search by faces.
        return m_isNumberedAlike ? std::optional(pointOf(m_after, corner)) : std::nullopt;
    }

    // The list is taken by value because the lost faces are erased from it. At least two have to
    // be left, since a single face would accept any corner on it.
    Found newCornerOf(std::vector<int> met, const ZrGePoint3d& place) const
    {
        constexpr std::size_t ofEdge = 2;
        const bool isNeighbour = std::erase(met, -1) > 0;
        Found nearest;
        for (const ShapeTables::Vertex& each : m_after.tables().vertices) {
            const auto isThere = [&](int face) { return faces().touches(face, each.point); };
            // A corner counts only if it is new: none was at its place before, or the one there is
            // turned. If a face was lost, the others must also meet there in a new way, or both
            // the old and the new place must be the farthest along the way. Of those that pass,
            // the one nearest to the old place wins.
            if (met.size() >= ofEdge && std::ranges::all_of(met, isThere) &&
                (cornerAt(m_before, each.point) < 0 || isAnotherAt(each.point)) &&
                (!isNeighbour || faces().meetNew(met, each.point, facesBefore()) ||
                 (isFarthest(m_before, place) && isFarthest(m_after, each.point))) &&
                (!nearest || each.point.distanceTo(place) < nearest->place.distanceTo(place)))
                nearest = LaterPlace{each.point, isNeighbour};
        }
        return nearest;
    }

    // What ends within the body doesn't go on to where another side of that ends.
    bool isFarthest(const Shape& shape, const ZrGePoint3d& end) const
    {
        // Without a direction nothing is farthest, so this way of accepting a neighbour is then
        // closed.
        return !m_away.isZeroLength() &&
               m_away.dotProduct(end.asVector()) > reachOf(shape, m_away) - nearTo(shape);
    }

    const JoinedParts& joinedParts() const
    {
        // Joining compares the two whole shapes, so it is done once, when a corner or an edge
        // first asks for it.
        return m_joined ? *m_joined : m_joined.emplace(partsJoinedAlike(m_before, m_after, m_slopes));
    }
    int joinedEdge(int edge) const // below 0: nobody knows
    {
        const std::vector<int>& joined = joinedParts().edges;
        return joined.empty() ? -1 : joined[static_cast<std::size_t>(edge)];
    }
    bool isKnown(int edge) const { return m_isNumberedAlike || joinedEdge(edge) >= 0; }
    int edgeNow(int edge) const
    {
        // A joined number goes before an equal one, even if the shapes are numbered alike. Only
        // when neither helps is the edge looked up by its geometry.
        const int now = joinedEdge(edge);
        return now >= 0 ? now : m_isNumberedAlike ? edge : edgeBeyondChange(m_after, m_before, edge);
    }

    Found ofMiddle(const ZrGePoint3d& place) const
    {
        // Follows the two ends instead of the edge, so that the middle moves with them: ends at 0
        // and 10 that go to 0 and 6 give 3. If one end is lost, so is the middle.
        if (const auto ends = facesBefore().endsAround(place)) {
            const Found start = ofCorner(ends->first), end = ofCorner(ends->second);
            if (!start || !end)
                return {};
            const ZrGePoint3d middle = start->place + (end->place - start->place) / 2;
            // Something may have been cut out between the ends, so the later shape has to have a
            // middle there. It counts as a neighbour's if one of its ends does.
            return faces().have(SnapMiddle, middle)
                       ? Found(LaterPlace{middle, start->isNeighbour || end->isNeighbour})
                       : std::nullopt;
        }
        // No pair of ends is known here, so the edge itself is followed. With no such edge the
        // place stays; with an edge that has gone it is lost.
        const int edge = edgeAt(
            m_before, [&](int each) { return middleOfEdge(m_before, each); }, place);
        const int now = edge < 0 ? edge : edgeNow(edge);
        return edge < 0 ? at(place) : now < 0 ? std::nullopt : found(middleOfEdge(m_after, now));
    }

    Found ofCentre(const ZrGePoint3d& place) const
    {
        const auto centreOf = [&](int edge) {
            const std::optional<ZrGeCircArc3d> circle = circleOf(m_before, edge);
            return circle ? std::optional(circle->center()) : std::nullopt;
        };
        const int edge = edgeAt(m_before, centreOf, place);
        // An edge without a known counterpart isn't searched for while the later shape still has a
        // centre here.
        if (edge < 0 || (!isKnown(edge) && faces().have(SnapCentre, place)))
            return at(place);
        // Rims of all steps are allowed, as their centres lie on the same axis; for a point on a
        // rim a neighbouring step would give a wrong radius.
        const std::optional<ZrGeCircArc3d> now = circleNow(edge, Steps::All);
        return now ? at(now->center()) : std::nullopt;
    }

    Found onEdge(int kind, const ZrGePoint3d& place) const
    {
        const auto nearestOn = [&](int each) { // seams, which nobody sees, end on rims
            const std::unique_ptr<ZrGeCurve3d> curve =
                m_before.isSeam(each) ? nullptr : m_before.edgeCurve(each);
            return curve ? std::optional(curve->closestPointTo(place)) : std::nullopt;
        };
        // The place lies on an edge when the closest point of that edge is the place itself,
        // within the tolerance.
        const int edge = edgeAt(m_before, nearestOn, place);
        if ((edge < 0 || !isKnown(edge)) && faces().have(kind, place))
            return at(place);
        if (edge < 0)
            return onLostRim(kind, place);
        if (const std::optional<ZrGeCircArc3d> circle = circleOf(m_before, edge)) {
            // Keeps the direction from the centre and scales the distance: for a place 5 to the
            // right of its centre, a rim that grows from radius 5 to 8 and moves by 2 to the right
            // gives 2 + 8 = 10.
            const std::optional<ZrGeCircArc3d> now = circleNow(edge);
            return now ? at(nearestOnRim(*now, now->center() + (place - circle->center()) *
                                                                   (now->radius() / circle->radius())))
                       : std::nullopt;
        }
        // An edge that isn't a circle is followed only by its number. On a shape that is numbered
        // otherwise the place is lost.
        const std::unique_ptr<ZrGeCurve3d> now = m_isNumberedAlike ? m_after.edgeCurve(edge) : nullptr;
        return now ? at(now->closestPointTo(place)) : std::nullopt;
    }

    // Grooves may have left several parts of it.
    ZrGePoint3d nearestOnRim(const ZrGeCircArc3d& part, const ZrGePoint3d& place) const
    {
        ZrGePoint3d nearest = part.closestPointTo(place);
        for (int edge = 0; edge < std::ssize(m_after.tables().edges); ++edge) {
            const std::optional<ZrGeCircArc3d> other = circleOf(m_after, edge);
            // Parts of one rim have the same axis, centre and radius. All three are compared,
            // since steps of a shaft share the axis and may share the radius too.
            if (!other || !isAbout(*other, part) ||
                other->center().distanceTo(part.center()) > nearTo(m_after) ||
                std::abs(other->radius() - part.radius()) > nearTo(m_after))
                continue;
            const ZrGePoint3d there = other->closestPointTo(place);
            if (there.distanceTo(place) < nearest.distanceTo(place))
                nearest = there;
        }
        return nearest;
    }

    // Where a round side would end without its chamfer, it goes with what is left of that side.
    Found onLostRim(int kind, const ZrGePoint3d& place) const
    {
        int rim = -1;
        ZrGeVector3d up, spoke; // from its centre to the place
        for (int edge = 0; edge < std::ssize(m_before.tables().edges); ++edge) {
            const std::optional<ZrGeCircArc3d> circle = circleOf(m_before, edge);
            if (!circle)
                continue;
            // Splits the way from the centre into a part along the axis and one across it. The
            // place lies on the round side if the part across is as long as the radius.
            const ZrGeVector3d way = place - circle->center(),
                               height = circle->normal() * way.dotProduct(circle->normal());
            // Of several rims on the same cylinder the one at the least height from the place is
            // kept.
            if (std::abs((way - height).length() - circle->radius()) <= nearTo(m_before) &&
                (rim < 0 || height.length() < up.length())) {
                rim = edge;
                up = height;
                spoke = way - height;
            }
        }
        if (rim < 0)
            return at(place);
        const std::optional<ZrGeCircArc3d> now = circleNow(rim);
        if (!now)
            return {};
        // The height over the rim stays and the distance from the axis becomes the new radius. A
        // place 2 above a rim of radius 10 is still 2 above it when that grows to 12, but 12 from
        // the axis.
        const ZrGePoint3d there = now->center() + up + spoke.normal() * now->radius();
        // Between two grooves one part of it may have got another size.
        return circleOf(m_before, rim)->isClosed() || faces().have(kind, there) ? at(there) : std::nullopt;
    }

    enum class Steps { Its, All }; // of a shaft, say, which have their centres on one line

    // A hole may have got another size or gone elsewhere. What has done both is another one, which has taken
    // the first away.
    std::optional<ZrGeCircArc3d> circleNow(int edge, Steps steps = Steps::Its) const
    {
        // The edge has to be a circle of the shape before; it is dereferenced without asking.
        const ZrGeCircArc3d before = *circleOf(m_before, edge);
        const int same = edgeNow(edge);
        // A closed rim has to keep its axis or its radius to be the same one. An open arc is taken
        // as it comes.
        if (const auto now = same < 0 ? std::nullopt : circleOf(m_after, same);
            now && (!before.isClosed() || isAbout(*now, before) ||
                    std::abs(now->radius() - before.radius()) <= nearTo(m_after)))
            return now;
        std::optional<ZrGeCircArc3d> nearest; // the bore of a rim that was turned off isn't its new edge
        // Weighs the change of the radius and the way of the centre together: 3 in radius and 4 in
        // place make 5. The least sum is taken for the rim.
        const auto wayTo = [&](const ZrGeCircArc3d& now) {
            return std::hypot(now.radius() - before.radius(), now.center().distanceTo(before.center()));
        };
        const std::vector<ZrGeCircArc3d> former = rimsAbout(before, m_before);
        for (const ZrGeCircArc3d& now : rimsAbout(before, m_after))
            if ((steps == Steps::All || !isOfNextStep(now, before, former)) &&
                (!nearest || wayTo(now) < wayTo(*nearest)))
                nearest = now;
        return nearest;
    }
    std::vector<ZrGeCircArc3d> rimsAbout(const ZrGeCircArc3d& axis, const Shape& shape) const
    {
        std::vector<ZrGeCircArc3d> rims;
        for (int edge = 0; edge < std::ssize(shape.tables().edges); ++edge)
            if (const auto rim = circleOf(shape, edge); rim && isAbout(*rim, axis))
                rims.push_back(*rim);
        return rims;
    }
    // Its own one was cut off. A step that was turned down to the size of the next one has its rim where that
    // had none.
    bool isOfNextStep(const ZrGeCircArc3d& now, const ZrGeCircArc3d& before,
                      const std::vector<ZrGeCircArc3d>& former) const
    {
        const double near = nearTo(m_after);
        const auto heightOf = [&](const ZrGeCircArc3d& rim) {
            return before.normal().dotProduct(rim.center() - before.center());
        };
        // Starts as an empty range, so that a size which no earlier rim had lies outside of it and
        // the rim isn't refused.
        double lowest = INFINITY, highest = -INFINITY; // of what had its size
        for (const ZrGeCircArc3d& rim : former)
            if (std::abs(rim.radius() - now.radius()) <= near) {
                lowest = std::min(lowest, heightOf(rim));
                highest = std::max(highest, heightOf(rim));
            }
        // Say a rim of radius 10 lies at height 0 and a step of radius 6 had rims at 0 and 30. A
        // later rim of radius 6 at 30 belongs to that step, while one at -20 is the old step
        // turned down to 6.
        return std::abs(now.radius() - before.radius()) > near && heightOf(now) >= lowest - near &&
               heightOf(now) <= highest + near;
    }
    bool isAbout(const ZrGeCircArc3d& circle, const ZrGeCircArc3d& other) const // the same axis
    {
        // The cross product with the normal leaves the distance between the centres that is across
        // the axis, so circles at different heights on one axis pass.
        return circle.normal().isParallelTo(other.normal()) &&
               (circle.center() - other.center()).crossProduct(other.normal()).length() <= nearTo(m_after);
    }

    // The shapes are held by reference and have to outlive this object.
    const Shape &m_before, &m_after;
    const ZrGeVector3d m_away;
    const SlopesTell m_slopes;
    const bool m_isNumberedAlike;
    mutable std::optional<JoinedParts> m_joined;
    mutable std::optional<CarriedOnFaces> m_facesBefore, m_faces; // most places need none
};

bool liesWithin(const ZrDbExtents& box, const ZrGePoint3d& place, double near)
{
    // The least of the six distances to the sides is negative as soon as the place is outside of
    // one of them. Up to the tolerance that is still let through.
    const ZrGeVector3d above = place - box.minPoint(), below = box.maxPoint() - place;
    return std::min({above.x, above.y, above.z, below.x, below.y, below.z}) > -near;
}

// Where a line through the place meets a flat face there.
int faceAt(const SharedShape& shape, const ZrGePoint3d& place, const ZrGeVector3d& normal)
{
    // The ray starts this far before the place, so a face at the place is hit at just this
    // distance. The normal has to be a unit vector for that.
    const double reach = shape->box().minPoint().distanceTo(shape->box().maxPoint()) + 1;
    for (const RayHit& hit : shapeKernel()->rayHits(shape, place - normal * reach, normal))
        if (std::abs(hit.distance - reach) <= nearTo(*shape))
            return hit.face;
    return -1;
}

const Form& surfaceOf(const Shape& shape, int face)
{
    const ShapeTables& tables = shape.tables();
    // Goes from the face to its surface by number, as faces share surfaces. The face has to be a
    // valid number.
    return tables.surfaces[static_cast<std::size_t>(tables.faces[static_cast<std::size_t>(face)].surface)];
}

bool isSquareTo(const ZrGeVector3d& normal, const Shape& shape, int face)
{
    const Form& surface = surfaceOf(shape, face);
    return surface.kind == Form::Plane &&
           normal.isParallelTo({surface.numbers[3], surface.numbers[4], surface.numbers[5]});
}

// So far back from the place nothing of the shape is left.
double reachAcross(const Shape& shape, const ZrGePoint3d& place)
{
    const ZrGePoint3d& corner = shape.box().minPoint();
    // No point of the box is farther from the place than the way to one corner plus the diagonal,
    // so a ray that starts here has the whole shape ahead, even if the place lies outside of it.
    return corner.distanceTo(shape.box().maxPoint()) + corner.distanceTo(place) + 1;
}

// The nearest one along the normal that is as new as the old one is gone.
int newFaceOver(const SharedShape& before, const SharedShape& after, const ZrGePoint3d& place,
                const ZrGeVector3d& normal)
{
    const double reach = reachAcross(*after, place);
    int found = -1;
    double least = INFINITY;
    // Faces on both sides of the place are considered, as the distance counts without its sign.
    // Round ones and those that have a like in the shape before are left out.
    for (const RayHit& hit : shapeKernel()->rayHits(after, place - normal * reach, normal))
        if (const double way = std::abs(hit.distance - reach);
            way < least && surfaceOf(*after, hit.face).kind == Form::Plane &&
            faceLike(*before, *after, hit.face) < 0) {
            found = hit.face;
            least = way;
        }
    return found;
}

// Into the plane of the face; where that leans, about the line in which the planes meet.
ZrGeMatrix3d moveInto(const Form& plane, const ZrGePoint3d& place, const ZrGeVector3d& normal)
{
    const ZrGePoint3d origin(plane.numbers[0], plane.numbers[1], plane.numbers[2]);
    ZrGeVector3d now = ZrGeVector3d(plane.numbers[3], plane.numbers[4], plane.numbers[5]).normal();
    // A plane may be given with its normal on either side. It is turned to the side of the old
    // one, so that the face is never flipped over.
    if (now.dotProduct(normal) < 0)
        now = -now;
    const double height = (origin - place).dotProduct(now);
    if (now.isParallelTo(normal))
        return ZrGeMatrix3d::translation(now * height);
    // The direction up lies in the old plane, square to the line where the planes meet. For a
    // normal (0, 0, 1), a new one (0, -0.6, 0.8) and a height of 3 it is (0, -1, 0), and the axis
    // passes 3 / 0.6 = 5 away from the place. The clamp keeps rounding from taking acos out of its
    // range.
    const ZrGeVector3d axis = normal.crossProduct(now).normal(), up = axis.crossProduct(normal);
    return ZrGeMatrix3d::rotation(std::acos(std::clamp(normal.dotProduct(now), -1.0, 1.0)), axis,
                                  place + up * (height / now.dotProduct(up)));
}

} // namespace

// Of a size up to a round side.
static bool runsAlongAxis(const Shape& shape, const ZrGePoint3d& end, const ZrGeVector3d& along)
{
    // True if the end lies at the radius of a rim whose axis runs along the measured direction, at
    // whatever height.
    for (int edge = 0; edge < std::ssize(shape.tables().edges); ++edge)
        if (const std::optional<ZrGeCircArc3d> rim = circleOf(shape, edge);
            rim && rim->normal().isParallelTo(along) &&
            std::abs((end - rim->center()).crossProduct(rim->normal()).length() - rim->radius()) <=
                nearTo(shape))
            return true;
    return false;
}

std::optional<LaterPlace> placeBeyondChange(const Shape& before, const Shape& after,
                                            const MeasuredPlace& measured, SlopesTell slopes)
{
    const LaterPlaces later(before, after, measured.away, slopes);
    // From the side a rim ends at its widest place. Where a flat has cut that off, a size across it would go
    // on to the axis; one along the shaft stays as long.
    const auto seenLater = [&](const ZrGePoint3d& each) {
        const std::optional<LaterPlace> now = later.of(measured.kind, each);
        const bool isLost = now && measured.kind == SnapQuadrant &&
                            !runsAlongAxis(before, each, measured.away) &&
                            later.faces().pointsSeen(measured.kind, now->place, measured.sight).empty();
        return isLost ? std::nullopt : now;
    };
    // Without a line of sight there is no depth to search, and the place itself is followed.
    if (measured.sight.isZeroLength())
        return seenLater(measured.place);
    const std::vector<ZrGePoint3d> seen =
        later.facesBefore().pointsSeen(measured.kind, measured.place, measured.sight);
    const auto isMeant = [&](const ZrGePoint3d& each) {
        return each.distanceTo(measured.place) <= nearTo(before);
    };
    // If the depth is known, the measured point goes first. Should it be lost, the others on the
    // same line of sight still get their chance.
    if (measured.knowsDepth && std::ranges::any_of(seen, isMeant))
        if (const std::optional<LaterPlace> now = seenLater(measured.place))
            return now;
    std::optional<LaterPlace> moved;
    for (const ZrGePoint3d& each : seen) {
        const std::optional<LaterPlace> now = seenLater(each);
        // Only the distance across the line of sight counts here: a point that still shows at the
        // measured place is better than one that went aside, whatever its depth.
        if (now && (now->place - measured.place).crossProduct(measured.sight).length() <= nearTo(after))
            return now; // the one above or below it may be gone
        if (!moved)
            moved = now;
    }
    // With nothing seen there before, the place stays. With points that have all been lost, the
    // result is empty.
    return seen.empty() ? std::optional(LaterPlace{measured.place}) : moved;
}

bool hasFaceAt(const SharedShape& shape, const ZrGePoint3d& place, const ZrGeVector3d& normal)
{
    // The box is asked first, as it spares the ray for places that are clearly outside.
    return shape && shapeKernel() && liesWithin(shape->box(), place, nearTo(*shape)) &&
           faceAt(shape, place, normal) >= 0;
}

std::optional<TopOfShape> topOver(const SharedShape& shape, const ZrGePoint3d& place,
                                  const ZrGeVector3d& normal)
{
    if (!shape || !shapeKernel())
        return {};
    const double reach = reachAcross(*shape, place);
    const std::vector<RayHit> hits = shapeKernel()->rayHits(shape, place - normal * reach, normal);
    // The ray runs along the normal, so the hit with the greatest distance is the top. Less the
    // reach it becomes a height over the place, below zero if the top lies under it.
    const auto top = std::ranges::max_element(hits, {}, &RayHit::distance);
    return top == hits.end()
               ? std::nullopt
               : std::optional(TopOfShape{top->distance - reach, isSquareTo(normal, *shape, top->face)});
}

std::optional<ZrGeMatrix3d> moveOfFace(const SharedShape& before, const SharedShape& after,
                                       const ZrGePoint3d& place, const ZrGeVector3d& normal)
{
    if (!before || !after || before == after || !shapeKernel())
        return {};
    const int old = faceAt(before, place, normal);
    // There is nothing to move if no flat hit was there before or if a face is still there.
    if (old < 0 || faceAt(after, place, normal) >= 0)
        return {};
    // With the same numbering the face keeps its number, however far it went; otherwise the
    // nearest new flat one on the line stands for it.
    const int now = isNumberedAlike(*before, *after) ? old : newFaceOver(before, after, place, normal);
    if (now < 0 || surfaceOf(*after, now).kind != Form::Plane)
        return {};
    return moveInto(surfaceOf(*after, now), place, normal);
}

std::vector<FollowedEdge> edgesBeyondChange(const Shape& before, const Shape& after)
{
    const auto wayAlong = [](const ZrGeCurve3d& edge) {
        const ZrGeInterval range = edge.interval();
        return edge.derivative(range.lowerBound() + range.length() / 2, 1);
    };
    const std::vector<int> now = partsJoinedAlike(before, after, SlopesTell::Cuts).edges;
    std::vector<FollowedEdge> edges;
    for (int edge = 0; edge < std::ssize(now); ++edge) {
        const int number = now[static_cast<std::size_t>(edge)];
        // Edges without a counterpart give no pair, so the result may be shorter than the list of
        // edges.
        if (number < 0 || before.isSeam(edge))
            continue;
        FollowedEdge& each = edges.emplace_back(before.edgeCurve(edge), after.edgeCurve(number));
        // Both curves of a pair run the same way afterwards, judged by their directions at the
        // middle, so that a parameter on one can be carried to the other from the same end.
        if (wayAlong(*each.before).dotProduct(wayAlong(*each.after)) < 0)
            each.after->reverse();
    }
    return edges;
}

} // namespace zr
