// The box around a body. In each direction the farthest place of a face lies on its border, or where the
// surface is square to that direction; the box of the surface as a whole would reach beyond faces that are
// cut.
#include <algorithm>
#include <cmath>
#include <optional>
#include <vector>

#include <Bnd_Box.hxx>
#include <BRep_Tool.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBndLib.hxx>
#include <BRepTools.hxx>
#include <BRepTopAdaptor_FClass2d.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_BSplineSurface.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

#include "geometry/points.h"
#include "kernel/forms/form_exchange.h"
#include "kernel/forms/smooth_pieces.h"

namespace zr::kernel
{
namespace
{
// Splines lie within their control points.
bool isWithin(const Bnd_Box& box, const TopoDS_Face& face)
{
    const auto net = Handle(Geom_BSplineSurface)::DownCast(BRep_Tool::Surface(face));
    if (!net)
        return false;
    for (int u = 1; u <= net->NbUPoles(); ++u)
        for (int v = 1; v <= net->NbVPoles(); ++v)
            if (box.IsOut(net->Pole(u, v).Transformed(face.Location())))
                return false;
    return true;
}

bool isWithin(const Bnd_Box& box, const TopoDS_Edge& edge)
{
    // False means no more than that this can't tell: the curve is of another kind, or a pole lies
    // outside though the curve itself may not. The poles are those of the whole curve, also where
    // the edge uses a part of it.
    double first = 0, last = 0;
    const auto curve = Handle(Geom_BSplineCurve)::DownCast(BRep_Tool::Curve(edge, first, last));
    if (!curve)
        return false;
    for (int i = 1; i <= curve->NbPoles(); ++i)
        if (box.IsOut(curve->Pole(i)))
            return false;
    return true;
}

bool isStraightOneWay(const BRepAdaptor_Surface& surface) // then it ends farthest on its border
{
    // Along a straight line height changes evenly, so it is greatest at an end of the line, on an
    // edge that boxOf() has added before. Spheres, tori and the rest may bulge beyond their edges
    // and go to BentFace.
    switch (surface.GetType()) {
    case GeomAbs_Plane:
    case GeomAbs_Cylinder:
    case GeomAbs_Cone:
    case GeomAbs_SurfaceOfExtrusion: return true;
    default: return false;
    }
}

// Lays a grid of points over the face and climbs from the highest of them to the true tops. Only
// tops outside the box count, so the border has to be in the box beforehand.
class BentFace
{
public:
    explicit BentFace(const TopoDS_Face& face) : m_face(face), m_surface(face)
    {
        double u1 = 0, u2 = 0, v1 = 0, v2 = 0;
        BRepTools::UVBounds(face, u1, u2, v1, v2);
        m_us = placesAcross(m_surface, false, u1, u2);
        m_vs = placesAcross(m_surface, true, v1, v2);
        for (const double u : m_us)
            for (const double v : m_vs)
                m_points.push_back(m_surface.Value(u, v).XYZ());
    }

    void addTo(Bnd_Box& box)
    {
        // Coordinates of gp_XYZ are numbered from 1. The lowest place is found as the farthest one
        // in the negative direction.
        for (int axis = 1; axis <= 3; ++axis)
            for (const double sign : {-1., 1.}) {
                gp_XYZ way(0, 0, 0);
                way.SetCoord(axis, sign);
                addFarthest(box, way);
            }
    }

private:
    double heightAt(int i, int j, const gp_XYZ& way) const
    {
        // With 5 places along v, point (2, 3) is number 13.
        return m_points[static_cast<std::size_t>(i) * m_vs.size() + static_cast<std::size_t>(j)].Dot(way);
    }

    void addFarthest(Bnd_Box& box, const gp_XYZ& way)
    {
        constexpr double least = 1e-9;
        const int columns = static_cast<int>(m_us.size()), rows = static_cast<int>(m_vs.size());
        for (int i = 0; i < columns; ++i)
            for (int j = 0; j < rows; ++j) {
                const double height = heightAt(i, j, way);
                double lowest = height;
                bool isTop = true;
                for (int a = std::max(i - 1, 0); a <= std::min(i + 1, columns - 1); ++a)
                    for (int b = std::max(j - 1, 0); b <= std::min(j + 1, rows - 1); ++b) {
                        isTop &= heightAt(a, b, way) <= height + least;
                        lowest = std::min(lowest, heightAt(a, b, way));
                    }
                // A top is taken to rise above its grid point by no more than the surface falls to
                // the lowest neighbour. At height 10 with a neighbour at 9.5 it may reach 10.5; if
                // the box reaches 10.6 already, the search is spared.
                if (isTop && height + (height - lowest) > reachOf(box, way) + least)
                    addTop(box, way, i, j);
            }
    }

    static double reachOf(const Bnd_Box& box, const gp_XYZ& way)
    {
        // A void box has no corners to ask for, and any place is farther than it.
        if (box.IsVoid())
            return -INFINITY;
        const gp_XYZ low = box.CornerMin().XYZ(), high = box.CornerMax().XYZ();
        return std::max(low.Dot(way), high.Dot(way));
    }

    // Newton's way to where the surface is square to the direction, from a place beside it.
    void addTop(Bnd_Box& box, const gp_XYZ& way, int i, int j)
    {
        constexpr int tries = 30;
        constexpr double near = 1e-12, flat = 1e-9; // a ring is equally high all round: there it stays
        // The distance to the next place, or for the last place the one before it. Of 0, 1 and 3
        // that gives 1, 2 and 2; there must be two places at least.
        const auto stepAt = [](const std::vector<double>& places, int at) {
            const std::size_t next = std::min(static_cast<std::size_t>(at) + 1, places.size() - 1);
            return places[next] - places[next - 1];
        };
        const double longestU = stepAt(m_us, i), longestV = stepAt(m_vs, j);
        double u = m_us[static_cast<std::size_t>(i)], v = m_vs[static_cast<std::size_t>(j)];
        for (int n = 0; n < tries; ++n) {
            gp_Pnt point;
            gp_Vec du, dv, duu, dvv, duv;
            m_surface.D2(u, v, point, du, dv, duu, dvv, duv);
            const gp_Vec up(way);
            // Slopes and curvatures of the height over u and v. The steps below solve for the
            // place where both slopes are 0.
            double uu = duu.Dot(up), vv = dvv.Dot(up);
            const double uv = duv.Dot(up), gu = du.Dot(up), gv = dv.Dot(up);
            // Makes both curvatures a little more negative, as they are at a top. Along a ring,
            // where the curvature is 0, the product would otherwise be 0 too, and the search would
            // end before v has been improved.
            uu -= flat * (du.SquareMagnitude() + std::abs(uu));
            vv -= flat * (dv.SquareMagnitude() + std::abs(vv));
            const double size = uu * vv - uv * uv;
            if (size == 0)
                break;
            // No farther than one step of the grid: where the surface is nearly flat the plain
            // step could leap to another hill.
            const double stepU = std::clamp((uv * gv - vv * gu) / size, -longestU, longestU),
                         stepV = std::clamp((uv * gu - uu * gv) / size, -longestV, longestV);
            u = std::clamp(u + stepU, m_us.front(), m_us.back());
            v = std::clamp(v + stepV, m_vs.front(), m_vs.back());
            if (std::abs(stepU) < near * longestU && std::abs(stepV) < near * longestV)
                break;
        }
        const gp_Pnt top = m_surface.Value(u, v);
        // The search may have ended on a part that is cut off, or on a lower place. If the top is
        // cut off, the farthest place lies on the border, which is in the box.
        if (top.XYZ().Dot(way) > reachOf(box, way) && isOnFace(u, v))
            box.Add(top);
    }

    bool isOnFace(double u, double v)
    {
        constexpr double tolerance = 1e-9;
        // Made at the first question and kept for the other directions; a face without tops beyond
        // the box doesn't need it.
        if (!m_border)
            m_border.emplace(m_face, tolerance);
        return m_border->Perform(gp_Pnt2d(u, v)) != TopAbs_OUT;
    }

    const TopoDS_Face m_face;
    const BRepAdaptor_Surface m_surface;
    std::vector<double> m_us, m_vs;
    std::vector<gp_XYZ> m_points; // of each u all of v
    std::optional<BRepTopAdaptor_FClass2d> m_border;
};
} // namespace

ZrDbExtents boxOf(const TopoDS_Shape& body)
{
    // Vertices, edges and faces in this order: the larger the box has grown by cheap means, the
    // more splines are found to lie within it and skip the costly search. Faces need their edges
    // in it anyway.
    Bnd_Box box;
    for (TopExp_Explorer vertex(body, TopAbs_VERTEX); vertex.More(); vertex.Next())
        box.Add(BRep_Tool::Pnt(TopoDS::Vertex(vertex.Current())));
    for (TopExp_Explorer edge(body, TopAbs_EDGE); edge.More(); edge.Next())
        if (const TopoDS_Edge& each = TopoDS::Edge(edge.Current());
            !BRep_Tool::Degenerated(each) && (box.IsVoid() || !isWithin(box, each)))
            BRepBndLib::AddOptimal(edge.Current(), box, false, false);
    // Get() and the corners of the box include its gap, which would make the box too large and
    // hide tops that lie just beyond it.
    box.SetGap(0);
    for (TopExp_Explorer each(body, TopAbs_FACE); each.More(); each.Next())
        if (const TopoDS_Face& face = TopoDS::Face(each.Current());
            !isStraightOneWay(BRepAdaptor_Surface(face, false)) && (box.IsVoid() || !isWithin(box, face)))
            BentFace(face).addTo(box);
    if (box.IsVoid())
        return {};
    double x0, y0, z0, x1, y1, z1;
    box.Get(x0, y0, z0, x1, y1, z1);
    return {{x0, y0, z0}, {x1, y1, z1}};
}
} // namespace zr::kernel
