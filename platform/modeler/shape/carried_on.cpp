/*
 * Treats the faces of a shape as surfaces that go on without end and works out where corners, edge
 * middles and quadrants would lie on them, even where material was cut off. The constructor
 * gathers each face's surface, middle and corners; queries then read these and the edges of the
 * shape, which is held by reference and must outlive the object. goingThrough() picks the faces at
 * a point, and the corner and edge tests build on it. pointsSeen() takes candidates along a sight
 * and keeps those that have() confirms. Two objects, from before and after an edit, are compared
 * by surface and outward side to follow a face.
 */
#include "modeler/shape/carried_on.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>

#include "database/curves/snap_points.h"
#include "database/dimensions/measured_arc.h"
#include "geometry/curves3d.h"
#include "modeler/shape/creases.h"
#include "modeler/shape/numbers.h"
#include "modeler/shape/same_parts.h"

namespace zr
{
namespace
{

constexpr double upright = 1e-6; // less between two directions counts as none; edits turn faces a little

bool isFlat(const Form& surface)
{
    return surface.kind == Form::Plane;
}

ZrGePoint3d originOf(const Form& plane)
{
    return Numbers(plane.numbers).point();
}

// Infinite: nobody knows how it goes on.
double distanceTo(const Form& surface, const ZrGePoint3d& place)
{
    // The range test leans on the order of the kinds from Plane to Torus. Other surfaces are
    // infinitely far, so goingThrough() takes them only by their corners.
    if (surface.kind < Form::Plane || surface.kind > Form::Torus)
        return INFINITY;
    // Each read moves on, so the order counts: origin, axis, a second direction, one more number,
    // then the radius and, for cones and tori, one number more.
    Numbers in(surface.numbers);
    const ZrGeVector3d way = place - in.point(), axis = in.vector();
    const double along = way.dotProduct(axis);
    if (isFlat(surface))
        return std::abs(along);
    // These two reads only skip what stands before the radius.
    in.vector();
    in.next();
    const double radius = in.next(), aside = (way - axis * along).length();
    switch (surface.kind) {
    case Form::Cylinder: return std::abs(aside - radius);
    case Form::Cone: {
        const double halfAngle = in.next();
        // The radius holds level with the origin and grows along the axis. With radius 10 and 45
        // degrees, a place 5 up and 15 aside gives (5 - 5) * 0.707 = 0, so it lies on the cone.
        return std::abs((aside - radius) * std::cos(halfAngle) - along * std::sin(halfAngle));
    }
    case Form::Sphere: return std::abs(way.length() - radius);
    // A torus: first the distance to the circle in the middle of its tube, then less the tube's
    // own radius.
    default: return std::abs(std::hypot(aside - radius, along) - in.next());
    }
}

// That each point in another direction than the others.
bool isFurther(const ZrGeVector3d& direction, const std::vector<ZrGeVector3d>& others)
{
    // Against one direction the cross product tells whether they are parallel, against two the
    // triple product whether the new one lies in their plane. Beside x and y, (1, 1, 0) gives 0
    // and is refused, z gives 1. After three there is nothing further.
    if (others.empty())
        return true;
    const ZrGeVector3d normal = others.front().crossProduct(others.back());
    return others.size() == 1 ? others.front().crossProduct(direction).length() > upright
                              : others.size() == 2 && std::abs(normal.dotProduct(direction)) > upright;
}

} // namespace

double nearTo(const Shape& shape)
{
    // A millionth of the box's diagonal, but not below 1e-6: a diagonal of 5000 allows 0.005, one
    // of 0.2 still 0.000001.
    constexpr double share = 1e-6;
    return share * std::max(1.0, shape.box().minPoint().distanceTo(shape.box().maxPoint()));
}

// Arcs count as well as full circles. The result is a copy, because the curve goes when this
// returns.
std::optional<ZrGeCircArc3d> circleOf(const Shape& shape, int edge)
{
    const std::unique_ptr<ZrGeCurve3d> curve = shape.edgeCurve(edge);
    const bool isRound = curve && curve->type() == ZrGe::kCircArc3d;
    return isRound ? std::optional(static_cast<const ZrGeCircArc3d&>(*curve)) : std::nullopt;
}

CarriedOnFaces::CarriedOnFaces(const Shape& shape) : m_shape(shape), m_near(nearTo(shape))
{
    // Faces go in by their number in the shape, so at() takes the same numbers. Borders have to
    // follow after them: addBorders() looks faces up by those numbers, and its own get the numbers
    // beyond.
    for (int face = 0; face < std::ssize(shape.tables().faces); ++face)
        addFace(face);
    if (!shape.isSolid())
        addBorders();
}

void CarriedOnFaces::addFace(int face)
{
    const ShapeTables& tables = m_shape.tables();
    const int surface = tables.faces[static_cast<std::size_t>(face)].surface;
    // The reference holds only as long as nothing else is added to m_faces, which is so until the
    // end of this method.
    Face& added = m_faces.emplace_back(
        Face{&tables.surfaces[static_cast<std::size_t>(surface)], middleOfFace(m_shape, face), {}});
    for (const int edge : m_shape.edgesOf(face)) {
        const ShapeTables::Edge& row = tables.edges[static_cast<std::size_t>(edge)];
        // A corner below 0 means that the edge has none at that end. Corners shared by two edges
        // are listed twice, which doesn't matter to who asks for the nearest or for one that fits.
        for (const int corner : {row.start, row.end})
            if (corner >= 0)
                added.corners.push_back(tables.vertices[static_cast<std::size_t>(corner)].point);
    }
    // Left at zero otherwise, and then areOpposed() is false against whatever it is compared with.
    // A plane has a normal everywhere, so the result can be taken without asking.
    if (m_shape.isSolid() && isFlat(*added.surface))
        added.outwards = *outwardsAt(m_shape, face, added.middle);
}

// A flat area ends at its straight borders as a body does at faces that stand there.
void CarriedOnFaces::addBorders()
{
    // An edge listed once lies at the border of the area; one listed twice has a face on either
    // side or is the seam of one.
    std::map<int, std::vector<int>> facesAt;
    for (int face = 0; face < std::ssize(m_shape.tables().faces); ++face)
        for (const int edge : m_shape.edgesOf(face))
            facesAt[edge].push_back(face);
    for (const auto& [edge, faces] : facesAt) {
        const std::unique_ptr<ZrGeCurve3d> line = m_shape.edgeCurve(edge);
        const Form& ground = *at(faces.front()).surface;
        if (faces.size() > 1 || !line || line->type() != ZrGe::kLineSeg3d || !isFlat(ground))
            continue;
        const ZrGePoint3d start = line->startPoint(), end = line->endPoint();
        // Points along the ground and square to the edge, so a plane with this normal stands
        // upright on the ground. With the edge along x and the ground's normal along z it is -y.
        const ZrGeVector3d along = (end - start).normal(), up = *normalAt(ground, start),
                           aside = along.crossProduct(up);
        // Same order of numbers as in other planes: origin, normal, second direction and the
        // number after it. A deque doesn't move its elements when it grows at the end, and the
        // pointers kept in m_faces need that.
        m_borders.push_back(
            {Form::Plane,
             {start.x, start.y, start.z, aside.x, aside.y, aside.z, along.x, along.y, along.z, 0}});
        m_faces.push_back({&m_borders.back(), start + (end - start) / 2, {start, end}});
    }
}

// Goes by the corners that the face really has. A surface that would only pass there if it went on
// doesn't count.
bool CarriedOnFaces::touches(int face, const ZrGePoint3d& corner) const
{
    return std::ranges::any_of(at(face).corners,
                               [&](const ZrGePoint3d& each) { return each.distanceTo(corner) <= m_near; });
}

bool CarriedOnFaces::meetNew(const std::vector<int>& faces, const ZrGePoint3d& corner,
                             const CarriedOnFaces& before) const
{
    // Looks at the faces beside the given ones: one that ends at this corner and has no
    // counterpart in the earlier shape is enough.
    for (int face = 0; face < std::ssize(m_faces); ++face)
        if (std::ranges::find(faces, face) == faces.end() && touches(face, corner) &&
            before.like(at(face)) < 0)
            return true;
    return false;
}

bool CarriedOnFaces::isTurnedAt(const ZrGePoint3d& corner, const CarriedOnFaces& before) const
{
    // The test on the old face stands in the inner condition, so faces away from the corner cost
    // no inner round. Being the same surface doesn't settle the side, hence the second question;
    // without a known outward side nothing counts as turned.
    for (int old = 0; old < std::ssize(before.m_faces); ++old)
        for (int face = 0; face < std::ssize(m_faces) && before.touches(old, corner); ++face)
            if (touches(face, corner) && isSame(face, before, old) && areOpposed(at(face), before.at(old)))
                return true;
    return false;
}

bool CarriedOnFaces::meetAlike(const ZrGePoint3d& corner, const CarriedOnFaces& before,
                               const ZrGePoint3d& cornerBefore) const
{
    // Flat ones must be parallel, whichever way their normals point; of others only the kind is
    // compared, not radius or axis. The place given to normalAt() doesn't matter for a plane.
    const auto isLike = [](const Form& a, const Form& b) {
        return a.kind == b.kind &&
               (!isFlat(a) || normalAt(a, {})->crossProduct(*normalAt(b, {})).length() <= upright);
    };
    // Two old faces may find the same partner. If no old face touched the earlier corner, the
    // answer is true.
    for (int old = 0; old < std::ssize(before.m_faces); ++old) {
        if (!before.touches(old, cornerBefore))
            continue;
        bool isThere = false;
        for (int face = 0; face < std::ssize(m_faces) && !isThere; ++face)
            isThere = touches(face, corner) && isLike(*at(face).surface, *before.at(old).surface);
        if (!isThere)
            return false;
    }
    return true;
}

std::vector<int> CarriedOnFaces::goingThrough(const ZrGePoint3d& place) const
{
    std::vector<std::pair<double, int>> found;
    for (int face = 0; face < std::ssize(m_faces); ++face) {
        // Stays infinite for a face without corners, which then is taken by its surface alone and
        // sorted last.
        double way = INFINITY;
        for (const ZrGePoint3d& corner : at(face).corners)
            way = std::min(way, corner.distanceTo(place));
        if (way <= m_near || distanceTo(*at(face).surface, place) <= m_near)
            found.emplace_back(way, face);
    }
    // By the distance of the nearest corner, then by number. meetingIn() and endsAround() stop as
    // soon as they have enough, so this order decides which faces they get.
    std::ranges::sort(found);
    std::vector<int> faces;
    for (const auto& [way, face] : found)
        faces.push_back(face);
    return faces;
}

// Where a rounded edge begins, two of them go on into each other without a crease. They count as two once.
std::vector<int> CarriedOnFaces::meetingIn(const ZrGePoint3d& corner) const
{
    constexpr std::size_t all = 3;
    std::vector<int> met;
    std::vector<ZrGeVector3d> directions;
    bool hasRound = false;
    for (const int face : goingThrough(corner)) {
        const Form& surface = *at(face).surface;
        const std::optional<ZrGeVector3d> normal = normalAt(surface, corner);
        // A face without a known normal counts as a crease too, but adds no direction that later
        // ones are measured against.
        const bool isCrease = !normal || isFurther(*normal, directions);
        // Where a flat top runs into a rounding, both normals are the same. The second is still
        // taken, once, since one of the two is round; with an end face across them that makes
        // three. Two flat faces in one plane don't get this.
        const bool isRound = !isFlat(surface) ||
                             std::ranges::any_of(met, [&](int each) { return !isFlat(*at(each).surface); });
        if (!isCrease && (hasRound || !isRound))
            continue;
        met.push_back(face);
        hasRound = hasRound || !isCrease;
        if (normal && isCrease)
            directions.push_back(*normal);
        if (met.size() == all)
            return met;
    }
    return {};
}

std::optional<ZrGePoint3d> CarriedOnFaces::meetingOf(const std::vector<int>& faces) const
{
    constexpr std::size_t all = 3;
    // Numbers below 0, as laterOf() gives for a face that is gone, are refused before at() could
    // use them as an index.
    if (faces.size() != all ||
        !std::ranges::all_of(faces, [&](int face) { return face >= 0 && isFlat(*at(face).surface); }))
        return {};
    ZrGeVector3d normals[all];
    double heights[all];
    for (std::size_t i = 0; i < all; ++i) {
        const Form& plane = *at(faces[i]).surface;
        normals[i] = *normalAt(plane, {});
        heights[i] = normals[i].dotProduct(originOf(plane).asVector());
    }
    // Near zero when two planes are parallel or all three run along one direction: then they share
    // no single point, and the division below would blow up.
    const double volume = normals[0].dotProduct(normals[1].crossProduct(normals[2]));
    if (std::abs(volume) <= upright)
        return {};
    // Solves the three equations normal * point = height at once. For planes at x = 2, y = 3 and z
    // = 4 the volume is 1 and the point (2, 3, 4).
    return ZrGePoint3d() + (normals[1].crossProduct(normals[2]) * heights[0] +
                            normals[2].crossProduct(normals[0]) * heights[1] +
                            normals[0].crossProduct(normals[1]) * heights[2]) /
                               volume;
}

// Of a line through the middle, on which `edge` is left. Its own ends come first, then the farthest ones.
std::optional<CarriedOnFaces::Ends>
CarriedOnFaces::endsOn(const ZrGePoint3d& middle, const ZrGeVector3d& along, const ZrGeInterval& edge) const
{
    // Ways along the line, with 0 at the middle. They are lengths only if `along` has length 1.
    std::vector<double> starts, ends;
    for (const Face& face : m_faces) {
        const auto normal = isFlat(*face.surface) ? normalAt(*face.surface, middle) : std::nullopt;
        const double slope = normal ? normal->dotProduct(along) : 0;
        // A plane along the line never ends it, and dividing by such a slope would give a useless
        // way. Surfaces that aren't flat come out with slope 0 and are left out as well.
        if (std::abs(slope) <= upright)
            continue;
        const double way = (originOf(*face.surface) - middle).dotProduct(*normal) / slope;
        // Planes that cross within what is left of the edge can't be its ends and are dropped.
        if (way < edge.lowerBound())
            starts.push_back(way);
        else if (way > edge.upperBound())
            ends.push_back(way);
    }
    std::ranges::sort(starts);
    std::ranges::sort(ends, std::greater());
    // An edge that is gone comes with the range 0 to 0 and has no ends of its own to prefer.
    if (edge.length() > m_near) {
        starts.insert(starts.begin(), edge.lowerBound());
        ends.insert(ends.begin(), edge.upperBound());
    }
    // The middle must lie halfway. If -3 to 5 is left of an edge and a plane crosses at -5, the
    // starts are -3 and -5: -3 with 5 is off by 2, -5 with 5 fits.
    for (const double start : starts)
        for (const double end : ends)
            if (std::abs(start + end) <= m_near)
                return Ends(middle + along * start, middle + along * end);
    return {};
}

std::optional<CarriedOnFaces::Ends> CarriedOnFaces::endsAround(const ZrGePoint3d& middle) const
{
    // Edges that are still there go first, as they tell their direction themselves. One that
    // yields no pair of ends doesn't stop the search.
    for (int edge = 0; edge < std::ssize(m_shape.tables().edges); ++edge) {
        const std::unique_ptr<ZrGeCurve3d> line = m_shape.edgeCurve(edge);
        if (!line || line->type() != ZrGe::kLineSeg3d || line->distanceTo(middle) > m_near)
            continue;
        const ZrGeVector3d start = line->startPoint() - middle, end = line->endPoint() - middle,
                           along = (end - start).normal();
        if (const auto ends = endsOn(middle, along, {start.dotProduct(along), end.dotProduct(along)}))
            return ends;
    }
    std::vector<ZrGeVector3d> sides; // of an edge that is gone
    // The two nearest flat faces that aren't parallel stand for the lost edge, which ran along the
    // cross product of their normals.
    for (const int face : goingThrough(middle))
        if (const Form& surface = *at(face).surface; isFlat(surface) && sides.size() < 2)
            if (const ZrGeVector3d normal = *normalAt(surface, middle); isFurther(normal, sides))
                sides.push_back(normal);
    return sides.size() == 2 ? endsOn(middle, sides[0].crossProduct(sides[1]).normal(), {0, 0})
                             : std::nullopt;
}

bool CarriedOnFaces::haveEdgeAt(const ZrGePoint3d& place) const
{
    // Two normals that differ are needed. Faces that go on smoothly into each other, or lie in one
    // plane, make no edge.
    std::vector<ZrGeVector3d> directions;
    for (const int face : goingThrough(place))
        if (const auto normal = normalAt(*at(face).surface, place); normal && isFurther(*normal, directions))
            directions.push_back(*normal);
    return directions.size() > 1;
}

// A shaft keeps its diameter where a keyway is cut into its rim. What was milled flat or halved ends at a
// flat face, beyond which nothing of the rim is left. Below a chamfer no straight edge is level with that.
bool CarriedOnFaces::isInGroove(const ZrGeCircArc3d& rim, const ZrGePoint3d& place) const
{
    // Made without angles, so that it closes the arc to a full circle.
    const ZrGeCircArc3d whole(rim.center(), rim.normal(), rim.radius());
    const auto isOnRim = [&](const ZrGePoint3d& each) {
        return std::abs(rim.normal().dotProduct(each - rim.center())) <= m_near &&
               whole.closestPointTo(each).distanceTo(each) <= m_near;
    };
    std::vector<ZrGePoint3d> left; // of the rim
    for (int edge = 0; edge < std::ssize(m_shape.tables().edges); ++edge) {
        const std::unique_ptr<ZrGeCurve3d> curve = m_shape.edgeCurve(edge);
        if (!curve || !isOnRim(curve->startPoint()) || !isOnRim(curve->endPoint()))
            continue;
        const ZrGeInterval range = curve->interval();
        // Ends alone would let a straight cut pass: with radius 10, a chord over a quarter has
        // both ends on the rim, but its middle only 7.07 from the centre.
        const ZrGePoint3d middle = curve->evalPoint(range.lowerBound() + range.length() / 2);
        if (isOnRim(middle))
            left.insert(left.end(), {curve->startPoint(), middle, curve->endPoint()});
    }
    return std::ranges::none_of(m_faces, [&](const Face& face) {
        const auto aside = isFlat(*face.surface) ? normalAt(*face.surface, place) : std::nullopt;
        if (!aside || !aside->isPerpendicularTo(rim.normal()))
            return false;
        const ZrGePoint3d origin = originOf(*face.surface);
        // The sign tells on which side of the flat face the place lies. A face within the
        // tolerance of the place cuts nothing off.
        const double way = aside->dotProduct(place - origin);
        return std::abs(way) > m_near && std::ranges::all_of(left, [&](const ZrGePoint3d& each) {
                   // True for a point on the other side or on the face itself. A shaft of radius
                   // 10 milled flat at x = 8 leaves nothing beyond 8, so (10, 0) is refused. A
                   // keyway with its bottom at x = 6 leaves rim on the same side as (10, 0), and
                   // its walls have rim on both sides. With nothing left at all, one such face is
                   // enough to refuse.
                   return aside->dotProduct(each - origin) * way <= m_near * std::abs(way);
               });
    });
}

std::optional<ZrGePoint3d> CarriedOnFaces::placeOnRim(const ZrGeCircArc3d& rim, const ZrGePoint3d& place,
                                                      const ZrGeVector3d& sight) const
{
    // The arc as it is comes first; the full circle counts only where isInGroove() agrees that a
    // piece is missing from the rim.
    if (const auto there = placeOnArc(rim, place, sight))
        return there;
    const auto there = placeOnArc(ZrGeCircArc3d(rim.center(), rim.normal(), rim.radius()), place, sight);
    return there && isInGroove(rim, *there) ? there : std::nullopt;
}

// Circles about the same axis have theirs in the same directions. One that was turned under its dimension has
// them anywhere.
bool CarriedOnFaces::haveQuadrantAt(const ZrGePoint3d& place) const
{
    const bool isOnEdge = haveEdgeAt(place);
    for (int edge = 0; edge < std::ssize(m_shape.tables().edges); ++edge) {
        const auto circle = m_shape.isSeam(edge) ? std::nullopt : circleOf(m_shape, edge);
        const auto there = circle ? placeOnRim(*circle, place, {}) : std::nullopt;
        // On an edge, a rim that has its point elsewhere will do; otherwise the point has to be at
        // the place itself.
        if (there && (isOnEdge || there->distanceTo(place) <= m_near))
            return true;
        if (!circle || !isOnEdge)
            continue;
        // The part of the way square to the axis, so height and radius don't matter: about the z
        // axis, (8, 0, 3) fits a quadrant that a circle of radius 5 has towards +x.
        const ZrGeVector3d way = place - circle->center(),
                           aside = way - circle->normal() * way.dotProduct(circle->normal());
        ZrArray<ZrGePoint3d> quadrants;
        snapPoints(*circle, SnapQuadrant, place, place, quadrants);
        if (std::ranges::any_of(quadrants, [&](const ZrGePoint3d& each) {
                return aside.isCodirectionalTo(each - circle->center());
            }))
            return true;
    }
    return false;
}

bool CarriedOnFaces::have(int kind, const ZrGePoint3d& place) const
{
    switch (kind) {
    case SnapEnd: return !meetingIn(place).empty();
    case SnapMiddle: return endsAround(place).has_value();
    // With a null sight, only centres at the place itself pass.
    case SnapCentre: return !centresSeen(place, {}).empty();
    case SnapQuadrant: return haveQuadrantAt(place);
    case SnapNearest: return haveEdgeAt(place);
    default: return false;
    }
}

std::vector<ZrGePoint3d> CarriedOnFaces::centresSeen(const ZrGePoint3d& place,
                                                     const ZrGeVector3d& sight) const
{
    std::vector<ZrGePoint3d> seen;
    for (int edge = 0; edge < std::ssize(m_shape.tables().edges); ++edge)
        if (const std::optional<ZrGeCircArc3d> circle = circleOf(m_shape, edge)) {
            const ZrGeVector3d way = circle->center() - place;
            // Distance of the centre from the line of sight, which holds for a sight of length 1.
            // A null sight takes nothing away and leaves the plain distance.
            if ((way - sight * way.dotProduct(sight)).length() <= m_near)
                seen.push_back(circle->center());
        }
    return seen;
}

// Where the line crosses flat faces. Other points lie on two faces at least: of many that cross it one by
// one, as those of a surveyed ground, none has any there.
std::vector<ZrGePoint3d> CarriedOnFaces::crossings(const ZrGePoint3d& place, const ZrGeVector3d& sight) const
{
    std::vector<double> ways;
    bool haveOthers = false; // that may go along the line
    for (const Face& face : m_faces) {
        const auto normal = isFlat(*face.surface) ? normalAt(*face.surface, place) : std::nullopt;
        const double slope = normal ? normal->dotProduct(sight) : 0;
        // Signed ways along the sight, also behind the place. A flat face that runs along the line
        // gives no crossing, but if the line lies in it, it can be the second face at the others.
        if (std::abs(slope) > upright)
            ways.push_back((originOf(*face.surface) - place).dotProduct(*normal) / slope);
        else
            haveOthers = haveOthers || !normal || distanceTo(*face.surface, place) <= m_near;
    }
    std::ranges::sort(ways);
    std::vector<ZrGePoint3d> points;
    for (std::size_t i = 0; i < ways.size(); ++i) {
        // Sorted ways closer than the tolerance form one group, and its first stands for it. Of 2,
        // 5, 5 and 9 only 5 is kept, once; if a round face or one along the line may join in, 2, 5
        // and 9 are.
        const bool isFirst = i == 0 || ways[i] - ways[i - 1] > m_near,
                   isOnly = isFirst && (i + 1 == ways.size() || ways[i + 1] - ways[i] > m_near);
        if (isFirst && (haveOthers || !isOnly))
            points.push_back(place + sight * ways[i]);
    }
    return points;
}

std::vector<ZrGePoint3d> CarriedOnFaces::quadrantsSeen(const ZrGePoint3d& place,
                                                       const ZrGeVector3d& sight) const
{
    std::vector<ZrGePoint3d> seen;
    for (int edge = 0; edge < std::ssize(m_shape.tables().edges); ++edge)
        if (const auto arc = m_shape.isSeam(edge) ? std::nullopt : circleOf(m_shape, edge))
            if (const auto there = placeOnRim(*arc, place, sight))
                seen.push_back(*there);
    // The search for lost ones is only a last resort, so it adds nothing to rims that are still
    // seen.
    return seen.empty() ? lostQuadrantsSeen(place, sight) : seen;
}

// Where round sides would end without their chamfers.
std::vector<ZrGePoint3d> CarriedOnFaces::lostQuadrantsSeen(const ZrGePoint3d& place,
                                                           const ZrGeVector3d& sight) const
{
    for (int edge = 0; edge < std::ssize(m_shape.tables().edges); ++edge) {
        const auto arc = m_shape.isSeam(edge) ? std::nullopt : circleOf(m_shape, edge);
        // Only circles seen from the side, where the round face shows as two straight outlines.
        if (!arc || !arc->normal().isPerpendicularTo(sight))
            continue;
        // Moved along the sight until level with the centre. For a circle of radius 10 about z at
        // the origin, seen along x, (-50, 10, 20) becomes (0, 10, 20), which is 10 from the axis
        // and so on the outline.
        const ZrGePoint3d there = place - sight * (place - arc->center()).dotProduct(sight);
        const double aside = (there - arc->center()).crossProduct(arc->normal()).length();
        if (std::abs(aside - arc->radius()) <= m_near && haveQuadrantAt(there))
            return {there};
    }
    return {};
}

std::vector<ZrGePoint3d> CarriedOnFaces::pointsSeen(int kind, const ZrGePoint3d& place,
                                                    const ZrGeVector3d& sight) const
{
    if (kind == SnapCentre)
        return centresSeen(place, sight);
    // Without a sight the place itself is the only candidate. Crossings are mere candidates too,
    // until have() has tested them for the kind asked.
    std::vector<ZrGePoint3d> points = sight.isZeroLength() ? std::vector{place} : crossings(place, sight);
    std::erase_if(points, [&](const ZrGePoint3d& point) { return !have(kind, point); });
    if (kind == SnapQuadrant && points.empty() && !sight.isZeroLength()) // from the side, or of a surface
        return quadrantsSeen(place, sight);
    return points;
}

bool CarriedOnFaces::isSame(int face, const CarriedOnFaces& before, int faceBefore) const
{
    return isSameSurface(*at(face).surface, *before.at(faceBefore).surface);
}

// Of an opening that moves by its width, one side comes to lie where the other one was.
int CarriedOnFaces::like(const Face& other) const
{
    // Several faces can lie on one surface, such as the tops of two ribs. The one with the nearest
    // middle wins, and at equal distance the lower number.
    int found = -1;
    double least = INFINITY;
    for (int face = 0; face < std::ssize(m_faces); ++face)
        if (isSameSurface(*at(face).surface, *other.surface) && !areOpposed(at(face), other))
            if (const double way = at(face).middle.distanceTo(other.middle); way < least) {
                found = face;
                least = way;
            }
    return found;
}

// It goes on where it was, unless that is another one beside it, or was pulled elsewhere.
int CarriedOnFaces::laterOf(const CarriedOnFaces& before, int faceBefore) const
{
    const Face& old = before.at(faceBefore);
    const int same = like(old);
    // The match must hold both ways. If the face found now resembles another old one more, it
    // belongs to that one, and a flat face goes on to look for where it was pulled. Others are
    // done here, even with -1.
    if ((same >= 0 && before.like(at(same)) == faceBefore) || !isFlat(*old.surface))
        return same;
    const ZrGeVector3d normal = *normalAt(*old.surface, {});
    // If no pulled face turns up, the one-sided match stays the answer, or -1.
    int pulled = same;
    double least = INFINITY;
    for (int face = 0; face < std::ssize(m_faces); ++face) {
        const Face& now = at(face);
        // Measured along the normal only, so a shift sideways doesn't count. A top pulled from 10
        // to 14 has a way of 4 and wins over a new parallel face at 30.
        const double way = std::abs(normal.dotProduct(now.middle - old.middle));
        if (way < least && isFlat(*now.surface) && normalAt(*now.surface, {})->isParallelTo(normal) &&
            !areOpposed(now, old) && before.like(now) < 0) {
            pulled = face;
            least = way;
        }
    }
    return pulled;
}

} // namespace zr
