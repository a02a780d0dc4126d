/*
 * Draws the lines on curved faces along which one surface parameter stays the same, as polylines
 * in space. For each face, places along U and V are chosen by the kind of surface, a hatcher in
 * the plane of the parameters trims the line at each place to what lies within the borders, and
 * the parts left are turned into points. A second entry gives just the trimmed ranges for a single
 * place. Both use the same hatcher and the same small shift off a seam, so they trim alike.
 */
#include "kernel/facets/isolines.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include <Adaptor3d_IsoCurve.hxx>
#include <BRep_Tool.hxx>
#include <BRepTools.hxx>
#include <GCPnts_QuasiUniformDeflection.hxx>
#include <Geom2d_Line.hxx>
#include <Geom2d_TrimmedCurve.hxx>
#include <Geom2dAdaptor_Curve.hxx>
#include <Geom2dHatch_Hatcher.hxx>
#include <Geom2dHatch_Intersector.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <HatchGen_Domain.hxx>
#include <Precision.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

#include "kernel/forms/form_exchange.h"

namespace zr::kernel
{
namespace
{

using std::numbers::pi;

// Which part of a line through the parameters lies in the face.
class FaceHatcher
{
public:
    explicit FaceHatcher(const TopoDS_Face& face)
        : m_hatcher(Geom2dHatch_Intersector(1e-10, 1e-10), 1e-7, 1e-7, true, false)
    {
        // A seam comes up twice, forward and reversed, and each time gives the curve at its own
        // end of the parameters. Without both, the border would be open there.
        for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next()) {
            double first = 0, last = 0;
            const Handle(Geom2d_Curve) curve =
                BRep_Tool::CurveOnSurface(TopoDS::Edge(edge.Current()), face, first, last);
            // A trimmed curve can't be made with equal ends, so an edge with next to no range is
            // left out.
            if (!curve.IsNull() && std::abs(last - first) > 1e-9)
                m_hatcher.AddElement(Geom2dAdaptor_Curve(new Geom2d_TrimmedCurve(curve, first, last)),
                                     edge.Current().Orientation());
        }
    }

    template <class Draw> void along(const gp_Pnt2d& start, const gp_Dir2d& direction, const Draw& draw)
    {
        // The direction has length 1, so parameters on the line are distances from its start.
        // Callers start at 0 in the coordinate that runs, which makes them parameters of the
        // surface.
        const int line = m_hatcher.AddHatching(Geom2dAdaptor_Curve(new Geom2d_Line(start, direction)));
        m_hatcher.Trim(line);
        if (!m_hatcher.TrimDone(line) || m_hatcher.TrimFailed(line))
            return;
        m_hatcher.ComputeDomains(line);
        for (int i = 1; m_hatcher.IsDone(line) && i <= m_hatcher.NbDomains(line); ++i) {
            const HatchGen_Domain& domain = m_hatcher.Domain(line, i);
            // A part that lacks an end runs on for ever, so it isn't bounded by the face.
            if (domain.HasFirstPoint() && domain.HasSecondPoint())
                draw(domain.FirstPoint().Parameter(), domain.SecondPoint().Parameter());
        }
    }

private:
    Geom2dHatch_Hatcher m_hatcher;
};

// Ends of a part of a turn have edges already.
std::vector<double> placesOfTurn(double first, double last, int perTurn)
{
    const double step = 2 * pi / perTurn;
    const bool isWhole = last - first > 2 * pi - 1e-9;
    std::vector<double> places;
    // Places are multiples of the step, not counted from the start of the face, so faces that
    // share a turn get lines that fit together. With 4 per turn, a whole turn from 0 gives 0, a
    // quarter, a half and three quarters; the end would repeat the start. From 0 to a half, only
    // the quarter is left.
    for (double at = std::ceil(first / step - 1e-9) * step; at < last - 1e-9; at += step)
        if (isWhole || at > first + 1e-9)
            places.push_back(at);
    return places;
}

// On the border of the face, where a seam lies, nobody can tell what is in it.
double besideSeam(double at, double first)
{
    // The shift goes inwards from the lower end, and is far more than the tolerance used for the
    // comparison.
    return std::abs(at - first) < 1e-9 ? first + 1e-6 : at;
}

// Where a face closes, its border is a seam that isn't drawn: a line stands there.
std::vector<double> placesBetween(double first, double last, int count, bool isClosed = false)
{
    std::vector<double> places;
    // With 3 lines from 0 to 1, an open range gives 0.25, 0.5 and 0.75, and a closed one 0, 1/3
    // and 2/3. A count of 0 gives none.
    for (int i = 1; i <= count; ++i)
        places.push_back(first + (last - first) * (isClosed ? i - 1 : i) / (isClosed ? count : count + 1));
    return places;
}

// Between these the middle tells whether a line is straight. That of one that bends both ways, or winds round
// like a spring, lies where a straight one has it.
std::vector<double> placesAlong(const Adaptor3d_IsoCurve& curve)
{
    TColStd_Array1OfReal knots(1, curve.NbIntervals(GeomAbs_CN) + 1);
    curve.Intervals(knots, GeomAbs_CN);
    // Knots at 0, 1 and 3 give 0, 0.5, 1, 2 and 3.
    std::vector<double> places{knots.First()};
    for (int i = 2; i <= knots.Length(); ++i)
        places.insert(places.end(), {(knots(i - 1) + knots(i)) / 2, knots(i)});
    return places;
}

class FaceLines
{
public:
    // An adaptor of the face would copy its surface for each line.
    FaceLines(const TopoDS_Face& face, int index) : m_hatcher(face), m_index(index)
    {
        BRepTools::UVBounds(face, m_u0, m_u1, m_v0, m_v1);
        m_surface = new GeomAdaptor_Surface(BRep_Tool::Surface(face), m_u0, m_u1, m_v0, m_v1);
    }

    // The lines are moved out at the end, so an object is good for one call.
    std::vector<ShapeTables::Isoline> draw(int perTurn)
    {
        std::vector<double> u, v;
        switch (m_surface->GetType()) {
        case GeomAbs_Plane: return {};
        case GeomAbs_Cylinder:
        case GeomAbs_Cone: u = placesOfTurn(m_u0, m_u1, perTurn); break;
        case GeomAbs_Sphere:
            u = placesOfTurn(m_u0, m_u1, perTurn);
            // Spread over the whole sphere even if the face is a part of it; the hatcher drops
            // what lies outside. With 8 per turn there are 3, at -45, 0 and 45 degrees. With fewer
            // than 4 there are none.
            v = placesBetween(-pi / 2, pi / 2, std::max(perTurn / 2 - 1, 0));
            break;
        case GeomAbs_Torus:
            u = placesOfTurn(m_u0, m_u1, perTurn);
            v = placesOfTurn(m_v0, m_v1, perTurn);
            break;
        default:
            u = placesBetween(m_u0, m_u1, perTurn, m_surface->IsUClosed());
            if (!isStraightAlongV())
                v = placesBetween(m_v0, m_v1, perTurn, isClosedAlongV());
        }
        // Only the trimming uses the shifted place. The line itself is drawn at the exact one, on
        // the seam.
        for (const double at : u)
            m_hatcher.along({besideSeam(at, m_u0), 0}, {0, 1},
                            [&](double from, double to) { add(GeomAbs_IsoU, at, from, to); });
        for (const double at : v)
            m_hatcher.along({0, besideSeam(at, m_v0)}, {1, 0},
                            [&](double from, double to) { add(GeomAbs_IsoV, at, from, to); });
        return std::move(m_lines);
    }

private:
    // The surface itself may call a profile open that is a part of a curve: all of it.
    bool isClosedAlongV() const
    {
        const double u = (m_u0 + m_u1) / 2;
        return m_surface->Value(u, m_v0).Distance(m_surface->Value(u, m_v1)) < Precision::Confusion();
    }

    bool isStraightAlongV() const
    {
        // Lines across are left out for these, as the surface doesn't bend along V. Degree 1 runs
        // straight from knot to knot.
        return m_surface->GetType() == GeomAbs_SurfaceOfExtrusion ||
               (m_surface->GetType() == GeomAbs_BSplineSurface && m_surface->VDegree() == 1);
    }

    void add(GeomAbs_IsoType type, double at, double from, double to)
    {
        if (to - from < 1e-9)
            return;
        const Adaptor3d_IsoCurve curve(m_surface, type, at, from, to);
        // Measured through the middle, since the ends of a closed line coincide: a circle of
        // radius 10 gives 20 + 20, and so a fineness of 0.008.
        const double size = curve.Value(from).Distance(curve.Value((from + to) / 2)) +
                            curve.Value((from + to) / 2).Distance(curve.Value(to));
        constexpr double ofSize = 2e-4; // less than a pixel when all of it is in view
        const double fineness = std::max(size * ofSize, 1e-9);
        ShapeTables::Isoline line{m_index, {}};
        const std::vector<double> places = placesAlong(curve);
        for (std::size_t i = 0; i + 1 < places.size(); ++i) {
            const GCPnts_QuasiUniformDeflection part(curve, fineness, places[i], places[i + 1]);
            // The first point of a later stretch is the last one of the stretch before, so it is
            // skipped once the line has points.
            for (int k = line.points.empty() ? 1 : 2; part.IsDone() && k <= part.NbPoints(); ++k)
                line.points.emplace_back(part.Value(k).X(), part.Value(k).Y(), part.Value(k).Z());
        }
        if (line.points.size() > 1)
            m_lines.push_back(std::move(line));
    }

    Handle(GeomAdaptor_Surface) m_surface;
    FaceHatcher m_hatcher;
    int m_index;
    double m_u0 = 0, m_u1 = 0, m_v0 = 0, m_v1 = 0;
    std::vector<ShapeTables::Isoline> m_lines;
};

} // namespace

std::vector<ShapeTables::Isoline> isolinesOf(const TopoDS_Shape& body, int perTurn)
{
    std::vector<ShapeTables::Isoline> all;
    int index = 0;
    for (const TopoDS_Face& face : perTurn > 0 ? facesOf(body) : std::vector<TopoDS_Face>()) {
        // As the surface lies, as in the tables.
        const TopoDS_Face forward = TopoDS::Face(face.Oriented(TopAbs_FORWARD));
        // The number goes up for planes too, though they give no lines. Otherwise later faces
        // would no longer match the tables.
        for (ShapeTables::Isoline& line : FaceLines(forward, index++).draw(perTurn))
            all.push_back(std::move(line));
    }
    return all;
}

std::vector<IsolinePart> isolineWithin(const TopoDS_Face& face, bool isUFixed, double at)
{
    double low[2], high[2];
    BRepTools::UVBounds(face, low[0], high[0], low[1], high[1]);
    // Index 0 is U and 1 is V, here and in the bounds above. What comes back runs along the other
    // parameter.
    at = besideSeam(at, low[isUFixed ? 0 : 1]);
    std::vector<IsolinePart> parts;
    FaceHatcher(face).along(isUFixed ? gp_Pnt2d(at, 0) : gp_Pnt2d(0, at),
                            isUFixed ? gp_Dir2d(0, 1) : gp_Dir2d(1, 0), [&](double from, double to) {
                                if (to - from > 1e-9)
                                    parts.push_back({from, to});
                            });
    return parts;
}

} // namespace zr::kernel
