/*
 * Cuts a shape into triangles straight from its tables, provided that all its faces are simple:
 * planes, or round surfaces whose outline is a rectangle in their two parameters. plainFacets
 * gives each face to PlainFacets, which fills in points, normals and triangles; the first face
 * that doesn't fit ends the work without a result. Points on an edge are worked out once and
 * shared by the faces that meet there. Planes go through a polygon triangulator, while round faces
 * are built from rows of points with strips of triangles between them.
 */
#include "modeler/shape/plain_facets.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "geometry/curves3d.h"
#include "gi/triangulate.h"
#include "modeler/shape/numbers.h"

namespace zr
{
namespace
{
constexpr double turn = 2 * std::numbers::pi;
constexpr int against = 1; // a use that goes against its edge; greater ones bound nothing

using Points = std::vector<ZrGePoint3d>;

// How many chords replace an arc so that none strays further than deviation from it. A chord over
// the angle s lies radius * (1 - cos(s / 2)) off, which is solved for s here. Radius 10 and
// deviation 0.1 give about 0.283, so a full circle takes 23 steps.
int stepsOf(double angle, double radius, double deviation)
{
    constexpr double most = turn / 18; // small arcs are round, too
    const double step = std::min(most, 2 * std::acos(std::clamp(1 - deviation / radius, 0.0, 1.0)));
    constexpr int finest = 1000;
    // The small subtraction keeps a quotient that is whole but for rounding from costing one more
    // step. A step of 0, as with no deviation allowed, gives the finest division instead of a
    // division by zero.
    return step > 0 ? std::clamp(static_cast<int>(std::ceil(angle / step - 1e-9)), 1, finest) : finest;
}

// What a round surface is at u, the angle about its axis, and v along it.
class RoundSurface
{
public:
    explicit RoundSurface(const Form& form) : m_kind(form.kind)
    {
        // Each read moves on, so the order must be that of the form: origin, axis, x direction,
        // mirror flag, radius, and a second size for cone and torus alone.
        Numbers in(form.numbers);
        m_origin = in.point();
        m_axis = in.vector();
        m_x = in.vector();
        m_isMirrored = in.next() != 0;
        // If mirrored, y points the opposite way and u runs round the axis in the other sense.
        m_y = m_isMirrored ? m_x.crossProduct(m_axis) : m_axis.crossProduct(m_x);
        m_radius = in.next();
        m_other = form.kind == Form::Cone || form.kind == Form::Torus ? in.next() : 0;
    }

    // A torus that cuts through itself has an inside out.
    bool isPlain() const { return m_kind != Form::Torus || m_radius > m_other; }
    bool isPointed() const { return m_kind == Form::Cone; }
    // For a cone v is measured along its slope: at a half angle of 30 degrees, v = 2 adds 1 to the
    // radius and about 1.73 to the height. For sphere and torus v is an angle, for a cylinder the
    // height.
    ZrGePoint3d at(double u, double v) const
    {
        const ZrGeVector3d out = outwards(u);
        switch (m_kind) {
        case Form::Cone: return m_origin + out * radiusAt(v) + m_axis * (v * std::cos(m_other));
        case Form::Sphere: return m_origin + out * radiusAt(v) + m_axis * (m_radius * std::sin(v));
        case Form::Torus: return m_origin + out * radiusAt(v) + m_axis * (m_other * std::sin(v));
        default: return m_origin + out * m_radius + m_axis * v;
        }
    }
    ZrGeVector3d normalAt(double u, double v) const // to the side from which v lies left of u
    {
        // The angle by which the normal rises from the plane square to the axis. On a cone it is
        // the same everywhere, on a sphere or torus it is v itself.
        const double lean = m_kind == Form::Cone ? -m_other : m_kind == Form::Cylinder ? 0 : v;
        return (outwards(u) * std::cos(lean) + m_axis * std::sin(lean)) * (m_isMirrored ? -1 : 1);
    }
    // Also decides how finely a row is divided: a sphere of radius 10 has only 5 left at v = 60
    // degrees.
    double radiusAt(double v) const // about the axis
    {
        switch (m_kind) {
        case Form::Cone: return m_radius + v * std::sin(m_other);
        case Form::Sphere: return m_radius * std::cos(v);
        case Form::Torus: return m_radius + m_other * std::cos(v);
        default: return m_radius;
        }
    }

private:
    ZrGeVector3d outwards(double u) const { return m_x * std::cos(u) + m_y * std::sin(u); }

    const Form::Kind m_kind;
    ZrGePoint3d m_origin;
    ZrGeVector3d m_axis, m_x, m_y;
    bool m_isMirrored;
    double m_radius, m_other; // the half angle of a cone, the smaller radius of a torus
};

// Faces that meet have the same points on their common edge.
class PlainFacets
{
public:
    PlainFacets(const ShapeTables& tables, double deviation)
        : m_tables(tables), m_deviation(deviation), m_edges(tables.edges.size())
    {
    }

    // False: it isn't plain.
    bool cut(const ShapeTables::Face& face, Facets::Face& made)
    {
        const Form& surface = m_tables.surfaces[static_cast<std::size_t>(face.surface)];
        switch (surface.kind) {
        case Form::Plane: return cutPlane(face, made);
        case Form::Cylinder:
        case Form::Cone:
        case Form::Sphere:
        // cutRound reads just the first loop, and its rows leave no room for holes.
        case Form::Torus: return face.loops.size() == 1 && cutRound(face, RoundSurface(surface), made);
        default: return false;
        }
    }

private:
    using Loop = std::vector<ShapeTables::Use>;
    using Uses = std::vector<const ShapeTables::Use*>;

    const ShapeTables::Edge& edgeOf(const ShapeTables::Use& use) const
    {
        return m_tables.edges[static_cast<std::size_t>(use.edge)];
    }
    const ZrGePoint3d& vertex(int number) const
    {
        return m_tables.vertices[static_cast<std::size_t>(number)].point;
    }

    // At even steps of its parameter. Empty: it isn't plain.
    const Points& pointsOf(int number)
    {
        Points& points = m_edges[static_cast<std::size_t>(number)];
        const ShapeTables::Edge& edge = m_tables.edges[static_cast<std::size_t>(number)];
        // Points that are there already are used again. An edge without both vertices stays empty.
        if (!points.empty() || edge.start < 0 || edge.end < 0)
            return points;
        // The ends are the vertices themselves and not worked out from the curve, so edges that
        // meet there have exactly the same point.
        points = {vertex(edge.start)};
        // An edge without a curve is a single point, such as a side of a round face that has
        // shrunk to a tip. cutPlane refuses it, cutRound can use it.
        if (edge.curve < 0)
            return points;
        const Form& form = m_tables.curves[static_cast<std::size_t>(edge.curve)];
        if (form.kind == Form::Circle || form.kind == Form::Ellipse)
            addArc(form, edge, points);
        points.push_back(vertex(edge.end));
        // Two ends don't describe a spline. Cleared, it is refused by cutPlane and addSide alike.
        if (form.kind == Form::Spline)
            points.clear();
        return points;
    }
    void addArc(const Form& form, const ShapeTables::Edge& edge, Points& points) const
    {
        Numbers in(form.numbers);
        const ZrGePoint3d centre = in.point();
        const ZrGeVector3d normal = in.vector(), major = in.vector();
        const double radius = in.next(), other = form.kind == Form::Ellipse ? in.next() : radius;
        const ZrGeVector3d minor = normal.crossProduct(major) * other;
        // The ellipse is a circle stretched by at most its greater radius, so steps chosen for
        // that one keep to the deviation everywhere.
        const int steps = stepsOf(edge.last - edge.first, std::max(radius, other), m_deviation);
        // Only the points between the ends, since pointsOf adds the vertices: 4 steps add 3
        // points.
        for (int i = 1; i < steps; ++i) {
            const double angle = edge.first + (edge.last - edge.first) * i / steps;
            points.push_back(centre + major * (radius * std::cos(angle)) + minor * std::sin(angle));
        }
    }

    // One after the other as they meet, which they needn't in the tables. Empty: they are no ring.
    Uses ringOf(const Loop& loop) const
    {
        // Pointers are put in order here, so the tables stay as they are.
        Uses ring;
        for (const ShapeTables::Use& use : loop)
            ring.push_back(&use);
        const auto from = [&](const ShapeTables::Use* use) {
            return use->turn == against ? edgeOf(*use).end : edgeOf(*use).start;
        };
        const auto to = [&](const ShapeTables::Use* use) {
            return use->turn == against ? edgeOf(*use).start : edgeOf(*use).end;
        };
        for (auto at = ring.begin(); at != ring.end(); ++at) {
            const auto left = at + 1;
            // Nothing is left to add, so the last edge must lead back to where the first one
            // starts.
            if (left == ring.end())
                return to(*at) == from(ring.front()) ? ring : Uses();
            const auto next =
                std::find_if(left, ring.end(), [&](const auto* each) { return from(each) == to(*at); });
            if (next == ring.end())
                return {};
            // Brings the follower directly behind the current edge: 1-2, 3-1, 2-3 becomes 1-2,
            // 2-3, 3-1.
            std::iter_swap(left, next);
        }
        return ring;
    }

    bool cutPlane(const ShapeTables::Face& face, Facets::Face& made)
    {
        constexpr std::size_t most = 2000; // the kernel is faster with many holes
        std::vector<int> list;
        for (const Loop& loop : face.loops) {
            const std::size_t first = made.points.size();
            for (const ShapeTables::Use* const use : ringOf(loop)) {
                // A copy, since it may be reversed below while the kept points must go on running
                // from start to end of the edge.
                Points points = pointsOf(use->edge);
                if (points.size() < 2 || use->turn > against)
                    return false;
                if (use->turn == against)
                    std::ranges::reverse(points);
                // The last point is left out, because the next edge of the ring begins with it.
                made.points.insert(made.points.end(), points.begin(), points.end() - 1);
            }
            const int count = static_cast<int>(made.points.size() - first);
            // This also catches a loop that is no ring, as it adds no points.
            if (count < 3 || made.points.size() > most)
                return false;
            // Each loop is written as its count and then its point numbers, with a negative count
            // for all but the first. A square with a triangular hole gives 4, 0, 1, 2, 3, -3, 4,
            // 5, 6.
            list.push_back(list.empty() ? count : -count);
            for (int i = 0; i < count; ++i)
                list.push_back(static_cast<int>(first) + i);
        }
        return !list.empty() && cutPolygon(face, list, made);
    }
    bool cutPolygon(const ShapeTables::Face& face, const std::vector<int>& list, Facets::Face& made) const
    {
        const Form& plane = m_tables.surfaces[static_cast<std::size_t>(face.surface)];
        Numbers in(plane.numbers);
        // Origin and x direction aren't needed, but have to be read to get to the axis and the
        // mirror flag.
        in.point();
        const ZrGeVector3d axis = in.vector();
        in.vector();
        const bool isMirrored = in.next() != 0;
        // A mirrored plane and a reversed face each turn the axis round, so both together cancel
        // out.
        const ZrGeVector3d outward = isMirrored == face.isReversed ? axis : -axis;
        // The callback is a plain function without captures, so the face to fill is passed through
        // the void pointer. The numbers it gets are places in made.points.
        MQ_Triangulate_Face(
            made.points.data(), outward, list.data(), list.data() + list.size(),
            [](void* taker, int i, int j, int k) {
                auto& triangles = static_cast<Facets::Face*>(taker)->triangles;
                triangles.insert(triangles.end(), {i, j, k});
            },
            &made);
        made.normals.assign(made.points.size(), outward);
        const std::size_t holes = face.loops.size() - 1;
        // A polygon with holes splits into points + 2 * holes - 2 triangles. The square with a
        // triangular hole has 7 points and so needs 7 triangles, or 21 numbers; with any other
        // count the face isn't taken as plain.
        return made.triangles.size() == 3 * (made.points.size() + 2 * holes - 2);
    }

    // An edge along which one of the surface's parameters stays as it is.
    struct Side {
        double at = 0, first = 0, last = 0; // the one that stays; between which the other one goes
        Points points;                      // as that one grows
    };
    struct Sides {
        std::vector<Side> alongU, alongV;
    };

    bool addSide(const ShapeTables::Use& use, Sides& sides)
    {
        constexpr double straight = 1e-9;
        const Form* const flat =
            use.flatCurve >= 0 ? &m_tables.flatCurves[static_cast<std::size_t>(use.flatCurve)] : nullptr;
        Side side;
        side.points = pointsOf(use.edge);
        if (!flat || flat->kind != Form::Line || side.points.empty() || use.turn > against)
            return false;
        const double* const numbers = flat->numbers.data(); // point, direction
        const bool isAlongU = std::abs(numbers[3]) < straight;
        if (!isAlongU && std::abs(numbers[2]) >= straight)
            return false;
        const int moving = isAlongU ? 0 : 1;
        const ShapeTables::Edge& edge = edgeOf(use);
        side.at = numbers[1 - moving];
        side.first = numbers[moving] + edge.first * numbers[2 + moving];
        side.last = numbers[moving] + edge.last * numbers[2 + moving];
        // Sides always run upwards, whichever way the edge goes. The points must turn with the
        // range, or they would no longer match it.
        if (side.first > side.last) {
            std::swap(side.first, side.last);
            std::ranges::reverse(side.points);
        }
        (isAlongU ? sides.alongU : sides.alongV).push_back(std::move(side));
        return true;
    }

    // The sides meet in the corners of a rectangle.
    static bool isRectangle(const Sides& sides)
    {
        constexpr double near = 1e-6;
        // Needs exactly two sides each way, sorted by at; cutRound sees to both beforehand.
        const auto& [low, high] = std::tie(sides.alongU[0], sides.alongU[1]);
        const auto& [left, right] = std::tie(sides.alongV[0], sides.alongV[1]);
        const auto isSame = [](double a, double b) { return std::abs(a - b) < near; };
        // All four must end where the others lie. The rectangle must also have some extent both
        // ways and go round once at most, and left and right need equally many points, because
        // cutRound pairs them row by row.
        return std::ranges::all_of(sides.alongU,
                                   [&](const Side& each) {
                                       return isSame(each.first, left.at) && isSame(each.last, right.at);
                                   }) &&
               std::ranges::all_of(sides.alongV,
                                   [&](const Side& each) {
                                       return isSame(each.first, low.at) && isSame(each.last, high.at);
                                   }) &&
               right.at - left.at > near && right.at - left.at < turn + near && high.at - low.at > near &&
               left.points.size() == right.points.size() && left.points.size() > 1;
    }

    bool cutRound(const ShapeTables::Face& face, const RoundSurface& surface, Facets::Face& made)
    {
        Sides sides;
        for (const ShapeTables::Use& use : face.loops.front())
            if (!addSide(use, sides))
                return false;
        if (sides.alongU.size() != 2 || sides.alongV.size() != 2 || !surface.isPlain())
            return false;
        std::ranges::sort(sides.alongU, {}, &Side::at);
        std::ranges::sort(sides.alongV, {}, &Side::at);
        if (!isRectangle(sides))
            return false;
        const Side &left = sides.alongV[0], &right = sides.alongV[1];
        // The points on the left side set the rows. A straight side has two, so a cylinder gets
        // just its lower and upper row.
        const std::size_t rows = left.points.size();
        std::size_t before = 0;
        for (std::size_t row = 0; row < rows; ++row) {
            // Points on an edge stand at even steps of its parameter, so even steps of v fit them:
            // of 5 rows, row 2 lies halfway.
            const double v = left.first + (left.last - left.first) * static_cast<double>(row) /
                                              static_cast<double>(rows - 1);
            // The first and last row are the edges' own points, so that the neighbouring faces
            // meet them without gaps.
            const Points points = row == 0          ? sides.alongU[0].points
                                  : row == rows - 1 ? sides.alongU[1].points
                                                    : rowBetween(surface, left, right, row, v);
            const std::size_t first = made.points.size();
            for (std::size_t i = 0; i < points.size(); ++i) {
                // A row of one point has no width to share out; its normal is taken from the
                // middle of u.
                const double share =
                    points.size() > 1 ? static_cast<double>(i) / static_cast<double>(points.size() - 1) : 0.5;
                const bool isTip = points.size() == 1 && surface.isPointed(); // none of its normals is right
                const ZrGeVector3d normal =
                    isTip ? ZrGeVector3d() : surface.normalAt(left.at + (right.at - left.at) * share, v);
                made.points.push_back(points[i]);
                made.normals.push_back(face.isReversed ? -normal : normal);
            }
            // The first row has nothing below it to be joined to.
            if (row > 0)
                addStrip(before, first, made.points.size(), face.isReversed, made.triangles);
            before = first;
        }
        return true;
    }

    Points rowBetween(const RoundSurface& surface, const Side& left, const Side& right, std::size_t row,
                      double v) const
    {
        const double angle = right.at - left.at;
        // Steps follow the radius at this height, so rows may differ in length, which addStrip
        // allows for.
        const int steps = stepsOf(angle, surface.radiusAt(v), m_deviation);
        // Both ends come from the sides for the same reason as whole rows do; only the points
        // between are worked out from the surface.
        Points points = {left.points[row]};
        for (int i = 1; i < steps; ++i)
            points.push_back(surface.at(left.at + angle * i / steps, v));
        points.push_back(right.points[row]);
        return points;
    }

    // Between two rows of points that spread evenly over the same way.
    static void addStrip(std::size_t lower, std::size_t upper, std::size_t end, bool isReversed,
                         std::vector<int>& triangles)
    {
        // Rows lie one behind the other in the points, lower up to upper and upper up to end, and
        // each must have at least one point. A row of a single point has 0 steps, and the strip
        // becomes a fan around it.
        const std::size_t lowerSteps = upper - lower - 1, upperSteps = end - upper - 1;
        std::size_t i = 0, j = 0;
        while (i < lowerSteps || j < upperSteps) {
            // The one whose next point comes first.
            const bool isLower =
                j == upperSteps || (i < lowerSteps && (2 * i + 1) * upperSteps <= (2 * j + 1) * lowerSteps);
            const int a = static_cast<int>(lower + i), b = static_cast<int>(upper + j);
            const int next = isLower ? a + 1 : b + 1;
            ++(isLower ? i : j);
            // Swapping two corners turns the triangle over, in keeping with the normals that
            // cutRound turns for a reversed face.
            triangles.insert(triangles.end(), {a, isReversed ? b : next, isReversed ? next : b});
        }
    }

    const ShapeTables& m_tables;
    const double m_deviation;
    // By edge number, filled by pointsOf when first asked. The size is fixed from the start, so a
    // reference to one entry holds while others are filled.
    std::vector<Points> m_edges;
};
} // namespace

std::optional<Facets> plainFacets(const Shape& shape, double deviation)
{
    Facets all;
    // One object for all faces, as it is what keeps the edge points that neighbours share.
    PlainFacets facets(shape.tables(), deviation);
    // The new face is filled before the next one is added, so its reference holds for as long as
    // it is used. If one is refused, those already cut are dropped as well.
    for (const ShapeTables::Face& face : shape.tables().faces)
        if (!facets.cut(face, all.faces.emplace_back()))
            return {};
    return all;
}
} // namespace zr
