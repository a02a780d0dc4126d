/*
 * Moves a sheet of four-sided faces by a distance along its normals, where offsetting a surface
 * alone would not keep neighbours together. Patchwork makes a Patch of each face and notes as
 * Contacts which patches meet at each edge and corner. Corners are moved first, then the edges
 * between them, then the faces as grids of points between their moved borders; the grid gets finer
 * until the faces keep the distance well enough. The results are sewn, on demand with the old
 * sheet and walls along free borders into a solid. Searches on a surface are mostly preceded by
 * lookFrom with a place nearby.
 */
#include "kernel/walls/moved_patches.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include <BRep_Tool.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepFill.hxx>
#include <BRepTools.hxx>
#include <Geom2d_Curve.hxx>
#include <Geom_BSplineCurve.hxx>
#include <math_Gauss.hxx>
#include <Standard_DomainError.hxx>
#include <TColgp_Array2OfPnt2d.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <TopTools_IndexedMapOfShape.hxx>

#include "kernel/forms/form_exchange.h"
#include "kernel/forms/grid_spline.h"
#include "kernel/forms/surface_field.h"
#include "kernel/guard/guarded.h"
#include "kernel/sheets/sheets.h"

namespace zr::kernel
{
namespace
{
constexpr double accuracy = 1e-7;

std::size_t at(int number)
{
    return static_cast<std::size_t>(number);
}

// A face that fills a rectangle of its surface's parameters.
class Patch
{
public:
    // movedFace unpacks its arrays in this order, so the order of the names matters.
    enum Side { AtLowV, AtHighV, AtLowU, AtHighU, SideCount };

    explicit Patch(const TopoDS_Face& face)
        : m_field(BRep_Tool::Surface(face)), m_sense(face.Orientation() == TopAbs_REVERSED ? -1 : 1)
    {
        // The bounds must be known before addSide, which compares the edges with them. All four
        // sides need an edge, so a face with three sides is refused.
        BRepTools::UVBounds(face, m_low[0], m_high[0], m_low[1], m_high[1]);
        for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next())
            addSide(TopoDS::Edge(edge.Current()), face);
        if (std::ranges::any_of(m_edges, &TopoDS_Edge::IsNull))
            throw Standard_DomainError("a side is missing");
    }

    void expectWithin(double distance) { m_field.expectWithin(distance); }
    void lookFrom(const gp_Pnt2d& place) const { m_field.lookFrom(place); }
    bool isReversed() const { return m_sense < 0; }
    const TopoDS_Edge& edge(int side) const { return m_edges[at(side)]; }
    // Whether the edge runs against the growing parameter.
    bool runsBack(int side) const { return m_runsBack[at(side)]; }

    // The share counts from 0 to 1 along the edge's own direction, whichever way the parameter
    // grows: with a range from 2 to 6, a share of 0.25 is at 3.
    gp_Pnt2d place(int side, double share) const // of the edge
    {
        const auto [first, last] = m_ranges[at(side)];
        return m_lines[at(side)]->Value(first + (last - first) * share);
    }

    gp_Vec normalAt(const gp_Pnt2d& place) const
    {
        gp_Pnt point;
        gp_Vec u, v;
        m_field.surface()->D1(place.X(), place.Y(), point, u, v);
        return u.Crossed(v).Normalized() * m_sense;
    }

    // How far the surface lies under the point.
    SurfaceField::Value under(const gp_Pnt& point) const
    {
        // For a reversed face both change sign, so a positive distance lies on the side its normal
        // points to.
        const SurfaceField::Value value = m_field.at(point);
        return {value.distance * m_sense, value.normal * m_sense};
    }

    // How far the point is from lying above the place, unless that is beside the patch.
    double missAbove(const gp_Pnt2d& place, double distance, const gp_Pnt& point) const
    {
        // Just the part along the normal counts, since a point that slid along the surface still
        // has the right distance.
        return clamped(place).Distance(place) > 0
                   ? 0
                   : std::fabs(gp_Vec(above(place, distance), point).Dot(normalAt(place)));
    }

    // Beyond its border the plane that touches it goes on, with parameters that do, too.
    gp_Pnt2d placeUnder(const gp_Pnt& point) const
    {
        // Splits the way from the foot into parts along u, v and the normal. With u = (2,0,0), v =
        // (0,1,0) and a way of (3,0,5), the first quotient is 6 / 4, so the place goes on by 1.5
        // in u, which is a length of 3. Right above the patch the way follows the normal, and the
        // place stays.
        const gp_Pnt2d place = clamped(onThisTurn(m_field.parametersAt(point)));
        gp_Pnt foot;
        gp_Vec u, v;
        m_field.surface()->D1(place.X(), place.Y(), foot, u, v);
        const gp_Vec normal = u.Crossed(v), way(foot, point);
        const double square = normal.SquareMagnitude();
        return {place.X() + way.Crossed(v).Dot(normal) / square,
                place.Y() + u.Crossed(way).Dot(normal) / square};
    }

    // The counterpart of placeUnder: beyond the border it goes on along the tangents at the
    // nearest place of the patch, and then by the distance along the normal there.
    gp_Pnt above(const gp_Pnt2d& place, double distance) const
    {
        const gp_Pnt2d near = clamped(place);
        gp_Pnt foot;
        gp_Vec u, v;
        m_field.surface()->D1(near.X(), near.Y(), foot, u, v);
        return foot.Translated(u * (place.X() - near.X()) + v * (place.Y() - near.Y()) +
                               u.Crossed(v).Normalized() * (m_sense * distance));
    }

private:
    // Where the surface closes, a hair beside its seam counts as a whole turn away.
    gp_Pnt2d onThisTurn(gp_Pnt2d place) const
    {
        // For a patch from 0 to 2 with the period 6.28, a place at 6.2 becomes -0.08. The clamping
        // that follows then takes it to 0, the side it is beside, and not to 2.
        const Geom_Surface& surface = *m_field.surface();
        const auto turn = [&](int way, double period) {
            const double middle = (m_low[way] + m_high[way]) / 2, now = place.Coord(way + 1);
            place.SetCoord(way + 1, now - std::round((now - middle) / period) * period);
        };
        if (surface.IsUPeriodic())
            turn(0, surface.UPeriod());
        if (surface.IsVPeriodic())
            turn(1, surface.VPeriod());
        return place;
    }

    gp_Pnt2d clamped(const gp_Pnt2d& place) const
    {
        return {std::clamp(place.X(), m_low[0], m_high[0]), std::clamp(place.Y(), m_low[1], m_high[1])};
    }

    void addSide(const TopoDS_Edge& edge, const TopoDS_Face& face)
    {
        double first = 0, last = 0;
        const Handle(Geom2d_Curve) line = BRep_Tool::CurveOnSurface(edge, face, first, last);
        // Sides that shrink to a point, as at the pole of a sphere, leave no direction along them.
        if (BRep_Tool::Degenerated(edge) || line.IsNull())
            throw Standard_DomainError("a side is a point");
        // An edge belongs to a side if its start, middle and end lie on that border, within 1e-5
        // of the width of the patch. A side takes one edge, so a side made of two edges is refused
        // like a trimmed face.
        const gp_Pnt2d places[] = {line->Value(first), line->Value((first + last) / 2), line->Value(last)};
        for (int side = 0; side < SideCount; ++side) {
            const int across = side == AtLowV || side == AtHighV ? 1 : 0; // the parameter that stays
            const double border = side == AtLowV || side == AtLowU ? m_low[across] : m_high[across];
            const double near = 1e-5 * (m_high[across] - m_low[across]);
            if (!m_edges[at(side)].IsNull() || std::ranges::any_of(places, [&](const gp_Pnt2d& place) {
                    return std::fabs(place.Coord(across + 1) - border) > near;
                }))
                continue;
            m_edges[at(side)] = edge;
            m_lines[at(side)] = line;
            m_ranges[at(side)] = {first, last};
            // Coord counts from 1, so 2 - across is the parameter that runs along the side: u for
            // the sides at low and high v, otherwise v. An edge at low v from u = 4 to u = 1 runs
            // back.
            m_runsBack[at(side)] = places[0].Coord(2 - across) > places[2].Coord(2 - across);
            return;
        }
        throw Standard_DomainError("the face is trimmed");
    }

    SurfaceField m_field;
    double m_sense;
    double m_low[2] = {}, m_high[2] = {}; // u and v
    std::array<TopoDS_Edge, SideCount> m_edges;
    std::array<Handle(Geom2d_Curve), SideCount> m_lines;
    std::array<std::array<double, 2>, SideCount> m_ranges = {};
    std::array<bool, SideCount> m_runsBack = {};
};

struct Contact { // of a patch with an edge
    const Patch* patch = nullptr;
    int side = 0;
    double share = 0; // of the edge

    // Takes a share of the edge as its argument and leaves the member share aside.
    gp_Vec normalAt(double place) const { return patch->normalAt(patch->place(side, place)); }
};

// At the distance from all of them, and nearest to where it was: where they go on into each other, only one
// direction matters.
gp_Pnt meeting(const std::vector<Contact>& contacts, double distance)
{
    constexpr double sharpest = 0.05; // 1: flat; 0: folded back
    gp_Vec sum;
    for (const Contact& each : contacts)
        sum += each.normalAt(each.share);
    // The length of the mean normal: 1 where all agree, and the cosine of half the angle between
    // two. For two normals at 90 degrees it is 0.707, so a distance of 10 needs 14.14 along their
    // bisector. Below 0.05, when two normals are about 174 degrees apart, the point would fly off.
    const double share = sum.Magnitude() / static_cast<double>(contacts.size());
    if (share < sharpest)
        throw Standard_DomainError("bent too sharply");
    const Contact& first = contacts.front();
    gp_Pnt now = first.patch->above(first.patch->place(first.side, first.share), 0)
                     .Translated(sum.Normalized() * (distance / share));
    // Each patch starts its search at its own side of the contact, before the first question about
    // the moved point.
    for (const Contact& each : contacts)
        each.patch->lookFrom(each.patch->place(each.side, each.share));
    constexpr int last = 50; // beyond their border some meet slowly
    // Each turn measures how far the point is from the distance to every patch and solves for the
    // step that closes these gaps with least squares. The last turn is content with 1e-4 of the
    // distance, 0.004 for 40, where the others ask for accuracy.
    for (int turn = 0; turn <= last; ++turn) {
        constexpr double closely = 1e-4, weak = 1e-8; // directions that the patches leave open
        math_Matrix all(1, 3, 1, 3, 0.);
        math_Vector missing(1, 3, 0.), way(1, 3);
        double worst = 0;
        for (const Contact& each : contacts) {
            const SurfaceField::Value value = each.patch->under(now);
            const double gap = distance - value.distance;
            worst = std::max(worst, std::fabs(gap));
            for (int i = 1; i <= 3; ++i) {
                missing(i) += value.normal.Coord(i) * gap;
                for (int k = 1; k <= 3; ++k)
                    all(i, k) += value.normal.Coord(i) * value.normal.Coord(k);
            }
        }
        // Patches that nearly go on into each other leave open where exactly they meet.
        if (worst < accuracy || (turn == last && worst < closely * std::fabs(distance)))
            return now;
        // One or two directions of normals leave the matrix singular. This small addition makes it
        // solvable and keeps the step near 0 in the directions left open.
        for (int i = 1; i <= 3; ++i)
            all(i, i) += weak;
        const math_Gauss solution(all);
        if (!solution.IsDone())
            break;
        solution.Solve(missing, way);
        now.Translate(gp_Vec(way(1), way(2), way(3)));
    }
    throw Standard_DomainError("bent too sharply");
}

class Patchwork
{
public:
    explicit Patchwork(const TopoDS_Shape& sheet) : m_faces(facesOf(sheet))
    {
        TopExp::MapShapes(sheet, TopAbs_EDGE, m_edges);
        TopExp::MapShapes(sheet, TopAbs_VERTEX, m_corners);
        m_atEdge.resize(at(m_edges.Extent()));
        m_atCorner.resize(at(m_corners.Extent()));
        // The contacts point into this vector, so it must never grow beyond what is reserved here.
        m_patches.reserve(m_faces.size());
        for (const TopoDS_Face& face : m_faces) {
            const Patch& patch = m_patches.emplace_back(face);
            for (int side = 0; side < Patch::SideCount; ++side) {
                // The maps count from 1 and the vectors from 0. They disregard orientation, so two
                // faces find the same number for their common edge.
                const int edge = m_edges.FindIndex(patch.edge(side)) - 1;
                m_atEdge[at(edge)].push_back({&patch, side});
                // A patch enters a corner once for each of its sides that ends there, usually
                // twice. That gives patches with two such sides equal weight in meeting.
                for (const bool isEnd : {false, true})
                    m_atCorner[at(cornerOf(edge, isEnd))].push_back({&patch, side, isEnd ? 1. : 0.});
            }
        }
    }

    bool hasFadingCreases() const
    {
        constexpr double crease = 0.02, smooth = 0.2; // radians
        constexpr int steps = 32;
        // Compares the normals at 33 places along edges with exactly two patches; for others the
        // loop doesn't run and most stays 0. A bend that falls from 0.3 to 0.1 is a fading crease,
        // one from 0.3 to 0.18 isn't, as it keeps more than half.
        return std::ranges::any_of(m_atEdge, [](const std::vector<Contact>& contacts) {
            double least = M_PI, most = 0;
            for (int i = 0; contacts.size() == 2 && i <= steps; ++i) {
                const double share = double(i) / steps,
                             bend = contacts[0].normalAt(share).Angle(contacts[1].normalAt(share));
                least = std::min(least, bend);
                most = std::max(most, bend);
            }
            return most > crease && least < smooth && least < most / 2;
        });
    }

    TopoDS_Shape moved(double distance, bool isFilled)
    {
        // A share of the distance here, unlike the absolute constant of the same name above: for a
        // distance of 10, faces within 0.05 end the search, and those off by more than 2.5 are
        // refused.
        constexpr double accuracy = 5e-3, worst = 0.25; // of the distance
        constexpr int fewest = 32, most = 128;          // steps
        std::vector<TopoDS_Face> faces;
        for (Patch& patch : m_patches)
            patch.expectWithin(10 * std::fabs(distance));
        // Tries 32, 64 and 128 steps. The borders have to be moved anew in each round before the
        // faces, which read them with the same number of steps. Worst miss and fold are reset, so
        // that the last round alone decides.
        for (m_steps = fewest;; m_steps *= 2) {
            moveBorders(distance);
            faces.clear();
            m_worst = 0;
            m_isFolded = false;
            for (const Patch& patch : m_patches)
                faces.push_back(movedFace(patch, distance));
            if (m_steps == most || m_worst < accuracy * std::fabs(distance))
                break;
        }
        if (m_worst > worst * std::fabs(distance) || m_isFolded)
            throw Standard_DomainError("bent too sharply");
        BRepBuilderAPI_Sewing sewing(1e-5);
        // Relies on m_patches and m_faces having the same order.
        for (std::size_t i = 0; i < m_patches.size(); ++i) {
            sewing.Add(faces[i]);
            if (isFilled)
                sewing.Add(m_faces[i]);
        }
        // An edge with one contact is a free border. Without a wall there, the old and the moved
        // sheet wouldn't close to a solid.
        for (int edge = 0; isFilled && edge < m_edges.Extent(); ++edge)
            if (m_atEdge[at(edge)].size() == 1)
                sewing.Add(wallAt(edge));
        sewing.Perform();
        return isFilled ? solidIn(sewing.SewedShape()) : sewing.SewedShape();
    }

private:
    using Points = std::vector<gp_Pnt>;

    const TopoDS_Edge& edgeAt(int edge) const { return TopoDS::Edge(m_edges(edge + 1)); }

    int cornerOf(int edge, bool isEnd) const
    {
        // The orientation is dropped, so that first and last follow the curve of the edge, just as
        // the shares 0 and 1 do.
        const TopoDS_Edge forwards = TopoDS::Edge(edgeAt(edge).Oriented(TopAbs_FORWARD));
        return m_corners.FindIndex(isEnd ? TopExp::LastVertex(forwards) : TopExp::FirstVertex(forwards)) - 1;
    }

    void moveBorders(double distance)
    {
        // Every corner is computed once from all patches around it, and the edges that end there
        // take over this very point, so that they can't drift apart.
        Points corners;
        for (int corner = 0; corner < m_corners.Extent(); ++corner)
            corners.push_back(meeting(m_atCorner[at(corner)], distance));
        m_borders.clear();
        for (int edge = 0; edge < m_edges.Extent(); ++edge) {
            const std::vector<Contact>& contacts = m_atEdge[at(edge)];
            const gp_Pnt start = corners[at(cornerOf(edge, false))], end = corners[at(cornerOf(edge, true))];
            Points& border = m_borders.emplace_back(Points{start});
            // Along a common edge the point must suit all patches. A free edge has just one, which
            // leaves open where the point goes sideways, so the ends decide that.
            for (int i = 1; i < m_steps; ++i)
                border.push_back(contacts.size() == 1
                                     ? betweenCorners(contacts[0], start, end, double(i) / m_steps, distance)
                                     : meeting(contactsAt(contacts, double(i) / m_steps), distance));
            border.push_back(end);
        }
    }

    static std::vector<Contact> contactsAt(std::vector<Contact> contacts, double share)
    {
        for (Contact& each : contacts)
            each.share = share;
        return contacts;
    }

    // Where a crease ends at the border, its corner goes aside, and the border with it.
    static gp_Pnt betweenCorners(const Contact& free, const gp_Pnt& start, const gp_Pnt& end, double share,
                                 double distance)
    {
        const Patch& patch = *free.patch;
        // How far the moved corners have slid aside in the parameters of the patch. The shift
        // fades linearly along the edge: 0.2 at the start and 0 at the end make 0.1 halfway.
        const gp_XY atStart = patch.placeUnder(start).XY() - patch.place(free.side, 0).XY(),
                    atEnd = patch.placeUnder(end).XY() - patch.place(free.side, 1).XY();
        return patch.above(
            gp_Pnt2d(patch.place(free.side, share).XY() + atStart * (1 - share) + atEnd * share), distance);
    }

    // The parameters inside lie between those on the sides.
    TopoDS_Face movedFace(const Patch& patch, double distance)
    {
        std::array<Points, Patch::SideCount> sides;
        std::array<std::vector<gp_XY>, Patch::SideCount> places;
        for (int side = 0; side < Patch::SideCount; ++side) {
            // Borders are stored along their edge; here they are turned to run with the growing
            // parameter, so that index i means the same on opposite sides. The edge itself isn't
            // turned, hence 1 - share below.
            sides[at(side)] = m_borders[at(m_edges.FindIndex(patch.edge(side)) - 1)];
            if (patch.runsBack(side))
                std::ranges::reverse(sides[at(side)]);
            for (int i = 0; i <= m_steps; ++i) {
                const double share = double(i) / m_steps;
                patch.lookFrom(patch.place(side, patch.runsBack(side) ? 1 - share : share));
                places[at(side)].push_back(patch.placeUnder(sides[at(side)][at(i)]).XY());
            }
        }
        const auto& [lowV, highV, lowU, highU] = places;
        TColgp_Array2OfPnt points(1, m_steps + 1, 1, m_steps + 1);
        TColgp_Array2OfPnt2d under(1, m_steps + 1, 1, m_steps + 1);
        for (int i = 0; i <= m_steps; ++i)
            for (int k = 0; k <= m_steps; ++k) {
                const double u = double(i) / m_steps, v = double(k) / m_steps;
                // Blends both pairs of opposite sides and takes off the corners, which would count
                // twice. At v = 0 the blend of the u sides and the corner term cancel out, and
                // lowV remains exactly, so the grid meets its borders.
                const gp_XY place = lowU[at(k)] * (1 - u) + highU[at(k)] * u + lowV[at(i)] * (1 - v) +
                                    highV[at(i)] * v - (lowV.front() * (1 - u) + lowV.back() * u) * (1 - v) -
                                    (highV.front() * (1 - u) + highV.back() * u) * v;
                under(i + 1, k + 1) = gp_Pnt2d(place);
                // Points on the border come straight from the moved edges and not from this patch,
                // so that neighbours have the same ones.
                points(i + 1, k + 1) = k == 0         ? sides[Patch::AtLowV][at(i)]
                                       : k == m_steps ? sides[Patch::AtHighV][at(i)]
                                       : i == 0       ? sides[Patch::AtLowU][at(k)]
                                       : i == m_steps ? sides[Patch::AtHighU][at(k)]
                                                      : patch.above(gp_Pnt2d(place), distance);
                // From the second row and column on, the cell that ends in this point has the
                // corners noteFold needs.
                if (i > 0 && k > 0)
                    noteFold(patch, gp_Pnt2d(place), points, i, k);
            }
        const SplineAxis axis(m_steps + 1, 3);
        const Handle(Geom_Surface) surface = surfaceThrough(points, axis, axis);
        constexpr int samples = 16; // each way, halfway between the points
        for (int i = 0; i < samples; ++i)
            for (int k = 0; k < samples; ++k) {
                // Picks cells evenly: with 32 steps, i = 3 gives u = 7, the cell between points 7
                // and 8. Its middle is at 6.5 / 32 on the surface, and the mean of its four places
                // is what should lie under it. Between the points the surface can stray most.
                const int u = m_steps * i / samples + 1, v = m_steps * k / samples + 1;
                const gp_XY place = (under(u, v).XY() + under(u + 1, v).XY() + under(u, v + 1).XY() +
                                     under(u + 1, v + 1).XY()) /
                                    4;
                m_worst = std::max(m_worst,
                                   patch.missAbove(gp_Pnt2d(place), distance,
                                                   surface->Value((u - 0.5) / m_steps, (v - 0.5) / m_steps)));
            }
        const TopoDS_Face face = BRepBuilderAPI_MakeFace(surface, 1e-6).Face();
        // The grid runs along u and v of the old surface, so a reversed face needs a reversed copy
        // to look the same way.
        return patch.isReversed() ? TopoDS::Face(face.Reversed()) : face;
    }

    // Where the sheet is bent more sharply than the distance, the moved one turns back.
    void noteFold(const Patch& patch, const gp_Pnt2d& place, const TColgp_Array2OfPnt& points, int i, int k)
    {
        // Two sides of a cell give its normal, which has to agree with u x v of the old surface.
        // normalAt turns that for reversed patches, so the factor turns it back. A cell shrunk to
        // nothing counts as folded, too.
        const gp_Vec inU(points(i, k + 1), points(i + 1, k + 1)), inV(points(i + 1, k), points(i + 1, k + 1));
        if (inU.Crossed(inV).Dot(patch.normalAt(place)) * (patch.isReversed() ? -1 : 1) <= 0)
            m_isFolded = true;
    }

    // A ruled face between the old edge and its moved border. The stored points become the poles
    // of a spline with the axis that movedFace uses, and both curves run from the first to the
    // last point of the edge, so the face isn't twisted.
    TopoDS_Face wallAt(int edge) const
    {
        double first = 0, last = 0;
        const Handle(Geom_Curve) curve = BRep_Tool::Curve(edgeAt(edge), first, last);
        const SplineAxis axis(m_steps + 1, 3);
        TColgp_Array1OfPnt poles(1, m_steps + 1);
        for (int i = 0; i <= m_steps; ++i)
            poles(i + 1) = m_borders[at(edge)][at(i)];
        axis.makePoles(poles);
        const Handle(Geom_Curve) moved =
            new Geom_BSplineCurve(poles, axis.knots(), axis.repetitions(), axis.degree());
        return BRepFill::Face(BRepBuilderAPI_MakeEdge(curve, first, last).Edge(),
                              BRepBuilderAPI_MakeEdge(moved).Edge());
    }

    const std::vector<TopoDS_Face> m_faces;
    TopTools_IndexedMapOfShape m_edges, m_corners;
    std::vector<Patch> m_patches;
    std::vector<std::vector<Contact>> m_atEdge, m_atCorner;
    int m_steps = 0;               // along each side
    double m_worst = 0;            // distance between a moved face and where it should be
    bool m_isFolded = false;       // a moved face is
    std::vector<Points> m_borders; // moved, of each edge
};
} // namespace

bool hasFadingCreases(const TopoDS_Shape& sheet)
{
    // A sheet that can't be made into patches, such as one with trimmed faces, counts as having no
    // fading creases.
    return guarded([&] { return Patchwork(sheet).hasFadingCreases(); }, false);
}

// Not guarded: faces that aren't four-sided and bends too sharp for the distance throw to the
// caller.
TopoDS_Shape movedPatches(const TopoDS_Shape& sheet, double distance, bool isFilled)
{
    return Patchwork(sheet).moved(distance, isFilled);
}
} // namespace zr::kernel
