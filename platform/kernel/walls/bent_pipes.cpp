/*
 * Hollows a round bar that follows a curve by building a second bar around the same middle line
 * with another radius, instead of offsetting faces and crossing them. Each face that isn't flat
 * becomes a Side, which finds its middle line and refuses what isn't round. From these, barOf()
 * sews the room and closes its ends; plugs then shorten it where an end stays closed. The room and
 * the given faces go to wallsBetween() at last, with the open ends matched by their centers.
 */
#include "kernel/walls/bent_pipes.h"

#include <array>
#include <cmath>
#include <vector>

#include <BRep_Tool.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepGProp.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <BRepTools.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <GeomConvert.hxx>
#include <GProp_GProps.hxx>
#include <ShapeAnalysis_FreeBounds.hxx>
#include <Standard_DomainError.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

#include "kernel/bodies/booleans.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/measures.h"
#include "kernel/sheets/sheets.h"
#include "kernel/walls/rooms.h"

namespace zr::kernel
{
namespace
{
constexpr double near = 1e-5;

[[noreturn]] void refuse()
{
    throw Standard_DomainError("that is no round bar");
}

// One that was swept by a circle.
class Side
{
public:
    explicit Side(const TopoDS_Face& face) : m_surface(splineOf(face))
    {
        // Afterwards U runs round the bar, which all other methods rely on. A surface closed both
        // ways is a ring without ends and is refused, as is one closed in neither.
        if (!m_surface->IsUClosed())
            m_surface->ExchangeUV();
        if (!m_surface->IsUClosed() || m_surface->IsVClosed())
            refuse();
        findMiddle();
        // Samples at uneven distances, both ends included, so that a bar that narrows or isn't
        // round between them is found out.
        for (const double along : {0., 0.1, 0.37, 0.5, 0.81, 1.})
            for (const double round : {0., 0.2, 0.45, 0.7})
                if (!isRoundAt(round, along))
                    refuse();
    }

    double radius() const { return m_radius; }

    // Its poles lie nearer to those of the middle, by the same share.
    TopoDS_Face withRadius(double radius) const
    {
        // A spline surface follows its poles linearly, so scaling these about the middle scales
        // each circle. From radius 10 to 8, each pole keeps 0.8 of its distance. The copy leaves
        // this side fit for other radii.
        const auto moved = Handle(Geom_BSplineSurface)::DownCast(m_surface->Copy());
        for (int v = 1; v <= moved->NbVPoles(); ++v) {
            const gp_Pnt middle = m_middle->Pole(v);
            for (int u = 1; u <= moved->NbUPoles(); ++u)
                moved->SetPole(u, v,
                               middle.Translated(gp_Vec(middle, moved->Pole(u, v)) * (radius / m_radius)));
        }
        return BRepBuilderAPI_MakeFace(moved, 1e-7).Face();
    }

private:
    static Handle(Geom_BSplineSurface) splineOf(const TopoDS_Face& face)
    {
        double u[2] = {}, v[2] = {};
        BRepTools::UVBounds(face, u[0], u[1], v[0], v[1]);
        // Trimmed first, as the surface under a face may be endless, and a spline can't be.
        return GeomConvert::SurfaceToBSplineSurface(
            new Geom_RectangularTrimmedSurface(BRep_Tool::Surface(face), u[0], u[1], v[0], v[1]));
    }

    gp_Pnt2d parameters(double round, double along) const
    {
        double u[2] = {}, v[2] = {};
        m_surface->Bounds(u[0], u[1], v[0], v[1]);
        return {std::lerp(u[0], u[1], round), std::lerp(v[0], v[1], along)};
    }

    // The center of each circle is the same mean of three lines along the bar.
    void findMiddle()
    {
        std::array<gp_Pnt, 3> corners;
        std::array<double, 3> shares{};
        // Thirds of the way round, so that the first and last place don't fall together on the
        // closed surface.
        const auto round = [](std::size_t i) { return static_cast<double>(i % 3) / 3; };
        for (std::size_t i = 0; i < 3; ++i) {
            const gp_Pnt2d place = parameters(round(i), 0.5);
            corners[i] = m_surface->Value(place.X(), place.Y());
        }
        double all = 0;
        for (std::size_t i = 0; i < 3; ++i) {
            const gp_Vec one(corners[i], corners[(i + 1) % 3]), other(corners[i], corners[(i + 2) % 3]);
            // The center of the circle through three points is their mean, weighted by the sines
            // of twice their angles. Three angles of 60 degrees give equal shares; 90, 45 and 45
            // give 0, 1/2 and 1/2, the middle of the longest side.
            shares[i] = std::sin(2 * one.Angle(other));
            all += shares[i];
        }
        for (std::size_t i = 0; i < 3; ++i) {
            // Lines along V of one surface have the same knots and number of poles, so they can be
            // mixed pole by pole. The first one is copied for its knots, and its poles are cleared
            // to add up from zero.
            const auto line =
                Handle(Geom_BSplineCurve)::DownCast(m_surface->UIso(parameters(round(i), 0).X()));
            if (i == 0) {
                m_middle = Handle(Geom_BSplineCurve)::DownCast(line->Copy());
                for (int pole = 1; pole <= line->NbPoles(); ++pole)
                    m_middle->SetPole(pole, gp_Pnt());
            }
            for (int pole = 1; pole <= line->NbPoles(); ++pole)
                m_middle->SetPole(pole,
                                  m_middle->Pole(pole).XYZ() + line->Pole(pole).XYZ() * (shares[i] / all));
        }
        m_radius = m_middle->Value(parameters(0, 0.5).Y()).Distance(corners[0]);
    }

    // And the surface is square to the radius there.
    bool isRoundAt(double round, double along) const
    {
        constexpr double alike = 1e-4, square = 1e-3;
        const gp_Pnt2d place = parameters(round, along);
        gp_Pnt point;
        gp_Vec inU, inV;
        m_surface->D1(place.X(), place.Y(), point, inU, inV);
        // Measured from the middle at the same V, so this also fails where the circles don't stand
        // at one V each.
        const gp_Vec out(m_middle->Value(place.Y()), point);
        return std::fabs(out.Magnitude() - m_radius) < alike * m_radius &&
               inU.Crossed(inV).Normalized().Crossed(out).Magnitude() < square * m_radius;
    }

    const Handle(Geom_BSplineSurface) m_surface; // round in U, along the bar in V
    Handle(Geom_BSplineCurve) m_middle;
    double m_radius = 0;
};

TopoDS_Shape barOf(const std::vector<Side>& sides, double radius)
{
    // Sewn in two steps: only when the sides hang together do the borders left free show the two
    // ends, instead of the joints between sides as well.
    BRepBuilderAPI_Sewing wall(near), whole(near);
    for (const Side& side : sides)
        wall.Add(side.withRadius(radius));
    wall.Perform();
    whole.Add(wall.SewedShape());
    const ShapeAnalysis_FreeBounds borders(wall.SewedShape());
    // The flag accepts flat outlines only.
    for (TopExp_Explorer border(borders.GetClosedWires(), TopAbs_WIRE); border.More(); border.Next())
        whole.Add(BRepBuilderAPI_MakeFace(TopoDS::Wire(border.Current()), true).Face());
    whole.Perform();
    return solidIn(whole.SewedShape());
}

// Splines reach beyond the circle: the middle of their bounds is another point.
gp_Pnt centerOf(const TopoDS_Face& end)
{
    GProp_GProps area;
    BRepGProp::SurfaceProperties(end, area);
    return area.CentreOfMass();
}

TopoDS_Face endAt(const gp_Pnt& place, const TopoDS_Shape& bar, double radius)
{
    for (const TopoDS_Face& face : facesOf(bar))
        if (BRepAdaptor_Surface(face).GetType() == GeomAbs_Plane &&
            centerOf(face).Distance(place) < radius / 2)
            return face;
    refuse();
}

// As far as a closed end is thick.
TopoDS_Shape plugAt(const TopoDS_Face& end, double radius, double thickness)
{
    const gp_Vec outwards = middleOfFace(end).normal;
    // Starts outside the end and runs as far inside, so that no face of the plug falls together
    // with the end it cuts. With a thickness of 2 it reaches from 2 outside to 2 inside, and the
    // room ends 2 short.
    const gp_Ax2 axis(centerOf(end).Translated(outwards * thickness), gp_Dir(-outwards));
    return BRepPrimAPI_MakeCylinder(axis, radius, 2 * thickness).Shape();
}
} // namespace

TopoDS_Shape hollowBentPipe(const TopoDS_Shape& bar, const std::set<int>& openFaces, double thickness)
{
    std::vector<Side> sides;
    std::vector<TopoDS_Face> closedEnds;
    SidesOfSolid given;
    const std::vector<TopoDS_Face> faces = facesOf(bar);
    // The numbers in openFaces count in the order of facesOf().
    for (int number = 0; number < std::ssize(faces); ++number) {
        const TopoDS_Face& face = faces[static_cast<std::size_t>(number)];
        (openFaces.contains(number) ? given.open : given.closed).push_back(face);
        if (BRepAdaptor_Surface(face).GetType() != GeomAbs_Plane)
            sides.emplace_back(face);
        else if (!openFaces.contains(number))
            closedEnds.push_back(face);
    }
    // Besides the sides there must be just two flat ends. Walls on the outside can't have a closed
    // end here, as the plugs only ever shorten the room.
    if (sides.empty() || faces.size() != sides.size() + 2 || (thickness < 0 && !closedEnds.empty()))
        refuse();
    // A radius of 10 with a thickness of 2 gives 8, with -2 it gives 12. A thickness that uses up
    // the whole radius leaves no room.
    const double radius = sides.front().radius(), other = radius - thickness;
    constexpr double least = 1e-6;
    if (other < least)
        refuse();
    TopoDS_Shape body = barOf(sides, other);
    for (const TopoDS_Face& end : closedEnds)
        body = combined(Combination::Subtract, body, plugAt(end, (radius + other) / 2, thickness));
    // The plug is wider than the room but narrower than the bar: 9 between 8 and 10. So it takes
    // off the whole end without its side touching that of the room.
    Room room;
    TopExp::MapShapes(body, TopAbs_FACE, room.skin);
    // Looked up only now, since the cuts may have replaced faces of the body.
    for (const TopoDS_Face& end : given.open)
        room.openings.push_back(endAt(centerOf(end), body, other));
    return wallsBetween(given, room, thickness > 0);
}
} // namespace zr::kernel
