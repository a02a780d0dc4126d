/*
 * Brings the tables of a shape into a dependable order, turns their number lists into curves and
 * makes moved copies. On construction the uses of each loop are chained first, then the outline of
 * a plane face is put in front, and last the seams are marked. Several functions read the same
 * number lists, so they must agree on the layout: an origin and axes for simple forms, and knots
 * before poles for splines. A moved copy shifts just those numbers that are points.
 */
#include "modeler/shape.h"

#include <algorithm>

#include "geometry/curves3d.h"
#include "geometry/nurbs.h"
#include "modeler/shape/numbers.h"

namespace zr
{

// So that each use begins where the one before it ends. The kernel keeps them as they came.
static void putInOrder(std::vector<ShapeTables::Use>& loop, const std::vector<ShapeTables::Edge>& edges)
{
    constexpr int against = 1;
    // An edge from corner 3 to corner 7 that is used against its direction starts at 7 and ends at
    // 3.
    const auto endOf = [&](const ShapeTables::Use& use, bool isStart) {
        const ShapeTables::Edge& edge = edges[static_cast<std::size_t>(use.edge)];
        return isStart == (use.turn == against) ? edge.end : edge.start;
    };
    // Only the follower is brought forward, the others keep their order: A, C, D, B with B behind
    // A becomes A, B, C, D. If nothing follows, the loop stays as it is from there and the search
    // goes on with the next use.
    for (auto use = loop.begin(); use != loop.end() && std::next(use) != loop.end(); ++use) {
        const auto rest = std::next(use);
        const auto next = std::find_if(rest, loop.end(), [&](const ShapeTables::Use& each) {
            return endOf(each, true) == endOf(*use, false);
        });
        if (next != loop.end())
            std::rotate(rest, next, std::next(next));
    }
}

// An outline runs round its plane's normal to the left, a hole to the right.
static bool isOutline(const std::vector<ShapeTables::Use>& loop, const Form& plane, const Shape& shape)
{
    constexpr int pieces = 8; // of each edge: it may be bent
    constexpr std::uint8_t against = 1;
    Numbers frame(plane.numbers);
    const ZrGePoint3d origin = frame.point();
    const ZrGeVector3d normal = frame.vector();
    frame.vector(); // the X axis
    const bool isMirrored = frame.next() != 0;
    double area = 0;
    // Cross products of neighbouring points, summed along the loop, give twice its area with a
    // sign. A unit square run to the left gives 2, to the right -2.
    for (const ShapeTables::Use& use : loop) {
        // Uses with a turn above 1 and edges without a curve add no area.
        const std::unique_ptr<ZrGeCurve3d> curve = use.turn <= against ? shape.edgeCurve(use.edge) : nullptr;
        if (!curve)
            continue;
        const ZrGeInterval range = curve->interval();
        ZrGeVector3d last = curve->evalPoint(range.lowerBound()) - origin;
        for (int i = 1; i <= pieces; ++i) {
            const ZrGeVector3d next =
                curve->evalPoint(range.lowerBound() + range.length() * i / pieces) - origin;
            area += last.crossProduct(next).dotProduct(normal) * (use.turn == against ? -1 : 1);
            last = next;
        }
    }
    // A mirrored plane swaps left and right, so the sign is read the other way round.
    return (area > 0) != isMirrored;
}

// The kernel has them in any order, mostly where a hole touches the outline.
static void putOutlineFirst(ShapeTables::Face& face, const Form& surface, const Shape& shape)
{
    // A single loop needs no choice, and the area's sign has a meaning only in a plane.
    if (face.loops.size() < 2 || surface.kind != Form::Plane)
        return;
    const auto outline =
        std::ranges::find_if(face.loops, [&](const auto& loop) { return isOutline(loop, surface, shape); });
    if (outline != face.loops.end())
        std::rotate(face.loops.begin(), outline, std::next(outline));
}

// The seams and the proof are read from members, as the parameters have been moved from by then.
// So the tables must be declared before the seams, and the kernel's form before the proof.
Shape::Shape(ShapeTables tables, std::shared_ptr<const void> kernelForm)
    : m_tables(std::move(tables)), m_isSeam(m_tables.edges.size()), m_kernelForm(std::move(kernelForm)),
      m_isProven(m_kernelForm != nullptr)
{
    for (ShapeTables::Face& face : m_tables.faces) {
        for (std::vector<ShapeTables::Use>& loop : face.loops)
            putInOrder(loop, m_tables.edges);
        // The shape is handed over before it is finished. This works because finding the outline
        // asks it only for edge curves, which come from the tables already stored.
        putOutlineFirst(face, m_tables.surfaces[static_cast<std::size_t>(face.surface)], *this);
    }
    for (int face = 0; face < std::ssize(m_tables.faces); ++face) {
        // An edge that one face uses twice, such as the line along which a cylinder closes, is a
        // seam. Sorting brings the two uses together.
        std::vector<int> seen = edgesOf(face);
        std::ranges::sort(seen);
        for (std::size_t i = 1; i < seen.size(); ++i)
            if (seen[i] == seen[i - 1])
                m_isSeam[static_cast<std::size_t>(seen[i])] = true;
    }
}

std::vector<int> Shape::edgesOf(int face) const
{
    // An edge used twice stays in twice, which the search for seams depends on.
    std::vector<int> edges;
    for (const auto& loop : m_tables.faces[static_cast<std::size_t>(face)].loops)
        for (const ShapeTables::Use& use : loop)
            edges.push_back(use.edge);
    return edges;
}

// The caller owns the curve. There is none for an edge without one, or if its spline can't be read
// or isn't valid.
std::unique_ptr<ZrGeCurve3d> Shape::edgeCurve(int index) const
{
    const ShapeTables::Edge& edge = m_tables.edges[static_cast<std::size_t>(index)];
    if (edge.curve < 0)
        return nullptr;
    const Form& form = m_tables.curves[static_cast<std::size_t>(edge.curve)];
    Numbers in(form.numbers);
    const ZrGePoint3d origin = in.point();
    switch (form.kind) {
    case Form::Line: {
        const ZrGeVector3d direction = in.vector();
        return std::make_unique<ZrGeLineSeg3d>(origin + direction * edge.first,
                                               origin + direction * edge.last);
    }
    case Form::Circle: {
        // Read in a declaration, which goes from left to right. As arguments of one call the reads
        // could happen in any order and mix up the vectors.
        const ZrGeVector3d normal = in.vector(), reference = in.vector();
        return std::make_unique<ZrGeCircArc3d>(origin, normal, reference, in.next(), edge.first, edge.last);
    }
    case Form::Ellipse: {
        const ZrGeVector3d normal = in.vector(), major = in.vector();
        const double majorRadius = in.next(), minorRadius = in.next();
        return std::make_unique<ZrGeEllipArc3d>(origin, major, normal.crossProduct(major), majorRadius,
                                                minorRadius, edge.first, edge.last);
    }
    default: break;
    }
    // A second reader from the start, because the first has already taken three numbers for an
    // origin that a spline doesn't have.
    Numbers all(form.numbers);
    SplineNumbers spline(all, 3);
    std::vector<ZrGePoint3d> poles(spline.count);
    for (std::size_t i = 0; i < spline.count && all.isFine(); ++i)
        poles[i] = {spline.poles[3 * i], spline.poles[3 * i + 1], spline.poles[3 * i + 2]};
    const int degree = static_cast<int>(spline.degree);
    const ZrGeKnotVector knots(std::move(spline.knots));
    if (!all.isFine() || !ZrGeNurbCurve3d::isValid(degree, knots, poles, spline.weights, false))
        return nullptr;
    auto curve =
        std::make_unique<ZrGeNurbCurve3d>(degree, knots, std::move(poles), std::move(spline.weights));
    // The spline may reach further than the edge, which uses just this part of it.
    curve->setInterval({edge.first, edge.last});
    return curve;
}

static void move(Form& form, const ZrGeVector3d& offset)
{
    // These carry their profile at the end of their numbers. It is moved as a form of its own and
    // written back. An extrusion is then done, as the rest is a direction, while a revolution
    // still has the point of its axis in front.
    if (form.kind == Form::Extruded || form.kind == Form::Revolved) {
        Form profile = profileOf(form);
        move(profile, offset);
        std::ranges::copy(profile.numbers,
                          form.numbers.end() - static_cast<std::ptrdiff_t>(profile.numbers.size()));
        if (form.kind == Form::Extruded)
            return;
    }
    // By default the one point at the very front, such as the origin of a line or plane.
    std::size_t first = 0, count = 1; // points that move
    Numbers in(form.numbers);
    if (form.kind == Form::Spline) {
        const SplineNumbers spline(in, 3);
        // Three numbers and the knots come before the poles. A cubic with 4 poles has 8 knots, so
        // the numbers 11 to 22 move.
        first = 3 + spline.knots.size();
        count = spline.count;
    } else if (form.kind == Form::SplineNet) {
        const NetNumbers net(in);
        first = 5 + net.uKnots.size() + net.vKnots.size();
        count = net.uCount * net.vCount;
    }
    // The coordinate follows from the remainder: 0 is X, 1 is Y, 2 is Z. A list that is too short
    // ends the loop early.
    for (std::size_t i = 0; i < 3 * count && first + i < form.numbers.size(); ++i)
        form.numbers[first + i] += offset[static_cast<int>(i % 3)];
}

SharedShape movedShape(const Shape& shape, const ZrGeVector3d& offset)
{
    ShapeTables tables = shape.tables();
    for (Form& curve : tables.curves)
        move(curve, offset);
    for (Form& surface : tables.surfaces)
        move(surface, offset);
    for (ShapeTables::Vertex& vertex : tables.vertices)
        vertex.point += offset;
    for (ShapeTables::Isoline& line : tables.isolines)
        for (ZrGePoint3d& point : line.points)
            point += offset;
    tables.box.transformBy(ZrGeMatrix3d::translation(offset));
    // The copy gets no form of the kernel and would count as unproven, so the proof is carried
    // over by hand below.
    auto moved = std::make_shared<Shape>(std::move(tables));
    moved->setNumbers(shape.numbers());
    if (shape.isProven())
        moved->setProven();
    return moved;
}

} // namespace zr
