/*
 * Finds the same faces and edges in two shapes by where they lie, without relying on their
 * numbers. Faces are matched through the forms of their surfaces, and where several share one
 * surface the averaged corners decide. Edges are matched by two neighbouring points near the
 * middle of the other shape's curve. Faces at a point come from a short ray cast by the kernel.
 * The last function works the other way round: it compares the tables number by number and leaves
 * sizes and positions out.
 */
#include "modeler/shape/same_parts.h"

#include <algorithm>
#include <cmath>
#include <memory>

#include "geometry/curves3d.h"
#include "modeler/shape/numbers.h"
#include "modeler/shape_kernel.h"

namespace zr
{
namespace
{

// Absolute, for lengths and angles alike: it doesn't grow with the shapes.
constexpr double near = 1e-6;

const ShapeTables::Face& faceOf(const Shape& shape, int face)
{
    return shape.tables().faces[static_cast<std::size_t>(face)];
}
const Form& surfaceOf(const Shape& shape, int face)
{
    return shape.tables().surfaces[static_cast<std::size_t>(faceOf(shape, face).surface)];
}

ZrGeVector3d vectorIn(const Form& form, std::size_t from)
{
    return {form.numbers[from], form.numbers[from + 1], form.numbers[from + 2]};
}

// The radius at the origin divided by the tangent of the half angle is the way back along the
// axis. With radius 5 and 45 degrees the tip lies 5 behind the origin, with -45 degrees 5 ahead of
// it.
ZrGeVector3d tipOf(const Form& cone)
{
    return vectorIn(cone, 0) - vectorIn(cone, 3) * (cone.numbers[10] / std::tan(cone.numbers[11]));
}

// Of the same outline, at any height.
bool isExtrudedAlike(const Form& a, const Form& b)
{
    // The numbers hold the direction, then the profile's kind, then its spline, so the readers
    // must take them in this order.
    Numbers one(a.numbers), other(b.numbers);
    const ZrGeVector3d way = one.vector();
    if (!way.isParallelTo(other.vector()) || one.count() != Form::Spline || other.count() != Form::Spline)
        return false;
    const SplineNumbers line(one, 3), otherLine(other, 3);
    // Degree, knots and weights must be equal to the last bit, only the poles get a tolerance.
    // Equal degree and knots also mean equally many poles, so one index serves both lists below.
    if (line.degree != otherLine.degree || line.knots != otherLine.knots || line.weights != otherLine.weights)
        return false;
    for (std::size_t i = 0; i + 2 < line.poles.size(); i += 3) {
        const ZrGeVector3d aside(line.poles[i] - otherLine.poles[i],
                                 line.poles[i + 1] - otherLine.poles[i + 1],
                                 line.poles[i + 2] - otherLine.poles[i + 2]);
        // The cross product with the unit direction leaves the part of the offset that lies across
        // it. Poles that differ by (0, 0, 7) under a direction along Z give 0, so height doesn't
        // count.
        if (aside.crossProduct(way.normal()).length() > near)
            return false;
    }
    return true;
}

// Frames of the same surface may lie anywhere in a plane or along an axis, and be turned about it: each edit
// may choose others.
bool isSameSurface(const Form& a, const Form& b)
{
    // Origin, normal and X axis take three numbers each and the mirroring one more.
    constexpr std::size_t sizes = 10; // behind the frame
    if (a.kind != b.kind || a.numbers.size() != b.numbers.size())
        return false;
    const auto areSame = [&](std::size_t from) {
        return std::equal(a.numbers.begin() + static_cast<std::ptrdiff_t>(from), a.numbers.end(),
                          b.numbers.begin() + static_cast<std::ptrdiff_t>(from),
                          [](double x, double y) { return std::abs(x - y) < near; });
    };
    // Forms outside this range of kinds are compared number by number from the start, because the
    // frame's layout can't be assumed for them.
    if (a.kind < Form::Plane || a.kind > Form::Torus)
        return areSame(0) || (a.kind == Form::Extruded && isExtrudedAlike(a, b));
    const ZrGeVector3d normal = vectorIn(a, 3), aside = vectorIn(a, 0) - vectorIn(b, 0);
    const bool isAlong = normal.isParallelTo(vectorIn(b, 3));
    switch (a.kind) {
    // Origins (0, 0, 5) and (3, 4, 5) with a normal along Z differ by nothing along it: one plane.
    case Form::Plane: return isAlong && std::abs(aside.dotProduct(normal)) < near;
    case Form::Cylinder:
        // What is left of the offset without its part along the axis is the distance between the
        // two axes.
        return isAlong && areSame(sizes) && (aside - normal * aside.dotProduct(normal)).length() < near;
    case Form::Cone:
        // The radius belongs to the origin chosen and changes as that slides along the axis, so it
        // isn't compared. Tip and half angle stay. The angle's sign turns with the axis, hence the
        // absolute values.
        return isAlong && std::abs(std::abs(a.numbers[11]) - std::abs(b.numbers[11])) < near &&
               (tipOf(a) - tipOf(b)).length() < near;
    // A sphere looks alike from each direction, so its axes don't matter. A torus, below, needs
    // its axis too, and its centre can't slide.
    case Form::Sphere: return areSame(sizes) && aside.length() < near;
    default: return isAlong && areSame(sizes) && aside.length() < near;
    }
}

} // namespace

ZrGePoint3d middleOfFace(const Shape& shape, int face)
{
    // A corner counts once for each edge that ends there. Edges without corners add nothing, and a
    // face that has none at all gives the origin.
    ZrGeVector3d sum;
    int count = 0;
    for (const int edge : shape.edgesOf(face)) {
        const ShapeTables::Edge& row = shape.tables().edges[static_cast<std::size_t>(edge)];
        for (const int corner : {row.start, row.end}) // whichever way the face runs along it
            if (corner >= 0) {
                sum += shape.tables().vertices[static_cast<std::size_t>(corner)].point.asVector();
                ++count;
            }
    }
    return ZrGePoint3d() + sum / std::max(count, 1);
}

int faceLike(const Shape& shape, const Shape& other, int face)
{
    const ZrGePoint3d middle = middleOfFace(other, face);
    int found = -1;
    double least = INFINITY;
    // Middles are worked out only for faces that pass the surface test. Of two equally near ones
    // the lower number stays, because the comparison is strict.
    for (int own = 0; own < std::ssize(shape.tables().faces); ++own)
        if (isSameSurface(surfaceOf(shape, own), surfaceOf(other, face)))
            if (const double way = middleOfFace(shape, own).distanceTo(middle); way < least) {
                found = own;
                least = way;
            }
    return found;
}

// A ray from a little beside, which no face is likely to contain, meets the point.
std::vector<int> facesAt(const SharedShape& shape, const ZrGePoint3d& point)
{
    const ZrGeVector3d way = ZrGeVector3d(0.6, 0.3, 0.74).normal();
    // A thousandth of the box's diagonal: for a diagonal of 5000 the ray starts 5 before the
    // point.
    const double reach = (shape->box().maxPoint() - shape->box().minPoint()).length() * 1e-3;
    std::vector<int> faces;
    ZrGeBoundBlock3d room = shape->box().box();
    // Swollen first, so that a point on the very border isn't lost to rounding.
    if (!room.swell(reach).contains(point)) // most of many pieces lie elsewhere
        return faces;
    // A face at the point is hit after just this reach, give or take a thousandth of it: between
    // 4.995 and 5.005 in the example. Hits before or behind belong to other faces.
    for (const RayHit& hit : shapeKernel()->rayHits(shape, point - way * reach, way))
        if (std::abs(hit.distance - reach) < reach * 1e-3)
            faces.push_back(hit.face);
    return faces;
}

int edgeLike(const Shape& shape, const Shape& other, int edge)
{
    const std::unique_ptr<ZrGeCurve3d> curve = other.edgeCurve(edge);
    if (!curve)
        return -1;
    const ZrGeInterval range = curve->interval();
    // The second point lies a thousandth of the range further on and tells the direction of the
    // edge.
    const double half = range.lowerBound() + range.length() / 2, beside = half + range.length() * 1e-3;
    const ZrGePoint3d middle = curve->evalPoint(half), next = curve->evalPoint(beside);
    // One that only ends there runs another way.
    const double least = std::max(near, 0.01 * middle.distanceTo(next));
    // The first edge that passes both points wins. If they are 1 apart, the second may be missed
    // by 0.01, which lets rounding through, while an edge that leaves at a right angle misses it
    // by the whole 1.
    for (int own = 0; own < static_cast<int>(shape.tables().edges.size()); ++own)
        if (const auto candidate = shape.edgeCurve(own);
            candidate && candidate->distanceTo(middle) < near && candidate->distanceTo(next) < least)
            return own;
    return -1;
}

bool isNumberedAlike(const Shape& a, const Shape& b)
{
    const ShapeTables &one = a.tables(), &other = b.tables();
    const auto isSameEdge = [&](const ShapeTables::Edge& x, const ShapeTables::Edge& y) {
        // True if both have a curve, straight or not. Comparing it with "either has one" below
        // rejects a pair of which one has a curve and the other none, before any curve is looked
        // up.
        const bool areLines = x.curve >= 0 && y.curve >= 0;
        return x.start == y.start && x.end == y.end && areLines == (x.curve >= 0 || y.curve >= 0) &&
               (!areLines || one.curves[static_cast<std::size_t>(x.curve)].kind ==
                                 other.curves[static_cast<std::size_t>(y.curve)].kind);
    };
    const auto isSameFace = [&](const ShapeTables::Face& x, const ShapeTables::Face& y) {
        // Loops are compared by their edge numbers in order, without the direction of use.
        const auto isSameLoop = [](const auto& loop, const auto& otherLoop) {
            return std::ranges::equal(loop, otherLoop, {}, &ShapeTables::Use::edge, &ShapeTables::Use::edge);
        };
        return one.surfaces[static_cast<std::size_t>(x.surface)].kind ==
                   other.surfaces[static_cast<std::size_t>(y.surface)].kind &&
               std::ranges::equal(x.loops, y.loops, isSameLoop);
    };
    // Positions and the numbers inside the forms aren't looked at, so boxes of different size can
    // still be alike. The lengths of the lists must agree as well.
    return std::ranges::equal(one.edges, other.edges, isSameEdge) &&
           std::ranges::equal(one.faces, other.faces, isSameFace);
}

} // namespace zr
