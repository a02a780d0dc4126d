/*
 * Finds the faces of a solid that are roundings, and changes solids that have them. A face is
 * known as a rounding by its bend, which is the same along two edges where it leads smoothly into
 * its neighbours. To change what lies below, roundings are taken off in layers, and the sharp edge
 * that each leaves is noted. Then the bare body is changed, and the layers are made again in the
 * opposite order. All the while faces keep the numbers of the solid that was given, with a list of
 * their pieces in the present body. What can't be done ends in a Refusal.
 */
#include "kernel/edits/roundings.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <optional>
#include <set>
#include <utility>

#include <BRep_Builder.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAlgoAPI_Defeaturing.hxx>
#include <BRepBuilderAPI_MakeSolid.hxx>
#include <BRepFilletAPI_MakeFillet.hxx>
#include <Geom_Plane.hxx>
#include <math_Gauss.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopTools_DataMapOfShapeInteger.hxx>
#include <TopTools_MapOfShape.hxx>

#include "geometry/curves3d.h"
#include "kernel/edits/edits.h"
#include "kernel/edits/expected_blends.h"
#include "kernel/edits/known_borders.h"
#include "kernel/edits/reshaping.h"
#include "kernel/forms/forms.h"
#include "kernel/forms/points.h"
#include "kernel/forms/surface_field.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/blends.h"
#include "kernel/measures/checks.h"

namespace zr::kernel
{
namespace
{
// Share of a radius: between bent faces roundings are no exact circles across their edges.
constexpr double alike = 2e-3;

std::size_t at(int number)
{
    return static_cast<std::size_t>(number);
}

bool has(const std::vector<int>& all, int one)
{
    return std::ranges::find(all, one) != all.end();
}

// --- Which faces are roundings ---

// Where a face leads smoothly into another.
struct Rail {
    int edge = 0, other = 0;
    // Above 0 where the face is hollow, below 0 where it bulges: 0.2 or -0.2 for a radius of 5.
    double bend = 0; // 1 through the radius with which the face leaves the edge; 0: not the same everywhere
    gp_Pnt middle;
    gp_Vec normal, along; // there
};

// The constructor gathers the smooth edges of all faces, and finding only reads them. The solid is
// kept by reference and must outlive it.
class Finder
{
public:
    explicit Finder(const Shape& solid) : m_solid(solid)
    {
        const int count = static_cast<int>(solid.tables().faces.size());
        for (int face = 0; face < count; ++face)
            m_fields.emplace_back(surfaceOfFace(solid, face));
        std::vector<std::vector<int>>& facesAt = m_facesAt;
        facesAt.resize(solid.tables().edges.size());
        for (int face = 0; face < count; ++face)
            for (const int edge : solid.edgesOf(face))
                facesAt[at(edge)].push_back(face);
        // Faces without a smooth edge keep an empty list, so that each face number can be looked
        // up.
        m_rails.resize(at(count));
        for (int edge = 0; edge < std::ssize(facesAt); ++edge) {
            const std::vector<int>& faces = facesAt[at(edge)];
            // Left out are open borders, seams where a face meets itself, edges between two
            // planes, and sharp ones. None can be where a rounding begins.
            if (faces.size() != 2 || faces[0] == faces[1] || (isPlane(faces[0]) && isPlane(faces[1])) ||
                !isSmooth(solid, edge, m_fields[at(faces[0])], m_fields[at(faces[1])]))
                continue;
            // Each side gets its own, as the bend is different on either side of the edge.
            m_rails[at(faces[0])].push_back(railOf(edge, faces[0], faces[1]));
            m_rails[at(faces[1])].push_back(railOf(edge, faces[1], faces[0]));
        }
    }

    std::vector<Rounding> find() const
    {
        std::vector<Rounding> found;
        for (int face = 0; face < std::ssize(m_rails); ++face)
            if (const Rounding each = asRounding(face); each.radius > 0)
                found.push_back(each);
        // Needs the whole list, since a corner is known only by the roundings around it.
        markCorners(found);
        return found;
    }

private:
    bool isPlane(int face) const
    {
        return !Handle(Geom_Plane)::DownCast(m_fields[at(face)].surface()).IsNull();
    }

    // The bend of the surface square to the edge, from its second derivatives. On a cylinder of
    // radius 4, with the angle as u, the first and second derivatives in u are both 4 long. A step
    // of 1 across is then 1/4 in u, and the bend is 4 / 16 = 0.25.
    double bendAt(int face, const gp_Pnt& place, const gp_Vec& along) const
    {
        const gp_Pnt2d flat = m_fields[at(face)].parametersAt(place);
        gp_Pnt foot;
        gp_Vec u, v, uu, vv, uv;
        m_fields[at(face)].surface()->D2(flat.X(), flat.Y(), foot, u, v, uu, vv, uv);
        const gp_Vec normal = u.Crossed(v).Normalized(), across = normal.Crossed(along).Normalized();
        const double area = u.Crossed(v).Dot(normal);
        // The way across, 1 long, split into its shares of u and v, which needn't be square to
        // each other.
        const double inU = across.Crossed(v).Dot(normal) / area, inV = u.Crossed(across).Dot(normal) / area;
        const double bend = (uu * (inU * inU) + uv * (2 * inU * inV) + vv * (inV * inV)).Dot(normal);
        // Turned so that the sign is that of the body's outside and can be compared between faces.
        return m_solid.tables().faces[at(face)].isReversed ? -bend : bend;
    }

    Rail railOf(int edge, int face, int other) const
    {
        const ShapeTables::Edge& row = m_solid.tables().edges[at(edge)];
        const Handle(Geom_Curve) curve = curveOf(m_solid.tables().curves[at(row.curve)]);
        Rail rail;
        rail.edge = edge;
        rail.other = other;
        double least = RealLast(), most = RealFirst();
        for (const double share : {0.2, 0.8, 0.5}) { // the last one is kept
            curve->D1(row.first + (row.last - row.first) * share, rail.middle, rail.along);
            rail.bend = bendAt(face, rail.middle, rail.along);
            least = std::min(least, rail.bend);
            most = std::max(most, rail.bend);
        }
        // Bends of 0.2 and 0.2003 pass as one, 0.2 and 0.2005 don't. With 0 the edge can't be one
        // of the two sides of a rounding.
        if (most - least > alike * std::max(std::fabs(most), std::fabs(least)))
            rail.bend = 0;
        rail.normal = m_fields[at(face)].at(rail.middle).normal *
                      (m_solid.tables().faces[at(face)].isReversed ? -1 : 1);
        return rail;
    }

    // The sign counts: a hollow and a bulge of the same radius aren't alike.
    static bool isAlike(double a, double b) { return std::fabs(a - b) <= alike * std::fabs(a); }

    // The other side goes on with the same bend: it is the same rounding, in two pieces.
    bool goesOn(const Rail& rail, int face) const
    {
        const auto& others = m_rails[at(rail.other)];
        const auto back = std::ranges::find_if(
            others, [&](const Rail& each) { return each.edge == rail.edge && each.other == face; });
        return back != others.end() && back->bend != 0 && isAlike(rail.bend, back->bend);
    }

    // Looks for two edges with the same bend that lead to different faces, neither of them a
    // further piece of this rounding. The first such pair decides. A result without a radius means
    // that it is no rounding.
    Rounding asRounding(int face) const
    {
        Rounding none, made;
        made.face = face;
        const std::vector<Rail>& rails = m_rails[at(face)];
        const Rail* first = nullptr;
        const Rail* second = nullptr;
        for (const Rail& one : rails)
            for (const Rail& other : rails)
                if (&one < &other && one.bend != 0 && isAlike(one.bend, other.bend) &&
                    one.other != other.other && !goesOn(one, face) && !goesOn(other, face) && !first) {
                    first = &one;
                    second = &other;
                }
        if (!first || isPlane(face))
            return none;
        // From about 0.6 to 172 degrees. Faces that turn by nearly half a circle have sides that
        // don't meet in an edge.
        constexpr double least = 0.01, most = 3.0; // radians that it turns
        const double turn = first->normal.Angle(second->normal);
        if (turn < least || turn > most)
            return none;
        made.radius = 1 / std::fabs(first->bend);
        made.isInner = first->bend > 0;
        // All neighbours with this bend, the first pair among them, so there may be more than two.
        // One that is met along two edges is listed twice.
        for (const Rail& each : rails)
            if (isAlike(first->bend, each.bend))
                made.supports.push_back(each.other);
        const gp_Pnt sharp = meetingOf(*first, *second);
        made.sharp = {sharp.X(), sharp.Y(), sharp.Z()};
        return made;
    }

    // Of the planes that touch the face at both edges.
    static gp_Pnt meetingOf(const Rail& a, const Rail& b)
    {
        // The third plane goes through the middle between both places, square to the other two,
        // and picks one point of the line in which these meet. With a block's faces at x = 0 and y
        // = 0 and a radius of 5, the places (0, 5, 0) and (5, 0, 0) give (0, 0, 0).
        const gp_Pnt between((a.middle.XYZ() + b.middle.XYZ()) / 2);
        math_Matrix normals(1, 3, 1, 3);
        math_Vector values(1, 3), place(1, 3);
        const gp_Vec rows[] = {a.normal, b.normal, a.normal.Crossed(b.normal)};
        const gp_Pnt points[] = {a.middle, b.middle, between};
        for (int i = 0; i < 3; ++i) {
            for (int k = 1; k <= 3; ++k)
                normals(i + 1, k) = rows[i].Coord(k);
            values(i + 1) = rows[i].Dot(gp_Vec(points[i].XYZ()));
        }
        // Planes that are parallel have no such point, and the middle between both places must do.
        const math_Gauss solution(normals);
        if (!solution.IsDone())
            return between;
        solution.Solve(values, place);
        return {place(1), place(2), place(3)};
    }

    // Where roundings of one radius meet, a piece of a ball lies between their ends.
    void markCorners(std::vector<Rounding>& found) const
    {
        // Points into the list, and holds only until something is added to it.
        const auto roundingAt = [&](int face) {
            const auto each = std::ranges::find(found, face, &Rounding::face);
            return each == found.end() ? nullptr : &*each;
        };
        for (Rounding& each : found) {
            // A neighbour of the same radius that doesn't rest on this face ends at it. Two such
            // ends make it a corner.
            const auto isEndOf = [&](int support) {
                const Rounding* const other = roundingAt(support);
                return other && std::fabs(other->radius - each.radius) < alike * each.radius &&
                       !has(other->supports, each.face);
            };
            each.isCorner = std::ranges::count_if(each.supports, isEndOf) > 1;
            // Roundings that touch while neither rests on the other meet end to end. They must be
            // taken off together.
            for (const int edge : m_solid.edgesOf(each.face))
                for (const int face : m_facesAt[at(edge)])
                    if (const Rounding* const other = roundingAt(face); other && other != &each &&
                                                                        !has(each.supports, face) &&
                                                                        !has(other->supports, each.face))
                        each.ends.push_back(face);
        }
        for (int face = 0; face < std::ssize(m_rails); ++face) {
            const std::vector<Rail>& rails = m_rails[at(face)];
            const auto isAtEnd = [&](const Rail& rail) {
                const Rounding* const other = roundingAt(rail.other);
                return other && !has(other->supports, face);
            };
            // Now the bent patches that weren't found as roundings: at least two roundings must
            // end there, and every edge must be smooth. A sharp edge means that it is a face of
            // its own.
            if (isPlane(face) || roundingAt(face) || std::ranges::count_if(rails, isAtEnd) < 2 ||
                !std::ranges::all_of(m_solid.edgesOf(face), [&](int edge) {
                    return std::ranges::find(rails, edge, &Rail::edge) != rails.end();
                }))
                continue;
            // It gets no radius, as it isn't made by itself but comes with the roundings around
            // it.
            Rounding corner;
            corner.face = face;
            corner.isCorner = true;
            for (const Rail& rail : rails)
                corner.supports.push_back(rail.other);
            found.push_back(corner);
        }
    }

    const Shape& m_solid;
    std::vector<SurfaceField> m_fields;
    std::vector<std::vector<int>> m_facesAt; // of each edge
    std::vector<std::vector<Rail>> m_rails;  // of each face
};

// --- Taking off and making again ---

SharedShape soundShape(const TopoDS_Shape& body)
{
    // Each new body passes here before it takes the place of the present one, so that nothing but
    // a solid is ever worked on.
    const ShapeResult result = shapeOf(body);
    if (!result.shape || !result.shape->isSolid())
        throw Refusal(Zorv::eNoSuchShape);
    return result.shape;
}

std::vector<int> edgesBetween(const Shape& shape, const std::vector<int>& faces,
                              const std::vector<int>& others)
{
    // The order of the result counts, since a mark remembers an edge by its place in it. Faces
    // that are in both lists are passed over.
    std::vector<int> beside, edges;
    for (const int face : others)
        std::ranges::copy(shape.edgesOf(face), std::back_inserter(beside));
    for (const int face : faces)
        for (const int edge : shape.edgesOf(face))
            if (!has(others, face) && has(beside, edge))
                edges.push_back(edge);
    return edges;
}

// Of two flat faces, which go on and meet in a sharp edge, or another rounding, where it ends.
bool endsWithinEdge(const Shape& solid, const Rounding& rounding)
{
    // Looks for a flat face at the end of the rounding with a corner that both sides share and the
    // rounding lacks. There the sides meet beyond its end: an edge of 100 rounded for only 60 has
    // such a corner.
    const ShapeTables& tables = solid.tables();
    const auto isFlat = [&](int face) {
        return tables.surfaces[at(tables.faces[at(face)].surface)].kind == Form::Plane;
    };
    const auto cornersOf = [&](int face) {
        std::set<int> corners;
        for (const int edge : solid.edgesOf(face))
            corners.insert({tables.edges[at(edge)].start, tables.edges[at(edge)].end});
        return corners;
    };
    if (rounding.isCorner || rounding.supports.size() != 2 || !std::ranges::all_of(rounding.supports, isFlat))
        return false;
    const std::vector<int> border = solid.edgesOf(rounding.face);
    const std::set<int> one = cornersOf(rounding.supports[0]), other = cornersOf(rounding.supports[1]),
                        own = cornersOf(rounding.face);
    for (int end = 0; end < std::ssize(tables.faces); ++end)
        if (end != rounding.face && !has(rounding.supports, end) && isFlat(end) &&
            std::ranges::any_of(solid.edgesOf(end), [&](int edge) { return has(border, edge); }))
            for (const int corner : cornersOf(end))
                if (one.contains(corner) && other.contains(corner) && !own.contains(corner))
                    return true;
    return false;
}

// What it takes to make a rounding again. Faces have the numbers of the solid that was given.
struct Mark {
    int face = 0;
    int supports[2] = {};
    // With 1 of 3, it was the second of three edges. The place means something only while there
    // are still three.
    std::size_t edge = 0, edges = 0; // which one of how many between these two
    double radius = 0;               // 0: it isn't made again
    bool isGiven = false;            // by the user: others along the same line follow
};
using Layer = std::vector<Mark>; // what was taken off at once

// Takes roundings off a solid and puts them back. First they are taken off, then edges may be
// added or the bare body changed, and last they are put back, as each step builds on the pieces
// and layers that the one before has left.
class Undressing
{
public:
    Undressing(const SharedShape& solid, const std::vector<int>& faces, NewRadius newRadius = {})
        : m_all(roundingsOf(*solid)), m_newRadius(std::move(newRadius)), m_now(solid),
          m_pieces(unchangedPieces(*solid)), m_given(faces)
    {
        const auto isChanged = [&](int face) { return has(faces, face); };
        // Chosen are the given roundings, and those that rest on a given face, for its change
        // would tear them.
        for (const Rounding& each : m_all)
            if (isChanged(each.face) || std::ranges::any_of(each.supports, isChanged))
                m_chosen.insert(each.face);
        // Each one that comes in can bring others, so it is repeated until nothing is added. It
        // ends, as there are only so many roundings.
        while (takeNeighbours())
            ;
    }

    // Those that stand on others first.
    const SharedShape& takeOff()
    {
        // Asked of all before the first is removed. One that isn't made again may end anywhere.
        for (const int face : m_chosen) // without it both halves of the edge are one
            if (const Rounding& each = roundingOf(face); radiusOf(each) > 0 && endsWithinEdge(*m_now, each))
                throw Refusal(Zorv::eRoundingStays);
        for (std::set<int> left = m_chosen; !left.empty();) {
            std::set<int> top;
            // If A stands on B and B on C, A goes first, then B, then C, each as a layer of its
            // own.
            for (const int face : left)
                if (std::ranges::none_of(left, [&](int other) { return standsOn(other, face); }))
                    top.insert(face);
            // Without this nothing would be left to take, and the loop would never end.
            if (top.empty()) // they stand on each other
                top = left;
            takeOff(top);
            for (const int face : top)
                left.erase(face);
        }
        return m_now;
    }

    // Between two of the first faces, to be rounded together with the roundings that it meets.
    void add(const std::vector<int>& faces, const ZrGePoint3d& middle, double radius)
    {
        // It gets the next free number after all faces, and a list of pieces that is still empty.
        // Needs a layer, so something must have been taken off before.
        Rounding rounding;
        rounding.face = static_cast<int>(m_pieces.size());
        rounding.radius = radius;
        rounding.supports = faces;
        rounding.sharp = middle;
        const Mark mark = markOf(rounding);
        m_pieces.emplace_back();
        // The last layer is the first to be put back, so the new rounding is made together with
        // those that lay deepest.
        m_layers.back().push_back(mark);
    }

    // The given numbers as those of the present body. A face that was cut up gives several, and
    // one that was taken off gives none.
    std::vector<int> bareFaces(const std::vector<int>& faces) const
    {
        std::vector<int> bare;
        for (const int face : faces)
            std::ranges::copy(m_pieces[at(face)], std::back_inserter(bare));
        return bare;
    }

    void change(const ChangedSolid& bare)
    {
        // The lists are followed through the change, from the given solid to the changed one.
        const FacePieces before = std::exchange(m_pieces, piecesOfPieces(m_pieces, bare.pieces));
        m_now = bare.shape;
        // Only faces that were there just before the change count as used up by it. Roundings
        // already taken off had no pieces then and stay out of it.
        for (int face = 0; face < std::ssize(before); ++face)
            if (!before[at(face)].empty() && m_pieces[at(face)].empty())
                m_usedUp.insert(face);
    }

    // In the opposite order.
    const SharedShape& putBack()
    {
        for (; !m_layers.empty(); m_layers.pop_back())
            putBack(m_layers.back());
        return m_now;
    }

    // Who has picked a face by its number goes on with the same one.
    SharedShape inFormerOrder() const
    {
        TopExp_Explorer shells(bodyOf(*m_now), TopAbs_SHELL);
        // A second shell is enough to know. Those solids keep the order that they have.
        shells.Next();
        if (shells.More()) // it has hollows
            return m_now;
        const std::vector<TopoDS_Face> faces = facesOf(bodyOf(*m_now));
        std::vector<int> order;
        // Two former faces may have become one, which must come into the shell only once.
        const auto add = [&order](int face) {
            if (!has(order, face))
                order.push_back(face);
        };
        // The first piece of each former face takes its place, and all further pieces and new
        // faces follow. Pieces {2}, {0} and {1, 3} give the order 2, 0, 1, 3.
        for (const std::vector<int>& pieces : m_pieces)
            if (!pieces.empty())
                add(pieces.front());
        for (int face = 0; face < std::ssize(faces); ++face)
            add(face);
        if (std::ranges::is_sorted(order))
            return m_now;
        BRep_Builder builder;
        TopoDS_Shell shell;
        builder.MakeShell(shell);
        for (const int face : order)
            builder.Add(shell, faces[at(face)]);
        // The builder doesn't find this out by itself, and a solid needs a closed shell.
        shell.Closed(true);
        return soundShape(BRepBuilderAPI_MakeSolid(shell).Solid());
    }

private:
    // The number must be that of a rounding, as nothing is checked. Chosen ones always are.
    const Rounding& roundingOf(int face) const { return *std::ranges::find(m_all, face, &Rounding::face); }
    double radiusOf(const Rounding& rounding) const
    {
        // No function was given: each keeps its own radius.
        return m_newRadius ? m_newRadius(rounding) : rounding.radius;
    }

    // Made after it, over its end.
    bool standsOn(int upper, int lower) const
    {
        // The upper one rests on the lower, but not the other way round. Corners have no such
        // order, as they go with what they join.
        const Rounding &a = roundingOf(upper), &b = roundingOf(lower);
        return upper != lower && !a.isCorner && !b.isCorner && has(a.supports, lower) &&
               !has(b.supports, upper);
    }

    // Corners go with what meets there, and what was rounded along a line goes as a whole.
    bool takeNeighbours()
    {
        // One pass over all roundings. A chosen one brings what rests on it or meets its end, and
        // a chosen corner also the roundings that it joins. What merely lies below a rounding
        // stays. True: something came in, and another pass is needed.
        const std::size_t before = m_chosen.size();
        for (const Rounding& each : m_all) {
            const auto isChosen = [&](int face) { return m_chosen.contains(face); };
            if (std::ranges::any_of(each.supports, isChosen) || std::ranges::any_of(each.ends, isChosen))
                m_chosen.insert(each.face);
            for (const int support : each.supports)
                if (each.isCorner && isChosen(each.face) &&
                    std::ranges::find(m_all, support, &Rounding::face) != m_all.end())
                    m_chosen.insert(support);
        }
        return m_chosen.size() > before;
    }

    void takeOff(const std::set<int>& chosen)
    {
        // Listed before the body is replaced, as the pieces are numbers in this list.
        const std::vector<TopoDS_Face> before = facesOf(bodyOf(*m_now));
        BRepAlgoAPI_Defeaturing maker;
        maker.SetShape(bodyOf(*m_now));
        for (const int face : chosen)
            for (const int piece : m_pieces[at(face)])
                maker.AddFaceToRemove(before.at(at(piece)));
        maker.Build();
        // A face that can't be removed is only a warning to the kernel, which leaves it there.
        // Here that counts as a failure.
        if (maker.HasErrors() || maker.HasWarnings())
            throw Refusal(Zorv::eRoundingStays);
        m_now = soundShape(maker.Shape());
        // Must come before the marks, which look up their edges in the new body by these pieces.
        m_pieces = piecesOfPieces(m_pieces, piecesAfter(maker, before, facesOf(maker.Shape())));
        Layer layer;
        // Corners leave no mark, since the kernel makes them anew where the roundings meet.
        for (const int face : chosen)
            if (const Rounding& each = roundingOf(face); !each.isCorner)
                layer.push_back(markOf(each));
        m_layers.push_back(std::move(layer));
    }

    std::vector<int> edgesBetween(int face, int other) const
    {
        return kernel::edgesBetween(*m_now, m_pieces[at(face)], m_pieces[at(other)]);
    }

    // Of all edges between any two supports, the one that passes closest to where the sharp edge
    // must have been. If two faces meet in two edges, 0 and 40 away from there, it is the first of
    // two.
    Mark markOf(const Rounding& rounding) const
    {
        Mark mark;
        mark.face = rounding.face;
        mark.radius = radiusOf(rounding);
        mark.isGiven = m_newRadius && has(m_given, rounding.face);
        double least = RealLast();
        for (const int one : rounding.supports)
            for (const int other : rounding.supports) {
                const std::vector<int> edges = one < other ? edgesBetween(one, other) : std::vector<int>();
                for (std::size_t i = 0; i < edges.size(); ++i) {
                    const auto curve = m_now->edgeCurve(edges[i]);
                    // An edge without a curve gets the least distance so far, and so can never
                    // win.
                    const double distance = curve ? curve->distanceTo(rounding.sharp) : least;
                    if (distance < least) {
                        least = distance;
                        mark.edge = i;
                        mark.edges = edges.size();
                        mark.supports[0] = one;
                        mark.supports[1] = other;
                    }
                }
            }
        // The sides no longer meet in any edge, so there would be nothing to round later.
        if (least == RealLast())
            throw Refusal(Zorv::eRoundingStays);
        return mark;
    }

    // All pieces of an edge that was the only one. None: a face beside it is used up, and it with that.
    std::vector<int> edgesNow(const Mark& mark) const
    {
        if (m_usedUp.contains(mark.supports[0]) || m_usedUp.contains(mark.supports[1]))
            return {};
        const std::vector<int> edges = edgesBetween(mark.supports[0], mark.supports[1]);
        // An edge that was the only one may have been cut in two by the change, and both parts are
        // rounded. One of three can't be told any more when only two are left.
        if (edges.empty() || (mark.edges > 1 && edges.size() != mark.edges))
            throw Refusal(Zorv::eNoRoomForRounding);
        return mark.edges > 1 ? std::vector<int>{edges[mark.edge]} : edges;
    }

    // The kernel rounds edges that go on into each other as one.
    void letLinesFollow(Layer& layer) const
    {
        // The fillet is never built here. It only tells which edges it would take along, and their
        // roundings get the given radius. That may be 0, and then they vanish together with the
        // given one.
        for (const Mark& given : layer)
            for (const int number : given.isGiven ? edgesNow(given) : std::vector<int>()) {
                BRepFilletAPI_MakeFillet line(bodyOf(*m_now));
                line.Add(edgeAt(*m_now, number));
                for (Mark& other : layer)
                    for (const int each : other.isGiven ? std::vector<int>() : edgesNow(other))
                        if (line.Contour(edgeAt(*m_now, each)) > 0)
                            other.radius = given.radius;
            }
    }

    void putBack(Layer& layer)
    {
        letLinesFollow(layer);
        // The second try starts from the same body, as a failed one changes neither it nor the
        // pieces. If it fails too, its Refusal goes on to the caller.
        if (!guarded([&] { return putBack(layer, Start::AtEdge), true; }, false))
            putBack(layer, Start::AtNextEdge);
    }

    void putBack(const Layer& layer, Start start)
    {
        const TopoDS_Shape body = bodyOf(*m_now);
        BRepFilletAPI_MakeFillet maker(body);
        std::vector<EdgeRadius> edges;
        std::vector<std::pair<int, TopoDS_Edge>> made; // the rounding that an edge becomes
        // Marks without a radius are left out, and their edges stay sharp.
        for (const Mark& mark : layer)
            for (const int number : mark.radius > 0 ? edgesNow(mark) : std::vector<int>()) {
                const TopoDS_Edge edge = edgeAt(*m_now, number);
                edges.push_back({number, mark.radius});
                made.emplace_back(mark.face, edge);
                addRounding(maker, edge, mark.radius, start);
            }
        // All of them were removed or used up, and the body stays as it is.
        if (made.empty())
            return;
        if (!guarded([&] { return maker.Build(), maker.IsDone(); }, false))
            throw Refusal(Zorv::eNoRoomForRounding);
        const std::vector<TopoDS_Face> after = facesOf(maker.Shape());
        FacePieces pieces = piecesOfPieces(m_pieces, piecesAfter(maker, facesOf(body), after));
        std::vector<Blend> blends;
        // The faces that come from an edge become pieces of the rounding that was there. Its
        // number thus lives on for the layers above, which may rest on it.
        for (const auto& [face, edge] : made)
            for (int i = 0; i < std::ssize(after); ++i)
                if (contains(maker.Generated(edge), after[at(i)])) {
                    pieces[at(face)].push_back(i);
                    blends.push_back({edge, after[at(i)]});
                }
        const double widest = std::ranges::max(layer, {}, &Mark::radius).radius;
        const SharedShape now = soundShape(maker.Shape());
        // All this is asked of the finished body before it is accepted, since the kernel may call
        // a rounding done that has spoilt something.
        if (!areRight(blends, widest, maker.Shape(), body) || !keepsOthers(maker, body) ||
            !isSound(bodyOf(*now)) || isBlendedWrongly(*now, *m_now, edges))
            throw Refusal(Zorv::eNoRoomForRounding);
        m_now = now;
        m_pieces = std::move(pieces);
    }

    const std::vector<Rounding> m_all;
    const NewRadius m_newRadius;
    std::set<int> m_chosen;
    // This and the pieces belong together: whoever replaces one must replace the other.
    SharedShape m_now;
    FacePieces m_pieces;    // in it
    std::set<int> m_usedUp; // by the change
    const std::vector<int> m_given;
    std::vector<Layer> m_layers;
};
} // namespace

// A change asks for those of its solid several times, and where surfaces bend freely it takes most of the
// time that a change may have.
std::vector<Rounding> roundingsOf(const Shape& solid)
{
    // Just the last solid is remembered, in each thread by itself. Keeping its body also keeps it
    // alive, so no later one can be taken for it.
    thread_local TopoDS_Shape last;
    thread_local std::vector<Rounding> found;
    if (!last.IsSame(bodyOf(solid))) {
        // Found first: if this throws, the former body still goes with the former list.
        found = Finder(solid).find();
        last = bodyOf(solid);
    }
    return found;
}

static TopTools_DataMapOfShapeInteger numbersOfEdges(const Shape& solid)
{
    TopTools_DataMapOfShapeInteger numbers;
    // Edges without a curve are left out. The map doesn't mind which way round an edge runs, so
    // those of a fillet are found again.
    for (int number = 0; number < std::ssize(solid.tables().edges); ++number)
        if (solid.edgeCurve(number))
            numbers.Bind(edgeAt(solid, number), number);
    return numbers;
}

// The fillet is only filled, never built: its contours hold the edges that go on smoothly from the
// given ones. These come first in the result, then the others.
std::vector<int> edgesRoundedWith(const Shape& solid, const std::vector<int>& edges)
{
    const KnownBorders known(bodyOf(solid));
    BRepFilletAPI_MakeFillet maker(bodyOf(solid));
    TopTools_MapOfShape own;
    for (const int edge : edges) {
        const TopoDS_Edge each = edgeAt(solid, edge);
        own.Add(each);
        // An edge that an earlier one has already brought along isn't added again.
        if (maker.Contour(each) == 0)
            maker.Add(each);
    }
    std::vector<int> all = edges;
    std::optional<TopTools_DataMapOfShapeInteger> numbers;
    for (int line = 1; line <= maker.NbContours(); ++line)
        for (int i = 1; i <= maker.NbEdges(line); ++i) {
            // False for given edges and for those already met, so none is listed twice.
            if (!own.Add(maker.Edge(line, i)))
                continue;
            // Made only when the first further edge turns up, as it goes through the whole solid.
            if (!numbers)
                numbers = numbersOfEdges(solid);
            if (const int* const number = numbers->Seek(maker.Edge(line, i)))
                all.push_back(*number);
        }
    return all;
}

static std::vector<int> edgesAtEndsOf(int edge, const Shape& solid)
{
    const std::vector<ShapeTables::Edge>& all = solid.tables().edges;
    // Numbers below 0 match nothing. Otherwise all edges without corners would seem to meet each
    // other.
    const auto isEnd = [&](int corner) {
        return corner >= 0 && (corner == all[at(edge)].start || corner == all[at(edge)].end);
    };
    std::vector<int> found;
    for (int other = 0; other < std::ssize(all); ++other)
        if (other != edge && (isEnd(all[at(other)].start) || isEnd(all[at(other)].end)))
            found.push_back(other);
    return found;
}

SharedShape roundedWithOthers(const SharedShape& solid, const std::vector<EdgeRadius>& edges)
{
    // For edges that can't be rounded alone because other roundings are in their way. These are
    // taken off, and all are made again at once, so that the kernel can join them.
    const std::vector<Rounding> all = roundingsOf(*solid);
    const auto facesAt = [&](int edge) {
        std::vector<int> faces;
        for (int face = 0; face < std::ssize(solid->tables().faces); ++face)
            if (has(solid->edgesOf(face), edge))
                faces.push_back(face);
        return faces;
    };
    std::vector<int> met;
    for (const EdgeRadius& each : edges) {
        const std::vector<int> line = edgesRoundedWith(*solid, {each.edge});
        // Also the edges that merely touch an end of the line, since a rounding may begin right
        // there.
        std::vector<int> beyond = line;
        for (const int edge : line)
            std::ranges::copy(edgesAtEndsOf(edge, *solid), std::back_inserter(beyond));
        for (const int edge : beyond)
            for (const int face : facesAt(edge))
                if (edge != each.edge && std::ranges::find(all, face, &Rounding::face) != all.end())
                    met.push_back(face);
    }
    // An edge that borders such a rounding vanishes with it.
    const auto isBetweenThem = [&](const EdgeRadius& each) {
        return std::ranges::any_of(facesAt(each.edge), [&](int face) { return has(met, face); });
    };
    // Either nothing was in the way, so taking off wouldn't help, or none of the edges would be
    // left to round.
    if (met.empty() || std::ranges::all_of(edges, isBetweenThem))
        throw Refusal(Zorv::eNoRoomForRounding);
    Undressing roundings(solid, met);
    roundings.takeOff();
    for (const EdgeRadius& each : edges) {
        if (isBetweenThem(each)) // it goes with them
            continue;
        const ShapeTables::Edge& row = solid->tables().edges.at(at(each.edge));
        // Halfway along the edge, to find it again in the bare body, where it may have become
        // longer and has another number.
        const gp_Pnt middle =
            curveOf(solid->tables().curves.at(at(row.curve)))->Value((row.first + row.last) / 2);
        roundings.add(facesAt(each.edge), {middle.X(), middle.Y(), middle.Z()}, each.radius);
    }
    return roundings.putBack();
}

SharedShape changedUnderRoundings(const SharedShape& solid, const std::vector<int>& faces,
                                  const BareChange& change, const NewRadius& newRadius)
{
    Undressing roundings(solid, faces, newRadius);
    // Its own hold on the bare body, as the next step replaces the one within.
    const SharedShape bare = roundings.takeOff();
    // The change is told the numbers that the faces have in the bare body, not those that the
    // caller gave.
    roundings.change(change(bare, roundings.bareFaces(faces)));
    roundings.putBack();
    return roundings.inFormerOrder();
}

SharedShape withRadii(const SharedShape& solid, const std::vector<int>& chosen, const NewRadius& newRadius)
{
    // Roundings that were taken off just because they touch a chosen one get their old radius
    // back, unless they go on in the same line.
    Undressing roundings(solid, chosen, [&](const Rounding& each) {
        return has(chosen, each.face) ? newRadius(each) : each.radius;
    });
    roundings.takeOff();
    return roundings.putBack();
}

SharedShape withoutRoundings(const SharedShape& solid, const std::vector<int>& chosen)
{
    const std::vector<Rounding> all = roundingsOf(*solid);
    // Asked before anything is taken off: a single face that is no rounding refuses the whole.
    for (const int face : chosen)
        if (std::ranges::find(all, face, &Rounding::face) == all.end())
            throw Refusal(Zorv::eNothingClosesGap);
    Undressing roundings(solid, chosen,
                         [&](const Rounding& each) { return has(chosen, each.face) ? 0 : each.radius; });
    roundings.takeOff();
    return roundings.putBack();
}
} // namespace zr::kernel
