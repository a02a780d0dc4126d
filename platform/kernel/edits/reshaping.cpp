/*
 * Works out the tables of a solid anew when some of its faces get other surfaces, while its
 * corners, edges and faces stay joined as they were. Reshaping keeps the old solid to read from
 * and a copy of its tables to write to. It moves the corners first, then lays the edges between
 * them, then draws the edges' flat curves in the faces, and each stage relies on the results of
 * the one before. A place that can't be found within tolerance ends in a Refusal, and reshaped
 * then makes a second attempt with other rules for edges between bent faces.
 */
#include "kernel/edits/reshaping.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>
#include <optional>

#include <Geom_BSplineCurve.hxx>
#include <Geom_ConicalSurface.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_Ellipse.hxx>
#include <Geom_Line.hxx>
#include <Geom_Plane.hxx>
#include <GeomAPI_ProjectPointOnCurve.hxx>
#include <gp_Cone.hxx>
#include <gp_Elips.hxx>
#include <gp_Pln.hxx>
#include <math_Gauss.hxx>

#include "kernel/forms/fitted_curves.h"
#include "kernel/forms/forms.h"
#include "kernel/forms/points.h"
#include "kernel/forms/surface_field.h"
#include "kernel/guard/guarded.h"

namespace zr::kernel
{
namespace
{
// The unit for the other tolerances: a corner has moved beyond a hundredth of it, a point lies on
// a surface within ten times as much, and an edge may miss its corner by a hundred times as much,
// 1e-5.
constexpr double near = 1e-7;
constexpr double smooth = 0.01; // radians between faces that go on into each other

// As it never returns, functions with a result can end in it without a return of their own.
[[noreturn]] void giveUp()
{
    throw Refusal(Zorv::eFacesMiss);
}

// What a point fulfils before and after: it lies on a surface, or in a plane that leads across one.
struct Condition {
    const SurfaceField* before = nullptr; // null: in the planes
    const SurfaceField* after = nullptr;
    // These four describe the plane and are read only when before is null. newAcross has to be of
    // length one, or the distance from the plane would not be a length.
    gp_Pnt point, newPoint;
    gp_Vec across, newAcross;

    // Part of the way from one to the other.
    SurfaceField::Value at(const gp_Pnt& place, double share) const
    {
        // The normals are mixed like the distances and not brought back to length one: so they
        // stay the gradient of the mixed distance, which Newton's rule needs. Distances of 0 and 2
        // give 0.5 at a share of 0.25.
        const auto mixed = [&](const SurfaceField::Value& a, const SurfaceField::Value& b) {
            return SurfaceField::Value{a.distance * (1 - share) + b.distance * share,
                                       a.normal * (1 - share) + b.normal * share};
        };
        if (!before)
            return mixed({gp_Vec(point, place).Dot(across), across},
                         {gp_Vec(newPoint, place).Dot(newAcross), newAcross});
        // At the full share the old surface no longer counts and isn't asked, so the last step
        // ends on the new one exactly.
        return share >= 1 || before == after ? after->at(place) : mixed(before->at(place), after->at(place));
    }
};
using Conditions = std::vector<Condition>;

// From where the conditions held before to where they hold now, in steps that Newton's rule can follow.
std::optional<gp_Pnt> followed(gp_Pnt place, const Condition (&three)[3], int steps)
{
    // Each step starts from where the last one ended. With 16 steps the shares are 1/16, 2/16 and
    // so on up to 1.
    for (int step = 1; step <= steps; ++step) {
        bool isThere = false;
        for (int turn = 0; turn < 20 && !isThere; ++turn) {
            // Three linear equations for one move: along each normal it has to make up for the
            // distance that is still missing there.
            math_Matrix normals(1, 3, 1, 3);
            math_Vector missing(1, 3), way(1, 3);
            for (int i = 0; i < 3; ++i) {
                const SurfaceField::Value value = three[i].at(place, static_cast<double>(step) / steps);
                for (int k = 1; k <= 3; ++k)
                    normals(i + 1, k) = value.normal.Coord(k);
                missing(i + 1) = -value.distance;
            }
            // Without a solution the three normals lie nearly in one plane and don't fix a point.
            const math_Gauss solution(normals, 1e-9);
            if (!solution.IsDone())
                return {};
            solution.Solve(missing, way);
            place.Translate(gp_Vec(way(1), way(2), way(3)));
            isThere = way.Norm() < near / 100;
        }
        if (!isThere)
            return {};
    }
    return place;
}

bool isFulfilled(const Conditions& all, const gp_Pnt& place)
{
    return std::ranges::all_of(
        all, [&](const Condition& each) { return std::fabs(each.at(place, 1).distance) < 10 * near; });
}

// By the three that fix the place best.
std::optional<gp_Pnt> solved(const gp_Pnt& place, const Conditions& all)
{
    // Surfaces count a hundredfold each, so a guiding plane replaces one only where the surfaces
    // fix the place badly. Three surfaces with a triple product of 0.005 score 5000, two of them
    // with a plane square to both 10000: the plane is taken.
    constexpr double surfacesFirst = 100, steps = 16;
    std::vector<gp_Vec> normals;
    for (const Condition& each : all)
        normals.push_back(each.at(place, 0).normal);
    // Also the mark for nothing found: with fewer than three conditions the loops never raise it,
    // and the result is empty.
    double best = 1e-3;
    std::size_t chosen[3] = {};
    for (std::size_t a = 0; a < all.size(); ++a)
        for (std::size_t b = a + 1; b < all.size(); ++b)
            for (std::size_t c = b + 1; c < all.size(); ++c) {
                double value = std::fabs(normals[a].Dot(normals[b].Crossed(normals[c])));
                for (const std::size_t each : {a, b, c})
                    value *= all[each].before ? surfacesFirst : 1;
                if (value > best) {
                    best = value;
                    std::ranges::copy(std::initializer_list{a, b, c}, chosen);
                }
            }
    const auto found =
        best > 1e-3 ? followed(place, {all[chosen[0]], all[chosen[1]], all[chosen[2]]}, steps) : std::nullopt;
    // The surfaces that weren't among the three must hold too, or the corner would leave a face.
    // Guiding planes only help to find the place and needn't hold.
    const bool isOnAll = found && std::ranges::all_of(all, [&](const Condition& each) {
                             return !each.before || std::fabs(each.at(*found, 1).distance) <= 10 * near;
                         });
    return isOnAll ? found : std::nullopt;
}

// Two pipes of one width meet in the plane that halves their corner, and go on meeting there when both grow.
// Of their surfaces alone nobody could tell: where these touch, they cross in two lines.
std::optional<gp_Pln> mitreOf(const Geom_Curve& curve, double first, double last)
{
    // Thirteen points along the curve, the ends included.
    constexpr int samples = 12;
    constexpr double flat = 1e-6; // of its size
    std::vector<gp_Pnt> points;
    for (int i = 0; i <= samples; ++i)
        points.push_back(curve.Value(first + (last - first) * i / samples));
    gp_Vec normal;
    double size = 0;
    // Triangles from the first point add up to the normal. On a straight line they are all empty;
    // it lies in many planes, so there is none to return.
    for (std::size_t i = 2; i < points.size(); ++i) {
        const gp_Vec part = gp_Vec(points[0], points[i - 1]).Crossed(gp_Vec(points[0], points[i]));
        normal += part;
        size = std::max(size, points[0].Distance(points[i]));
    }
    if (normal.Magnitude() < flat * size * size)
        return {};
    const gp_Pln plane(points[0], gp_Dir(normal));
    const bool isFlat =
        std::ranges::all_of(points, [&](const gp_Pnt& point) { return plane.Distance(point) < flat * size; });
    return isFlat ? std::optional(plane) : std::nullopt;
}

// Good for a single run, which moves the tables out. What is named old is read from m_solid and
// never changes; what is named new comes from m_tables and is right only once the corners have
// been moved.
class Reshaping
{
public:
    // Kept holds each edge between two changed, bent faces in the plane in which it lay, if it lay
    // in one. Free lets the surfaces alone decide.
    enum class Mitres { Free, Kept };
    Reshaping(const Shape& solid, const NewSurfaces& surfaces, Mitres mitres)
        : m_solid(solid), m_tables(solid.tables())
    {
        // Fills three lists with the face number as index. An unchanged face has the same surface
        // before and after; the place on its border goes to both fields.
        for (int face = 0; face < std::ssize(m_tables.faces); ++face) {
            const Handle(Geom_Surface) before = surfaceOfFace(solid, face);
            const gp_Pnt2d place = placeIn(face);
            m_before.emplace_back(before, place);
            const auto changed = surfaces.find(face);
            m_after.emplace_back(changed == surfaces.end() ? before : changed->second, place);
            m_isChanged.push_back(changed != surfaces.end());
        }
        // Has to come before the mitres, as isMitred asks for the faces at an edge.
        m_facesAt.resize(m_tables.edges.size());
        for (int face = 0; face < std::ssize(m_tables.faces); ++face)
            for (const int edge : solid.edgesOf(face))
                m_facesAt[at(edge)].push_back(face);
        m_mitres.resize(m_tables.edges.size());
        for (int edge = 0; mitres == Mitres::Kept && edge < std::ssize(m_tables.edges); ++edge)
            if (isMitred(edge))
                if (const auto plane = mitreOf(*oldCurve(edge), oldEdge(edge).first, oldEdge(edge).last))
                    m_mitres[at(edge)].emplace(new Geom_Plane(*plane));
    }

    ShapeTables run()
    {
        // First, because isTouched compares old and new corners, and edges are laid from corner to
        // corner.
        moveCorners();
        for (int edge = 0; edge < std::ssize(m_tables.edges); ++edge)
            if (isTouched(edge))
                changeEdge(edge);
        // After the edges, since the flat curves are drawn along their new curves and over their
        // new ranges.
        for (int face = 0; face < std::ssize(m_tables.faces); ++face)
            changeFace(face);
        // Last, because drawing the flat curves can still widen the tolerance of an edge.
        for (const ShapeTables::Edge& edge : m_tables.edges)
            widenCorners(edge);
        return std::move(m_tables);
    }

private:
    static std::size_t at(int number) { return static_cast<std::size_t>(number); }
    // The middle of the first flat curve whose edge also has a curve in space; the origin if there
    // is no such edge.
    gp_Pnt2d placeIn(int face) const // on its border
    {
        for (const auto& loop : m_tables.faces[at(face)].loops)
            for (const ShapeTables::Use& use : loop)
                if (use.flatCurve >= 0 && oldEdge(use.edge).curve >= 0) {
                    const ShapeTables::Edge& edge = oldEdge(use.edge);
                    return flatCurveOf(m_tables.flatCurves[at(use.flatCurve)])
                        ->Value(std::midpoint(edge.first, edge.last));
                }
        return {};
    }
    ShapeTables::Edge& edgeRow(int edge) { return m_tables.edges[at(edge)]; }
    const ShapeTables::Edge& oldEdge(int edge) const { return m_solid.tables().edges[at(edge)]; }
    gp_Pnt oldCorner(int vertex) const { return pointOf(m_solid.tables().vertices[at(vertex)].point); }
    gp_Pnt newCorner(int vertex) const { return pointOf(m_tables.vertices[at(vertex)].point); }
    Handle(Geom_Curve) oldCurve(int edge) const
    {
        return curveOf(m_solid.tables().curves[at(oldEdge(edge).curve)]);
    }

    // Both faces beside it bend, and change.
    bool isMitred(int edge) const
    {
        // Called from the constructor, after m_after, m_isChanged and m_facesAt are filled. One
        // flat or unchanged face is enough to rule a mitre out.
        return oldEdge(edge).curve >= 0 && !isWithinFace(edge) &&
               std::ranges::all_of(m_facesAt[at(edge)], [&](int face) {
                   return m_isChanged[at(face)] && !isPlane(m_after[at(face)]);
               });
    }

    // Such an edge follows from one face alone: a seam, or a line within what is smooth.
    bool isWithinFace(int edge) const
    {
        // The number of faces is tested first, so that the smoothness is asked only where there
        // are two different ones.
        const std::vector<int>& faces = m_facesAt[at(edge)];
        return faces.size() != 2 || faces[0] == faces[1] ||
               isSmooth(m_solid, edge, m_before[at(faces[0])], m_before[at(faces[1])]);
    }

    // True also for an edge between unchanged faces if one of its corners was moved by a
    // neighbour. The answer holds only after moveCorners; before that, no corner seems to have
    // moved.
    bool isTouched(int edge) const
    {
        const ShapeTables::Edge& row = oldEdge(edge);
        const auto hasMoved = [&](int vertex) {
            return vertex >= 0 && oldCorner(vertex).Distance(newCorner(vertex)) > near / 100;
        };
        return hasMoved(row.start) || hasMoved(row.end) ||
               std::ranges::any_of(m_facesAt[at(edge)], [&](int face) { return m_isChanged[at(face)]; });
    }

    // The kernel wants corners to cover what their edges leave open.
    void widenCorners(const ShapeTables::Edge& edge)
    {
        for (const int corner : {edge.start, edge.end})
            if (corner >= 0)
                m_tables.vertices[at(corner)].tolerance =
                    std::max(m_tables.vertices[at(corner)].tolerance, edge.tolerance);
    }

    // --- Corners ---

    // Where the point of a changed face has gone, and what was a direction there.
    struct Carried {
        gp_Pnt point;
        gp_Vec way, normal;
    };
    // Splits the direction into shares of the two tangents and puts it together from the new
    // tangents at the same parameters. This needs old and new surface to be parametrized alike.
    // The length can change: on a cylinder that grows from radius 5 to 10, a way of 1 round it
    // becomes 2, so guideAt normalizes it.
    Carried carried(int face, const gp_Pnt& point, const gp_Vec& way) const
    {
        const gp_Pnt2d place = m_before[at(face)].parametersAt(point);
        gp_Pnt foot;
        gp_Vec u, v;
        m_before[at(face)].surface()->D1(place.X(), place.Y(), foot, u, v);
        const gp_Vec normal = u.Crossed(v);
        const double square = normal.SquareMagnitude();
        const double inU = way.Crossed(v).Dot(normal) / square, inV = u.Crossed(way).Dot(normal) / square;
        m_after[at(face)].surface()->D1(place.X(), place.Y(), foot, u, v);
        return {foot, u * inU + v * inV, u.Crossed(v).Normalized()};
    }

    // Points the way the curve runs, not away from the corner. On a closed edge both ends fit, and
    // the last one is taken.
    gp_Vec directionAt(int edge, const gp_Pnt& corner) const
    {
        const ShapeTables::Edge& row = oldEdge(edge);
        const Handle(Geom_Curve) curve = oldCurve(edge);
        gp_Pnt point;
        gp_Vec first, last;
        curve->D1(row.last, point, last);
        const bool isLast = point.Distance(corner) < 10 * near + row.tolerance;
        curve->D1(row.first, point, first);
        return (isLast ? last : first).Normalized();
    }

    // A plane that is square to the edge's face and leads the corner along.
    enum class Guide { Along, Across }; // the edge
    // Across gives a plane square to the edge, which fixes how far along it the corner goes. Along
    // gives the plane that holds the edge's direction and the face's normal, which keeps the
    // corner from leaving the edge sideways.
    Condition guideAt(int edge, const gp_Pnt& corner, Guide guide) const
    {
        const std::vector<int>& faces = m_facesAt[at(edge)];
        // A changed face is preferred, since an unchanged one would carry the corner nowhere.
        const auto changed = std::ranges::find_if(faces, [&](int face) { return m_isChanged[at(face)]; });
        const int face = changed == faces.end() ? faces.front() : *changed;
        const gp_Vec way = directionAt(edge, corner);
        const Carried now = carried(face, corner, way);
        Condition plane;
        plane.point = corner;
        plane.across = way;
        plane.newPoint = now.point;
        plane.newAcross = now.way.Normalized();
        if (guide == Guide::Along) {
            plane.across = m_before[at(face)].at(corner).normal.Crossed(way).Normalized();
            plane.newAcross = now.normal.Crossed(now.way).Normalized();
        }
        return plane;
    }

    // Collects the edges at each corner, a closed one only once although it starts and ends there.
    // Corners are worked out from old places alone, so their order doesn't matter.
    void moveCorners()
    {
        std::vector<std::vector<int>> edgesAt(m_tables.vertices.size());
        for (int edge = 0; edge < std::ssize(m_tables.edges); ++edge)
            for (const int corner : {oldEdge(edge).start, oldEdge(edge).end})
                if (corner >= 0 && std::ranges::find(edgesAt[at(corner)], edge) == edgesAt[at(corner)].end())
                    edgesAt[at(corner)].push_back(edge);
        for (int corner = 0; corner < std::ssize(m_tables.vertices); ++corner)
            moveCorner(corner, edgesAt[at(corner)]);
    }

    void moveCorner(int corner, const std::vector<int>& edges)
    {
        std::vector<int> faces;
        for (const int edge : edges)
            faces.insert(faces.end(), m_facesAt[at(edge)].begin(), m_facesAt[at(edge)].end());
        // Each face counts once: the number of different faces decides below whether guiding
        // planes are needed.
        std::ranges::sort(faces);
        const auto repeated = std::ranges::unique(faces);
        faces.erase(repeated.begin(), repeated.end());
        if (std::ranges::none_of(faces, [&](int face) { return m_isChanged[at(face)]; }))
            return;
        const gp_Pnt place = oldCorner(corner);
        gp_Pnt now;
        // An edge without a curve has shrunk to a point, the tip of a face; normals there can't
        // fix the place, so it is found another way.
        if (std::ranges::any_of(edges, [&](int edge) { return oldEdge(edge).curve < 0; })) {
            now = newTip(place, faces);
        } else {
            // One condition for each face. Where a face is unchanged both pointers are the same,
            // so its distance isn't mixed.
            Conditions all;
            for (const int face : faces)
                all.push_back({&m_before[at(face)],
                               m_isChanged[at(face)] ? &m_after[at(face)] : &m_before[at(face)],
                               {},
                               {},
                               {},
                               {}});
            for (const int edge : edges)
                if (const auto& mitre = m_mitres[at(edge)]) {
                    // The plane is the same before and after, so the corner can move within it but
                    // not out of it.
                    all.push_back({&*mitre, &*mitre, {}, {}, {}, {}});
                    all.push_back(guideAt(edge, place, Guide::Across)); // one may go on into the next
                }
            // Three conditions are needed. At the rim of a cylinder there are the side, the lid
            // and the seam: two surfaces and the plane along the seam. Where no seam helps and
            // there are fewer than three faces, planes across the edges fill the gap.
            const bool isOnSeam = std::ranges::any_of(edges, [&](int edge) { return isWithinFace(edge); });
            for (const int edge : edges)
                if (isWithinFace(edge))
                    all.push_back(guideAt(edge, place, Guide::Along));
                else if (!isOnSeam && (faces.size() < 3 || oldEdge(edge).start == oldEdge(edge).end))
                    all.push_back(guideAt(edge, place, Guide::Across));
            now = newPlace(place, faces, all);
        }
        m_tables.vertices[at(corner)].point = {now.X(), now.Y(), now.Z()};
    }

    // From beside the border of a vault nobody finds back to it: there the corner just goes along.
    gp_Pnt newPlace(const gp_Pnt& before, const std::vector<int>& faces, const Conditions& all) const
    {
        if (const auto found = solved(before, all))
            return *found;
        // Unlike in solved, the guiding planes have to hold here too, since nothing else has
        // confirmed this place.
        const gp_Pnt now = alongWith(firstChanged(faces), before);
        if (!isFulfilled(all, now))
            giveUp();
        return now;
    }

    // At least one of the faces must have changed; moveCorner has returned before this otherwise.
    int firstChanged(const std::vector<int>& faces) const
    {
        return *std::ranges::find_if(faces, [&](int face) { return m_isChanged[at(face)]; });
    }

    // Takes the point with the same parameters on the new surface, so it too needs both surfaces
    // to be parametrized alike.
    gp_Pnt alongWith(int face, const gp_Pnt& point) const
    {
        const gp_Pnt2d place = m_before[at(face)].parametersAt(point);
        return m_after[at(face)].surface()->Value(place.X(), place.Y());
    }

    // The new tip of a cone is its apex, wherever the old one lay. With other faces at the tip a
    // cone is refused, and any other surface passes only if the place lies on all of them.
    gp_Pnt newTip(const gp_Pnt& before, const std::vector<int>& faces) const
    {
        const int face = firstChanged(faces);
        const auto cone = Handle(Geom_ConicalSurface)::DownCast(m_after[at(face)].surface());
        const gp_Pnt now = cone.IsNull() ? alongWith(face, before) : cone->Apex();
        if (faces.size() > 1 && (!cone.IsNull() || !std::ranges::all_of(faces, [&](int each) {
                return std::fabs(m_after[at(each)].distanceOf(now)) < 10 * near;
            })))
            giveUp();
        return now;
    }

    // --- Edges ---

    void changeEdge(int edge)
    {
        const std::vector<int>& faces = m_facesAt[at(edge)];
        if (oldEdge(edge).curve < 0)
            return;
        const bool isOnNew = std::ranges::any_of(faces, [&](int face) { return m_isChanged[at(face)]; });
        // Both faces are as they were and only an end has moved: the curve stays and gets another
        // range.
        if (!isOnNew)
            return goOn(edge);
        // Shifting comes first because it keeps the form of the curve, where the other two ways
        // may have to fit a new one through points.
        const std::optional<FittedCurve> shifted = shiftedEdge(edge);
        const FittedCurve curve = shifted              ? *shifted
                                  : isWithinFace(edge) ? carriedEdge(edge)
                                                       : crossing(edge);
        put(edge, curve.curve, curve.range);
    }

    void put(int edge, const Handle(Geom_Curve) & curve, Span range)
    {
        const auto form = formOf(curve, range.first, range.last);
        if (!form || range.last - range.first < near)
            giveUp();
        ShapeTables::Edge& row = edgeRow(edge);
        // Takes the row of the old curve, so the number of the curve in the edge stays valid.
        m_tables.curves[at(row.curve)] = *form;
        row.first = range.first;
        row.last = range.last;
        for (const int corner : {row.start, row.end})
            if (corner >= 0) {
                const gp_Pnt place = newCorner(corner);
                // Measured to the nearer end of the curve. Up to 1e-5 the edge's tolerance makes
                // up for it, with a tenth to spare: a gap of 2e-6 gives 2.2e-6.
                const double gap = std::min(place.Distance(curve->Value(range.first)),
                                            place.Distance(curve->Value(range.last)));
                if (gap > 100 * near)
                    giveUp();
                row.tolerance = std::max(row.tolerance, gap * 1.1);
            }
    }

    // The same curve reaches to another place. A spline may end before that.
    void goOn(int edge)
    {
        const ShapeTables::Edge& row = oldEdge(edge);
        const Handle(Geom_Curve) curve = oldCurve(edge);
        // A corner that hasn't moved keeps its parameter unchanged; projecting it again could
        // shift it a little.
        const auto parameterOf = [&](int corner, double before) -> std::optional<double> {
            if (oldCorner(corner).Distance(newCorner(corner)) < near / 100)
                return before;
            const GeomAPI_ProjectPointOnCurve search(newCorner(corner), curve);
            if (search.NbPoints() == 0 || search.LowerDistance() > 100 * near)
                return {};
            const double found = search.LowerDistanceParameter();
            // Stays in the turn of the old parameter. On a circle, 0.1 found for a former 6.2
            // becomes 6.383, so the edge goes on past the seam and doesn't run backwards.
            return curve->IsPeriodic()
                       ? found + curve->Period() * std::round((before - found) / curve->Period())
                       : found;
        };
        const auto first = parameterOf(row.start, row.first), last = parameterOf(row.end, row.last);
        if (first && last)
            return put(edge, curve, {*first, *last});
        // There aren't two surfaces whose crossing could give a longer curve.
        if (isWithinFace(edge))
            giveUp();
        const FittedCurve longer = crossing(edge);
        put(edge, longer.curve, longer.range);
    }

    static constexpr int pieces = 32;

    // As it was, at another place. None: it has another form there.
    std::optional<FittedCurve> shiftedEdge(int edge) const
    {
        const ShapeTables::Edge& row = oldEdge(edge);
        const gp_Vec way(oldCorner(row.start), newCorner(row.start));
        // Both ends must have moved alike. When the lid of a box is raised by 5, its edges go up
        // by 5 at both corners.
        if (gp_Vec(oldCorner(row.end), newCorner(row.end)).Subtracted(way).Magnitude() > near / 10)
            return {};
        const Handle(Geom_Curve) curve = Handle(Geom_Curve)::DownCast(oldCurve(edge)->Translated(way));
        // The shifted curve must lie on the new surfaces all along, not just at its ends.
        for (int i = 0; i <= pieces; ++i)
            for (const int face : m_facesAt[at(edge)])
                if (std::fabs(m_after[at(face)].distanceOf(
                        curve->Value(row.first + (row.last - row.first) * i / pieces))) > near / 10)
                    return {};
        return FittedCurve{curve, {row.first, row.last}};
    }

    // For a line that one face determines: points on the old edge are taken over to the new
    // surface by their parameters, and a curve is laid through them.
    FittedCurve carriedEdge(int edge) const
    {
        const std::vector<int>& faces = m_facesAt[at(edge)];
        const int face = *std::ranges::find_if(faces, [&](int each) { return m_isChanged[at(each)]; });
        const ShapeTables::Edge& row = oldEdge(edge);
        const Handle(Geom_Curve) curve = oldCurve(edge);
        std::vector<gp_Pnt> points;
        for (int i = 0; i <= pieces; ++i) {
            const gp_Pnt before = curve->Value(row.first + (row.last - row.first) * i / pieces);
            const gp_Pnt2d place = m_before[at(face)].parametersAt(before);
            points.push_back(m_after[at(face)].surface()->Value(place.X(), place.Y()));
        }
        const FittedCurve whole = curveThrough(points);
        const gp_Pnt start = newCorner(row.start), end = newCorner(row.end);
        if (start.Distance(points.front()) < near && end.Distance(points.back()) < near)
            return whole;
        // The corners may lie elsewhere than the carried ends, since other faces have moved them
        // too; the curve is then used from corner to corner.
        const GeomAPI_ProjectPointOnCurve first(start, whole.curve), last(end, whole.curve);
        if (first.NbPoints() == 0 || last.NbPoints() == 0)
            giveUp();
        Span range{first.LowerDistanceParameter(), last.LowerDistanceParameter()};
        // A closed curve may pass its seam between the two corners; the end then belongs to the
        // next turn.
        if (whole.curve->IsPeriodic() && range.last <= range.first)
            range.last += whole.curve->Period();
        return {whole.curve, range};
    }

    // Along both surfaces from corner to corner, on the side on which the edge was.
    FittedCurve crossing(int edge) const
    {
        const std::vector<int>& faces = m_facesAt[at(edge)];
        const auto& mitre = m_mitres[at(edge)];
        // With a mitre the edge follows the first face and the plane, as the two surfaces alone
        // may touch without a clear crossing.
        const SurfaceField &other = m_after[at(faces[1])], &a = m_after[at(faces[0])],
                           &b = mitre ? *mitre : other;
        const ShapeTables::Edge& row = oldEdge(edge);
        const gp_Pnt start = newCorner(row.start), end = newCorner(row.end);
        // The product of the normals runs along the edge one way or the other. Comparing it with
        // the old curve at its start gives the sign that keeps the direction of the edge.
        const gp_Vec across =
            m_before[at(faces[0])]
                .at(oldCorner(row.start))
                .normal.Crossed((mitre ? *mitre : m_before[at(faces[1])]).at(oldCorner(row.start)).normal);
        gp_Pnt ignored;
        gp_Vec old;
        oldCurve(edge)->D1(row.first, ignored, old);
        const double sense = across.Dot(old) < 0 ? -1 : 1;
        const auto directionAt = [&](const gp_Pnt& place) {
            // Where the surfaces nearly touch, this product is close to nothing and its direction
            // means little.
            const gp_Vec way = a.at(place).normal.Crossed(b.at(place).normal);
            if (way.Magnitude() < smooth)
                giveUp();
            return way.Normalized() * sense;
        };
        // Two planes cross in a straight line. If the end now lies behind the start, the edge has
        // shrunk past nothing and turned round, which is refused.
        if (isPlane(a) && isPlane(b)) {
            const gp_Vec whole(start, end);
            if (whole.Dot(directionAt(start)) < near)
                giveUp();
            return curveThrough({start, end});
        }
        const std::vector<gp_Pnt> points = walked(a, b, start, end, directionAt);
        // The walk kept to one face and the mitre plane only, so it has yet to be shown that the
        // other face runs through the same points.
        if (mitre && std::ranges::any_of(points, [&](const gp_Pnt& point) {
                return std::fabs(other.at(point).distance) > 10 * near;
            }))
            giveUp();
        const auto ellipse = asEllipse(a, b, points);
        return ellipse ? *ellipse : curveAlong(points, a, b);
    }

    // Where the surfaces bend to and fro, a curve through few points leaves them on the way: it gets more
    // there.
    static FittedCurve curveAlong(std::vector<gp_Pnt> points, const SurfaceField& a, const SurfaceField& b)
    {
        constexpr double wide = 1e-5;
        constexpr int mostTurns = 8;
        const Condition onA{&a, &a, {}, {}, {}, {}}, onB{&b, &b, {}, {}, {}, {}};
        // Tests the curve halfway between neighbouring points and adds a point wherever it is off,
        // then fits again. Nine points with two bad gaps become eleven. After eight rounds without
        // success it gives up.
        for (int turn = 0; turn < mostTurns; ++turn) {
            const FittedCurve fitted = curveThrough(points);
            const auto spline = Handle(Geom_BSplineCurve)::DownCast(fitted.curve);
            if (spline.IsNull())
                return fitted;
            const int firstKnot = spline->FirstUKnotIndex(); // one lies at each point
            std::vector<gp_Pnt> closer{points.front()};
            for (int i = 1; i < std::ssize(points); ++i) {
                Condition here;
                spline->D1((spline->Knot(firstKnot + i - 1) + spline->Knot(firstKnot + i)) / 2, here.point,
                           here.across);
                here.newPoint = here.point;
                here.newAcross = here.across.Normalized();
                if (std::fabs(a.at(here.point).distance) > wide ||
                    std::fabs(b.at(here.point).distance) > wide) {
                    // The plane square to the curve is the third condition: it keeps the new point
                    // between its neighbours while the surfaces pull it sideways.
                    const auto between = followed(here.point, {onA, onB, here}, 1);
                    if (!between)
                        giveUp();
                    closer.push_back(*between);
                }
                closer.push_back(points[at(i)]);
            }
            // Nothing was added, so the curve was close enough in every gap.
            if (closer.size() == points.size())
                return fitted;
            points = std::move(closer);
        }
        giveUp();
    }

    static bool isPlane(const SurfaceField& field)
    {
        return !Handle(Geom_Plane)::DownCast(field.surface()).IsNull();
    }

    // Goes from start to end in steps, each time ahead along the tangent and then back onto both
    // surfaces, in the plane square to the way. The angle between two tangents sets the step, so
    // bends get more points than straight stretches.
    template <class Direction>
    static std::vector<gp_Pnt> walked(const SurfaceField& a, const SurfaceField& b, const gp_Pnt& start,
                                      const gp_Pnt& end, const Direction& directionAt)
    {
        constexpr double widest = 0.08, narrowest = 0.03; // radians from point to point
        constexpr std::size_t most = 5000;
        const bool isClosed = start.Distance(end) < near;
        std::vector<gp_Pnt> points{start};
        gp_Vec way = directionAt(start);
        double step = isClosed ? 1 : start.Distance(end) / 8;
        while (points.size() < most) {
            const gp_Pnt here = points.back();
            const gp_Vec toEnd(here, end);
            Condition ahead;
            ahead.across = ahead.newAcross = way;
            ahead.point = ahead.newPoint = here.Translated(way * step);
            const Condition onA{&a, &a, {}, {}, {}, {}}, onB{&b, &b, {}, {}, {}, {}};
            const auto next = followed(ahead.point, {onA, onB, ahead}, 1);
            const gp_Vec nextWay = next ? directionAt(*next) : way;
            // A step that doesn't lead back to the surfaces counts as too wide a turn, and so is
            // halved as well. On a circle of radius 10, a step of 1.25 turns by 0.125 and is
            // halved; 0.625 turns by 0.0625 and stays.
            const double turn = next ? way.Angle(nextWay) : widest * 2;
            if (turn > widest) {
                step /= 2;
                if (step < near)
                    giveUp();
                continue;
            }
            // The end has to lie ahead and not far off to the side. An end a little beyond the
            // step also counts, which avoids a tiny last piece.
            const bool isPassed =
                toEnd.Dot(way) > near && toEnd.Dot(way) <= step * 1.2 && toEnd.Magnitude() <= step * 1.5;
            // On a closed edge start and end are one place, so at least three points have to be
            // there before the walk may close.
            if (isPassed && (!isClosed || points.size() > 2)) {
                points.push_back(end);
                return points;
            }
            points.push_back(*next);
            way = nextWay;
            if (turn < narrowest)
                step *= 1.5;
        }
        giveUp();
    }

    // A plane cuts a cylinder askew.
    static std::optional<FittedCurve> asEllipse(const SurfaceField& a, const SurfaceField& b,
                                                const std::vector<gp_Pnt>& points)
    {
        // Either surface may be the plane, so both orders are tried.
        auto plane = Handle(Geom_Plane)::DownCast(a.surface());
        auto round = Handle(Geom_CylindricalSurface)::DownCast(b.surface());
        if (plane.IsNull()) {
            plane = Handle(Geom_Plane)::DownCast(b.surface());
            round = Handle(Geom_CylindricalSurface)::DownCast(a.surface());
        }
        if (plane.IsNull() || round.IsNull())
            return {};
        const gp_Dir normal = plane->Pln().Axis().Direction(), axis = round->Cylinder().Axis().Direction();
        const double lean = std::fabs(normal.Dot(axis));
        // Square to the axis the crossing is a circle without a long direction, and along the axis
        // it is straight lines; neither is made here.
        if (lean > 1 - 1e-12 || lean < 1e-6)
            return {};
        const gp_Pnt on = round->Cylinder().Location();
        const double way = gp_Vec(on, plane->Pln().Location()).Dot(gp_Vec(normal)) / normal.Dot(axis);
        const gp_Pnt centre = on.Translated(gp_Vec(axis) * way);
        // The axis as seen in the plane is the direction in which the ellipse is longest.
        const gp_Vec inPlane = gp_Vec(axis) - gp_Vec(normal) * axis.Dot(normal);
        const double radius = round->Cylinder().Radius();
        const gp_Vec fromCentre(centre, points.front()), next(points[0], points[1]);
        // The plane's normal is turned where needed, so that the angle grows in the direction of
        // the walk.
        const bool isForward = fromCentre.Crossed(next).Dot(gp_Vec(normal)) > 0;
        const gp_Ax2 axes(centre, isForward ? normal : normal.Reversed(), gp_Dir(inPlane));
        // The cylinder's radius is the short half. With radius 3 and a lean of 0.5, which is 60
        // degrees between normal and axis, the long half is 6.
        const Handle(Geom_Ellipse) ellipse = new Geom_Ellipse(axes, radius / lean, radius);
        const auto angleOf = [&](const gp_Pnt& point) {
            const gp_Vec from(centre, point);
            return std::atan2(from.Dot(gp_Vec(axes.YDirection())) / radius,
                              from.Dot(gp_Vec(axes.XDirection())) * lean / radius);
        };
        // Angles come back between minus and plus pi, so an end that isn't beyond the start gets a
        // full turn: 3 to -3 becomes 3 to 3.283. A closed edge thus gets the whole ellipse.
        Span range{angleOf(points.front()), angleOf(points.back())};
        if (range.last <= range.first + near)
            range.last += 2 * std::numbers::pi;
        return FittedCurve{Handle(Geom_Curve)(ellipse), range};
    }

    // --- Faces ---

    void changeFace(int face)
    {
        ShapeTables::Face& row = m_tables.faces[at(face)];
        if (m_isChanged[at(face)]) {
            const auto form = formOf(m_after[at(face)].surface(), {});
            if (!form)
                giveUp();
            // Added as a new row, so other faces that refer to the old one keep it.
            row.surface = static_cast<int>(m_tables.surfaces.size());
            m_tables.surfaces.push_back(*form);
        }
        for (auto& loop : row.loops)
            for (ShapeTables::Use& use : loop)
                if (use.flatCurve >= 0 && isTouched(use.edge))
                    use.flatCurve = flatCurve(face, use);
    }

    int flatCurve(int face, const ShapeTables::Use& use)
    {
        const Handle(Geom2d_Curve) before = flatCurveOf(m_solid.tables().flatCurves[at(use.flatCurve)]);
        ShapeTables::Edge& row = edgeRow(use.edge);
        Handle(Geom2d_Curve) flat;
        if (row.curve < 0) {
            const auto cone = Handle(Geom_ConicalSurface)::DownCast(m_after[at(face)].surface());
            if (cone.IsNull())
                return use.flatCurve;
            // The height at which a cone's radius comes down to zero. With a reference radius of 5
            // and a half angle of 30 degrees it is -10.
            const double tip = -cone->RefRadius() / std::sin(cone->SemiAngle());
            flat = flatCurveThrough({{before->Value(row.first).X(), tip}, {before->Value(row.last).X(), tip}},
                                    {row.first, row.last});
        } else if (hasGoneAlong(use.edge, *before, m_after[at(face)])) {
            // The old flat curve still fits, as the edge has the same parameters on the new
            // surface as on the old.
            return use.flatCurve;
        } else {
            // Starting near the old flat curve's beginning keeps the new one on the same side of a
            // seam and in the same turn.
            const DrawnCurve drawn =
                flatCurveAlong(row, m_after[at(face)], before->Value(oldEdge(use.edge).first));
            // Two faces can draw along the same edge; the wider of their gaps remains.
            row.tolerance = std::max(row.tolerance, drawn.gap * 1.1);
            flat = drawn.curve;
        }
        const auto form = formOf(flat, row.first, row.last);
        if (!form)
            giveUp();
        m_tables.flatCurves.push_back(*form);
        return static_cast<int>(m_tables.flatCurves.size()) - 1;
    }

    // With the face. At its tip nobody else could tell the place.
    bool hasGoneAlong(int edge, const Geom2d_Curve& flat, const SurfaceField& field) const
    {
        const ShapeTables::Edge &row = m_tables.edges[at(edge)], &old = oldEdge(edge);
        // A flat curve is run through with the parameters of its edge, so with another range it
        // can't be kept.
        if (row.first != old.first || row.last != old.last)
            return false;
        std::vector<double> parameters;
        for (int i = 0; i <= pieces; ++i)
            parameters.push_back(row.first + (row.last - row.first) * i / pieces);
        return gapBetween(*curveOf(m_tables.curves[at(row.curve)]), flat, *field.surface(), parameters) <
               near;
    }

    struct DrawnCurve {
        Handle(Geom2d_Curve) curve;
        double gap; // to the edge
    };
    // Through as many points as long edges with narrow bends need.
    DrawnCurve flatCurveAlong(const ShapeTables::Edge& row, const SurfaceField& field, gp_Pnt2d last) const
    {
        constexpr int most = 64 * pieces;
        constexpr double wide = 1e-4;
        const Handle(Geom_Curve) curve = curveOf(m_tables.curves[at(row.curve)]);
        const gp_Pnt2d start = last;
        // Straight edges start with 8 pieces and others with 128; both go up fourfold to at most
        // 2048, until the flat curve is within 1e-4 of the edge.
        for (int count = curve->IsKind(STANDARD_TYPE(Geom_Line)) ? 8 : 4 * pieces; count <= most;
             count *= 4) {
            std::vector<gp_Pnt2d> places;
            std::vector<double> parameters;
            last = start;
            for (int i = 0; i <= count; ++i) {
                parameters.push_back(row.first + (row.last - row.first) * i / count);
                // Each place is taken in the turn nearest to the one before, so the curve runs on
                // across a seam without a jump.
                last = nearTo(last, field.parametersAt(curve->Value(parameters.back())), field.surface());
                places.push_back(last);
            }
            const Handle(Geom2d_Curve) flat = flatCurveThrough(places, parameters);
            if (const double gap = gapBetween(*curve, *flat, *field.surface(), parameters); gap < wide)
                return {flat, gap};
        }
        giveUp();
    }

    // Surfaces that run round have each place many times, and their seam twice.
    static gp_Pnt2d nearTo(const gp_Pnt2d& last, const gp_Pnt2d& place, const Handle(Geom_Surface) & surface)
    {
        double u0, u1, v0, v1;
        surface->Bounds(u0, u1, v0, v1);
        const auto nearest = [](double from, double value, bool isClosed, bool isPeriodic, double first,
                                double end) {
            const double round = end - first;
            if (isPeriodic)
                return value + round * std::round((from - value) / round);
            // A closed direction without a period can't be shifted by whole turns; only at the
            // seam is there a choice. With bounds 0 and 1 and a last place at 0.9, a value of 0
            // becomes 1.
            const bool isAtSeam = isClosed && std::min(value - first, end - value) < round * 1e-9;
            return !isAtSeam ? value : from - first < end - from ? first : end;
        };
        return {nearest(last.X(), place.X(), surface->IsUClosed(), surface->IsUPeriodic(), u0, u1),
                nearest(last.Y(), place.Y(), surface->IsVClosed(), surface->IsVPeriodic(), v0, v1)};
    }

    // Where it is widest: halfway between the places through which the flat curve runs.
    static double gapBetween(const Geom_Curve& curve, const Geom2d_Curve& flat, const Geom_Surface& surface,
                             const std::vector<double>& parameters)
    {
        double gap = 0;
        for (std::size_t i = 1; i < parameters.size(); ++i) {
            // Both curves are taken at the same parameter, so this also finds where they run at
            // different speeds over the same line.
            const double parameter = (parameters[i - 1] + parameters[i]) / 2;
            const gp_Pnt2d place = flat.Value(parameter);
            gap = std::max(gap, curve.Value(parameter).Distance(surface.Value(place.X(), place.Y())));
        }
        return gap;
    }

    // Only referred to, so the solid has to outlive the object.
    const Shape& m_solid;
    ShapeTables m_tables;
    std::vector<SurfaceField> m_before, m_after;
    std::vector<bool> m_isChanged;
    std::vector<std::vector<int>> m_facesAt;           // of an edge; twice the same one at a seam
    std::vector<std::optional<SurfaceField>> m_mitres; // in which edges stay
};
} // namespace

// The second attempt starts afresh from the solid, so nothing half done is left over from the
// first. If it is refused too, that Refusal goes on to the caller.
ShapeTables reshaped(const Shape& solid, const NewSurfaces& surfaces)
{
    try {
        return Reshaping(solid, surfaces, Reshaping::Mitres::Free).run();
    } catch (const Refusal&) {
        return Reshaping(solid, surfaces, Reshaping::Mitres::Kept).run();
    }
}

Handle(Geom_Surface) surfaceOfFace(const Shape& shape, int face)
{
    const ShapeTables& tables = shape.tables();
    return surfaceOf(
        tables.surfaces[static_cast<std::size_t>(tables.faces[static_cast<std::size_t>(face)].surface)]);
}

bool isSmooth(const Shape& shape, int edge, int face, int other)
{
    return isSmooth(shape, edge, SurfaceField(surfaceOfFace(shape, face)),
                    SurfaceField(surfaceOfFace(shape, other)));
}

bool isSmooth(const Shape& shape, int edge, const SurfaceField& face, const SurfaceField& other)
{
    const ShapeTables::Edge& row = shape.tables().edges[static_cast<std::size_t>(edge)];
    // An edge without a curve offers no places at which the faces could be compared.
    if (row.curve < 0)
        return false;
    const Handle(Geom_Curve) curve = curveOf(shape.tables().curves[static_cast<std::size_t>(row.curve)]);
    // Three places within the edge, none at its ends; one sharp place is enough to say no.
    for (const double share : {0.2, 0.5, 0.8}) {
        const gp_Pnt place = curve->Value(row.first + (row.last - row.first) * share);
        // The size of the product is the sine of the angle between the normals, so normals that
        // point opposite ways count as smooth too.
        if (face.at(place).normal.Crossed(other.at(place).normal).Magnitude() > smooth)
            return false;
    }
    return true;
}
} // namespace zr::kernel
